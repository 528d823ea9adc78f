/*
 * Checks the year guard, the two sort orders and the sum on short lists that include missing and
 * unreadable values.
 */
import { erreurAnnee, sommeMontants, trierParDateEtId, trierParDateEtRang } from './ecritures.ts';

it.each([
  { date: '2026-03-10', dit: null },
  { date: '0026-03-10', dit: "Vérifiez l'année : 26" },
  { date: '20261-03-10', dit: "Vérifiez l'année : 20261" },
])('année de $date : $dit', ({ date, dit }) => expect(erreurAnnee(date)).toBe(dit));

it('range les écritures d’un même jour de la dernière à la première', () => {
  // Ids a and b share a date: rank order puts a first because it comes later in the list, id order
  // puts b first. The undated d ends both.
  const liste = [
    { id: 'b', date: '2026-01-01', montant: '10' },
    { id: 'c', date: '2026-01-02', montant: 5 },
    { id: 'a', date: '2026-01-01', montant: 'x' },
    { id: 'd' },
  ];
  const ids = (triee: { id: string }[]) => triee.map(({ id }) => id).join('');
  expect([ids(trierParDateEtRang(liste)), ids(trierParDateEtId(liste))]).toEqual(['cabd', 'cbad']);
  expect([sommeMontants(liste), sommeMontants(undefined)]).toEqual([15, 0]);
});
