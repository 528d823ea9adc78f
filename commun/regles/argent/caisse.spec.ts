/*
 * Checks the figures of the group's cash box on small lists worked out by hand. One list of
 * expenses serves the period, statistics and balance tests, so changing an amount or a date there
 * moves the results of all three. The current date is passed in, which keeps the results the same
 * whatever day the tests run.
 */
import {
  anneesDepenses,
  depensesDeLaPeriode,
  entreesDeLEvenement,
  entreesEnMouvements,
  soldeCaisse,
  statsDepenses,
  totalEntreesEvenement,
} from './caisse.ts';

const mai = new Date(2026, 4, 10);
/**
 * Out of order on purpose for the sorting checks; the unreadable date of « e » must keep its 999
 * out of every period.
 */
const depenses = [
  { id: 'a', date: '2026-03-01', montant: 300, categorie: 'Transport' },
  { id: 'b', date: '2026-05-31', montant: 100 },
  { id: 'c', date: '2026-05-02', montant: 200, categorie: 'Autre' },
  { id: 'd', date: '2024-12-31', montant: 50, categorie: 'Matériel' },
  { id: 'e', date: 'hier', montant: 999 },
];

it('choisit les dépenses d’une année ou d’un mois', () => {
  const ids = (annee: number, mois?: number) =>
    depensesDeLaPeriode(depenses, annee, mois)
      .map((d) => d.id)
      .join('');
  // Months count from 0: January must filter like any month, not pass for a missing one.
  expect([ids(2026), ids(2026, 4), ids(2026, 0), ids(2024, 11)]).toEqual(['bca', 'bc', '', 'd']);
  expect(anneesDepenses(depenses, 2023, mai)).toEqual([2026, 2024, 2023]);
});

it('donne les chiffres des dépenses', () => {
  // Transport et Autre pèsent autant : la première rencontrée l'emporte.
  expect(statsDepenses(depenses, 2026, null, mai)).toEqual({
    totalAn: 600,
    nbAn: 3,
    cat: 'Transport',
    mtCat: 300,
    partCat: 50,
    mois: 4,
    periode: 'Mai 2026',
    totalMois: 300,
    nbMois: 2,
  });
  // For a year other than the current one, the default month is December.
  expect(statsDepenses(depenses, 2024, null, mai)).toMatchObject({ mois: 11, totalMois: 50 });
  expect(statsDepenses([], 2026, 0, mai)).toMatchObject({
    cat: '—',
    mtCat: 0,
    partCat: 0,
    periode: 'Janvier 2026',
  });
});

it('fait le solde de la caisse', () => {
  const cotisations = [{ id: 'c', montant: 1000 }];
  const evenements = [{ id: 'e', contributions: [{ montant: 500 }, { montant: 200 }] }];
  const solde = (entrees: number, sorties: number) =>
    soldeCaisse(cotisations, depenses.slice(0, 2), evenements, { entrees, sorties });
  // 1000 + 700 − 400 = 1300, then + 50 − 20 = 1330. Negative or NaN extras count as 0.
  expect([solde(50, 20), solde(0, -20), solde(-50, 0), solde(NaN, 0)]).toEqual([
    1330, 1300, 1300, 1300,
  ]);
});

it('rattache les dons à leur événement et les nomme dans le relevé', () => {
  const entrees = [
    { id: 'a', nature: 'evenement', evenementId: 'e', date: '2026-01-01', montant: 10 },
    { id: 'b', nature: 'evenement', evenementId: 'e', date: '2026-01-02', montant: 5 },
    { id: 'c', nature: 'don', evenementId: 'e', date: '2026-01-02', montant: 7 },
  ];
  // « c » names the same event, but its nature is « don »: it is left out of the list and of the
  // total, 10 + 5.
  expect(entreesDeLEvenement(entrees, 'e').map((e) => e.id)).toEqual(['b', 'a']);
  expect(totalEntreesEvenement(entrees, 'e')).toBe(15);
  expect(entreesEnMouvements(entrees)[0]).toEqual({
    sens: 'entree',
    montant: 10,
    date: '2026-01-01',
    categorie: 'Dons pour les événements',
  });
});
