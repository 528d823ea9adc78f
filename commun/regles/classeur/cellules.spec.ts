/*
 * Pins column letters, date serials and sum formulas at their edges, including unreadable dates
 * and empty ranges.
 */
import { celluleDate, celluleSomme, lettreColonne, serieDate } from './cellules.ts';

it.each([
  [0, 'A'],
  [25, 'Z'],
  [26, 'AA'],
  [51, 'AZ'],
  [702, 'AAA'],
])('colonne %i : %s', (index, lettre) => expect(lettreColonne(index)).toBe(lettre));

// 46,110 is 29 March: 46,023 for 1 January, plus 31 and 28 for the full months, plus 28 days.
it.each([
  ['1900-01-01', 2],
  ['2026-01-01', 46_023],
  ['2026-03-29T23:30:00Z', 46_110],
  ['illisible', null],
  ['', null],
])('date « %s » : %s', (date, serie) => expect(serieDate(date)).toBe(serie));

it('garde le texte d’une date illisible', () => {
  expect(celluleDate('vers mars')).toBe('vers mars');
  expect(celluleDate(undefined)).toBe('');
});

it('ne somme pas une plage vide', () => {
  expect(celluleSomme('H', 2, 41, 7).formule).toBe('SUM(H2:H41)');
  expect(celluleSomme('H', 2, 1, 0).formule).toBe('0');
});
