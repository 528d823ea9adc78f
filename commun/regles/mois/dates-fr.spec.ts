/*
 * Checks how dates are written, read and grouped, using local calendar days and not UTC ones or
 * 24-hour spans.
 */
import { compteARebours, dateEnChiffres, lireMoment, sectionsParJour } from './dates-fr.ts';
import { dateIso } from './mois.ts';

it('écrit les jours du calendrier local', () => {
  // One minute before midnight still belongs to the 4th.
  expect(dateIso(new Date(2026, 2, 4, 23, 59))).toBe('2026-03-04');
  const dates = ['2026-03-04', 'March 4, 2026', '', undefined, 'bientôt'];
  expect(dates.map(dateEnChiffres)).toEqual(['04/03/2026', '04/03/2026', '—', '—', '—']);
});

it.each([
  [{ __ts: 5 }, 5],
  [5, 5],
  ['1970-01-01T00:00:00.005Z', 5],
  ['', undefined],
  ['bientôt', undefined],
  [{ __fv: 'serverTimestamp' }, undefined],
])('lit le moment %o', (valeur, ms) => {
  expect(lireMoment(valeur)?.getTime()).toBe(ms);
});

it('groupe par jour, dans l’ordre d’arrivée', () => {
  const le = (jour: number, heure: number) => new Date(2026, 2, jour, heure);
  const dates = [le(10, 9), le(9, 23), le(3, 8), le(10, 1)];
  // The 1:00 entry comes last but joins the first section, because its day is already open.
  const sections = sectionsParJour(dates, (date) => date, le(10, 12), true);
  expect(sections.map(({ cle, libelle, items }) => [cle, libelle, items.length])).toEqual([
    ['2026-03-10', "Aujourd'hui", 2],
    ['2026-03-09', 'Hier', 1],
    ['2026-03-03', 'Mardi 3 mars', 1],
  ]);
});

it.each([
  ['2026-03-11', 'J-1'],
  ['2026-03-10', 'Jour J'],
  ['2026-03-01', 'Jour J'],
])('compte à rebours du %s', (date, texte) => {
  // At 23:00 on the 10th, the 11th is one hour away yet counts as a full day; past dates stay at
  // 'Jour J'.
  expect(compteARebours(date, new Date(2026, 2, 10, 23))).toBe(texte);
});
