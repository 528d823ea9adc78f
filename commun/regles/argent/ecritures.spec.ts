import { sommeMontants, trierParDateEtId, trierParDateEtRang } from './ecritures.ts';

it('range les écritures d’un même jour de la dernière à la première', () => {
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
