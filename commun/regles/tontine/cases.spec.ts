/*
 * Checks the calendar of months to pay over a cycle that crosses two years: which boxes can be
 * chosen, what each one says, and on which year it opens.
 */
import { anneeAVerser, anneesDuCycle, casesDuCycle } from './cases.ts';

const tour = (
  mois: string,
  verse = 0,
  { part = 5_000, paye = verse >= 5_000, remis = false } = {},
) => ({
  mois,
  verse,
  part,
  paye,
  remis,
});
/**
 * October has no share due, as for a member who joined later, so its box is outside the cycle.
 * January has 2 000 of 5 000 paid, hence 3 000 left.
 */
const cycle = [
  tour('2026-10', 0, { part: 0, paye: true }),
  tour('2026-11', 5_000),
  tour('2026-12', 0, { remis: true }),
  tour('2027-01', 2_000),
  tour('2027-02'),
];

it.each([
  { mois: '2026-09', libre: false, titre: 'Hors du cycle' },
  { mois: '2026-10', libre: false, titre: 'Hors du cycle' },
  { mois: '2026-11', libre: false, titre: 'Versé : 5 000 FCFA' },
  { mois: '2026-12', libre: false, titre: 'Cagnotte déjà remise' },
  { mois: '2027-01', libre: true, titre: 'À verser : 3 000 FCFA' },
])('$mois : $titre', ({ mois, libre, titre }) => {
  const annee = Number(mois.slice(0, 4));
  const vue = casesDuCycle(cycle, annee).find((c) => c.mois === mois);
  expect({ ...vue, titre: vue?.titre.replace(/\s/g, ' ') }).toMatchObject({ libre, titre });
});

it('s’ouvre sur l’année du premier tour à verser', () => {
  expect(anneesDuCycle(cycle)).toEqual([2026, 2027]);
  // December is unpaid but its pot is gone, so January 2027 comes first.
  expect(anneeAVerser(cycle)).toBe(2027);
});
