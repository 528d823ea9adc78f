/*
 * Checks that amounts held as numbers or text are rounded to two decimals and grouped by
 * thousands, and that an event's contributions add up overall and per member.
 */
import {
  contributionDuMembre,
  contributionsDe,
  formatMontant,
  formatNombre,
  totalContributions,
} from './montants.ts';

it.each([
  [1234567.891, '1 234 567,89'],
  [-1234.5, '−1 234,5'],
  [-2500, '−2 500'],
  [0.5, '0,5'],
  [999.999, '1 000'],
  [1e6, '1 000 000'],
  ['12450000', '12 450 000'],
  [-0.001, '0'],
  ['dix', '0'],
  [undefined, '0'],
])('écrit %s : %s', (valeur, texte) => {
  // The table is typed with ordinary spaces; formatted output uses U+00A0.
  expect(formatNombre(valeur)).toBe(texte.replaceAll(' ', '\u00a0'));
});

it('fait suivre le montant de la devise', () => {
  expect([formatMontant(1500), formatMontant(1500, '€')]).toEqual([
    '1\u00a0500\u00a0FCFA',
    '1\u00a0500\u00a0€',
  ]);
});

it('additionne les versements d’un événement, y compris ceux gardés en texte', () => {
  const contributions = [
    { membreId: '7', montant: 1000 },
    { membreId: 7, montant: '500' },
    { membreId: '8', montant: 'x' },
    { membreId: '8', montant: 250 },
  ] as never;
  // 1000 + 500 + 0 + 250: 'x' reads as zero. Ids are indexed as strings, so '7' and 7 share the
  // 1500 below.
  expect(totalContributions({ contributions })).toBe(1750);
  expect(contributionDuMembre({ contributions }, '7')).toBe(1500);
  expect([contributionsDe(undefined), contributionsDe({ contributions: {} as never })]).toEqual([
    [],
    [],
  ]);
});
