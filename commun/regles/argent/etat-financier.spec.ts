/*
 * Feeds one small set of movements to calculerEtat and checks each view of it: the current year, a
 * past year and all years. The shared list is built once by mouvementsEtat with a fixed clock of
 * 10 March 2026, so the results do not move with the real date. Later tests append movements in a
 * new array and leave the shared one as it was.
 */
import {
  REMBOURSEMENTS,
  VERSEMENTS_TONTINE,
  calculerEtat,
  mouvementsEtat,
} from './etat-financier.ts';

const LE_10_MARS = new Date(2026, 2, 10);

/**
 * The payment date decides the year, not the month paid for: the December due paid on 4 January
 * counts in 2026. The unreadable date '?' lands in January of the clock's year.
 */
const mouvements = mouvementsEtat(
  [
    { id: '1', mois: 'Décembre', date: '2025-12-02', montant: 1000 },
    { id: '2', mois: 'Décembre', date: '2026-01-04', montant: 2000 },
    { id: '3', mois: 'Carte de membre', date: '2026-02-04', montant: 500 },
    { id: '4', mois: 'Mai', date: '2026-05-04', montant: 40 },
  ],
  [{ id: 'e', date: '2026-08-01', contributions: [{ montant: 300, date: '2026-01-09' }] }],
  [
    { id: 'd', date: '2026-01-10', montant: 100, categorie: 'Transport' },
    { id: 'f', date: '?', montant: 100 },
  ],
  LE_10_MARS,
  [
    { sens: 'entree', montant: 0, date: '2026-01-01', categorie: 'Dons' },
    { sens: 'sortie', montant: 700, date: '2026-02-11', categorie: 'Prêts accordés' },
  ],
);

it('part de ce que les années passées ont laissé, et finit à la caisse du jour', () => {
  const etat = calculerEtat(mouvements, 2026, LE_10_MARS);
  // 1000 left from 2025, plus 2840 received (2000 + 500 + 40 + 300), minus 200 of expenses and 700
  // lent, gives 2940.
  expect(etat).toMatchObject({ report: 1000, entrees: 2840, deps: 200, sorties: 700, solde: 2940 });
  // Both categories total 100, so the one met first stays first.
  expect(etat.categories.map(({ nom }) => nom)).toEqual(['Transport', 'Autre']);
  expect(etat.autresEntrees).toEqual([]);
  // Le versement daté de mai compte dans le solde, mais son mois n'est pas encore là.
  expect(etat.lignes.map(({ court, caisse }) => [court, caisse])).toEqual([
    ['Jan', 3100],
    ['Fév', 2900],
    ['Mar', 2900],
  ]);
  expect(etat.lignes[2]?.vide).toBe(true);
});

it('compte dans la caisse du jour ce qui est daté des années suivantes, et le dit à part', () => {
  const avance = mouvementsEtat(
    [{ id: '5', mois: 'Janvier', date: '2027-01-01', montant: 60 }],
    [],
    [],
  );
  const etat = calculerEtat([...mouvements, ...avance], 2026, LE_10_MARS);
  // The 60 dated 2027 stays out of the year's income but is added to the balance: 2940 + 60 =
  // 3000.
  expect(etat).toMatchObject({ entrees: 2840, suivantes: 60, solde: 3000 });
  const tout = calculerEtat([...mouvements, ...avance], 'tout', LE_10_MARS);
  expect(tout).toMatchObject({ suivantes: 0, solde: etat.solde });
  expect(calculerEtat([...mouvements, ...avance], 2025, LE_10_MARS).suivantes).toBe(0);
});

it('réunit toutes les années sans report', () => {
  const etat = calculerEtat(mouvements, 'tout', LE_10_MARS);
  expect(etat).toMatchObject({ report: 0, solde: 2940, libPer: 'Toutes les années' });
  expect(etat.lignes.map(({ lib, caisse }) => [lib, caisse])).toEqual([
    ['2025', 1000],
    ['2026', 2940],
  ]);
  expect(calculerEtat(mouvements, 2025, LE_10_MARS)).toMatchObject({
    finPer: 'Montant total caisse au 31 décembre 2025',
    solde: 1000,
  });
});

it('range avec les événements tout ce qui n’est ni cotisation, ni carte, ni part de tontine', () => {
  const autres = [
    { categorie: 'Dépôt initial', montant: 50_000 },
    { categorie: REMBOURSEMENTS, montant: 700 },
    { categorie: VERSEMENTS_TONTINE, montant: 10_000 },
  ].map((autre) => ({ ...autre, sens: 'entree' as const, date: '2026-01-03' }));
  const duMois = [...mouvements, ...mouvementsEtat([], [], [], LE_10_MARS, autres)];
  const [janvier] = calculerEtat(duMois, 2026, LE_10_MARS).lignes;
  // Dues are 2000 + 10,000; events take the 300 gift, the 50,000 deposit and the 700 repaid. The
  // row's balance leaves out the 1000 carried over: 12,000 + 51,000 − 200 = 62,800.
  expect(janvier).toMatchObject({ cot: 12_000, evt: 51_000, dep: 200, solde: 62_800 });
});
