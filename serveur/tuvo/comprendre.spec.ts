/*
 * Checks how French phrases are read into demands: a table pairs each phrase with the fields that
 * matter, and a separate test bounds the time taken by a repetitive greeting.
 */
import { comprendre } from './comprendre.ts';

/**
 * Rows that spread this also check the defaults: no month, no year, and 0 for the usual amount.
 * Rows without it leave those fields unchecked.
 */
const versement = { quoi: 'cotisation', mois: [], annee: null, montant: 0 };
const depense = { quoi: 'depense', categorie: 'Autre' };

it.each([
  [
    'Awa Diop a payé mars en espèces',
    { ...versement, nom: 'awa diop', mois: ['Mars'], mode: 'Espèces' },
  ],
  [
    'Enregistre la cotisation de Cheikh Ahmadou Bamba Fall pour janvier et février par Wave',
    { nom: 'cheikh ahmadou bamba fall', mois: ['Janvier', 'Février'], mode: 'Wave' },
  ],
  ['Modou a versé 10 000 FCFA pour mars 2025', { nom: 'modou', annee: 2025, montant: 10_000 }],
  ['Awa a payé sa carte de membre', { quoi: 'carte', nom: 'awa', mois: [] }],
  ['Enregistrer une cotisation', { ...versement, nom: '' }],
  [
    'Dépense 5 000 transport',
    { ...depense, montant: 5000, motif: 'Transport', categorie: 'Transport' },
  ],
  [
    "J'ai dépensé 12.500 F pour l'eau du gamou.",
    { ...depense, montant: 12_500, motif: 'Eau du gamou' },
  ],
  ['achat de chaises 450000', { ...depense, montant: 450_000, motif: 'Achat de chaises' }],
  ['Qui est en retard ce mois-ci ?', { quoi: 'retards' }],
  ['Total des cotisations du mois', { quoi: 'total' }],
  ['Suis-je à jour de mes cotisations ?', { quoi: 'a-jour' }],
  ['Comment payer ma cotisation ?', { quoi: 'comment-payer' }],
  ['Comment ajouter une dépense ?', { quoi: 'comment-depenser' }],
  ['Que puis-je faire ici ?', { quoi: 'ici' }],
  ['Comment relancer un membre ?', { quoi: 'aide' }],
  ['Bonjour Tuvo', { quoi: 'aide' }],
])('%s', (phrase, attendu) => {
  // The date is fixed at 10 March 2026 (months count from 0), so results don't depend on the day
  // of the run. toMatchObject ignores extra fields, but arrays must match entirely: an additional
  // month would fail.
  expect(comprendre(phrase, new Date(2026, 2, 10))).toMatchObject(attendu);
});

// Un salut lisible de deux façons doublait le travail à chaque mot : une phrase arrêtait le serveur.
it('des saluts répétés ne retiennent pas le serveur', () => {
  // With work doubling at each word, 26 greetings would mean 2^26, about 67 million attempts; the
  // final « zz » keeps the phrase from being just a greeting.
  const debut = performance.now();
  comprendre(`${'asalam '.repeat(26)}zz`);
  expect(performance.now() - debut).toBeLessThan(1000);
});
