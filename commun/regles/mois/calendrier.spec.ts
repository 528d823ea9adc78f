/*
 * Checks the calendar grid, the placing of events in their day, and the moves from month to month
 * and event to event. Dates are passed in, so nothing depends on the real clock.
 */
import { calendrierDuMois, evenementSuivant, moisDecale } from './calendrier.ts';

const AUJOURDHUI = new Date(2027, 1, 10, 15);

// 1 August 2027 is a Sunday, so six July days come first; 6 + 31 = 37 cells round up to 42,
// leaving 11 outside the month.
it.each([
  { cas: 'février 2027, du lundi au dimanche', annee: 2027, mois: 1, cases: 28, hors: 0 },
  { cas: 'août 2027, qui commence un dimanche', annee: 2027, mois: 7, cases: 42, hors: 11 },
])('$cas', ({ annee, mois, cases, hors }) => {
  const grille = calendrierDuMois(annee, mois, [], AUJOURDHUI).cases;
  expect(grille).toHaveLength(cases);
  expect(grille.filter((c) => c.hors)).toHaveLength(hors);
  expect(grille[0]?.date.getDay()).toBe(1);
});

it('range les événements dans leur jour, pas dans les jours voisins', () => {
  // '?' yields no usable date, so it must appear neither in the list nor in a cell.
  const evenements = ['2027-04-02', '2027-03-31', '2027-04-01', '?'].map((date) => ({ date }));
  const avril = calendrierDuMois(2027, 3, evenements, new Date(2027, 3, 1, 9));
  expect(avril.titre).toBe('Avril 2027');
  expect(avril.duMois.map((e) => e.date)).toEqual(['2027-04-01', '2027-04-02']);
  const remplies = avril.cases.filter((c) => c.evts.length).map((c) => c.iso);
  expect(remplies).toEqual(['2027-04-01', '2027-04-02']);
  expect(avril.cases.filter((c) => c.auj).map((c) => c.iso)).toEqual(['2027-04-01']);
});

it('passe les bornes de l’année', () => {
  // Month -1 of 2027 rolls back to December 2026.
  expect(moisDecale(2027, 0, 0, -1)).toEqual({ annee: 2026, mois: 11 });
});

it.each([
  [null, 'proche'],
  ['proche', 'loin'],
  ['loin', 'proche'],
  ['passé', 'proche'],
])('après « %s » vient « %s »', (id, suivant) => {
  const evenements = [
    { id: 'loin', date: '2027-05-01' },
    { id: 'passé', date: '2027-02-09' },
    { id: 'proche', date: '2027-02-10' },
  ];
  // An unknown or past id is not found among the coming events, so the search restarts at the
  // first.
  expect(evenementSuivant(evenements, id, AUJOURDHUI)?.id).toBe(suivant);
  expect(evenementSuivant([], id, AUJOURDHUI)).toBeNull();
});
