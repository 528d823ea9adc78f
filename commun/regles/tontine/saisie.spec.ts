/*
 * Exercises the refusals of a tontine form and the reading of its duration. One valid entry serves
 * as the base, and each case overrides a single field, so the message obtained can only come from
 * that field. The accepted bounds are tested beside the first values outside them.
 */
import { dureeDe, erreurDuree, erreurTontine, texteDureeTontine } from './saisie.ts';

/**
 * It must stay valid in every field: the checks stop at the first fault, which would hide the one
 * a case is after.
 */
const valide = {
  nom: 'Tontine des femmes',
  montant: 5000,
  mode: 'tirage',
  debut: '2026-03',
  participants: ['a', 'b'],
};
const personnes = (n: number) => Array.from({ length: n }, (_, i) => `m${i}`);

// An empty erreur means the entry is accepted. '  A ' fails because one character is left after
// trimming, and a tag in the name shares its message with a name that is too long.
it.each([
  { cas: 'saisie complète', change: {}, erreur: '' },
  { cas: 'part la plus petite', change: { montant: 100 }, erreur: '' },
  { cas: 'part la plus grande', change: { montant: 10_000_000 }, erreur: '' },
  { cas: '60 participants', change: { participants: personnes(60) }, erreur: '' },
  { cas: 'nom fait d’espaces', change: { nom: '  A ' }, erreur: 'Donnez un nom' },
  { cas: 'nom trop long', change: { nom: 'A'.repeat(61) }, erreur: 'Nom trop long' },
  { cas: 'balise dans le nom', change: { nom: '<b>Ndey</b>' }, erreur: 'Nom trop long' },
  { cas: 'part de 99', change: { montant: 99 }, erreur: 'Versement par tour' },
  { cas: 'part de 10 000 001', change: { montant: 10_000_001 }, erreur: 'Versement par tour' },
  { cas: 'part à virgule', change: { montant: 1500.5 }, erreur: 'Versement par tour' },
  { cas: 'mode inconnu', change: { mode: 'hasard' }, erreur: 'Choisissez le mode' },
  { cas: 'mois 13', change: { debut: '2026-13' }, erreur: 'Choisissez le mois' },
  { cas: 'un seul participant', change: { participants: ['a'] }, erreur: 'au moins 2' },
  { cas: '61 participants', change: { participants: personnes(61) }, erreur: '60 participants' },
  { cas: 'un doublon', change: { participants: ['a', 'b', 'a'] }, erreur: 'en double' },
])('$cas', ({ change, erreur }) => {
  const message = erreurTontine({ ...valide, ...change });
  // Any text contains the empty string, so accepted entries need an exact comparison.
  if (erreur) expect(message).toContain(erreur);
  else expect(message).toBe('');
});

it('borne la durée selon son unité, et la lit des tours quand elle est illisible', () => {
  expect(erreurDuree({ n: 120, unite: 'mois' })).toBe('');
  expect(erreurDuree({ n: 121, unite: 'mois' })).toBe('Durée : de 1 à 120 mois.');
  expect(erreurDuree({ n: 1, unite: 'siècles' })).toBe("Choisissez l'unité de la durée.");

  // Two tours against three participants, so the result shows which of the two supplied the
  // fallback.
  const tours = [{ mois: '2026-03' }, { mois: '2026-04' }];
  const fiche = { participants: ['a', 'b', 'c'], tours };
  expect(dureeDe({ ...fiche, duree: { n: 1, unite: 'annees' } })).toEqual({
    n: 1,
    unite: 'annees',
  });
  // A length of 0 is invalid, and its unit is dropped with it: two tours give 2 months, not 2
  // years.
  expect(dureeDe({ ...fiche, duree: { n: 0, unite: 'annees' } })).toEqual({ n: 2, unite: 'mois' });
  expect(dureeDe({ ...fiche, tours: [] })).toEqual({ n: 3, unite: 'mois' });
  expect([1, 10].map((n) => texteDureeTontine({ n, unite: 'annees' }))).toEqual(['1 an', '10 ans']);
});
