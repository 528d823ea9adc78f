import {
  dateEnChiffres,
  dateIso,
  idAleatoire,
  sommeMontants,
  trierParDateEtId,
  trierParDateEtRang,
} from './ecritures.ts';

it('tire des ids de lettres et de chiffres', () => {
  expect(idAleatoire()).toMatch(/^[A-Za-z0-9]{20}$/);
  expect(idAleatoire()).not.toBe(idAleatoire());
  const tirages = [0, 0.5, 0.9999];
  expect(idAleatoire(3, () => tirages.shift() ?? 0)).toBe('Af9');
});

it('écrit les jours du calendrier local', () => {
  expect(dateIso(new Date(2026, 2, 4, 23, 59))).toBe('2026-03-04');
  const dates = ['2026-03-04', 'March 4, 2026', '', undefined, 'bientôt'];
  expect(dates.map(dateEnChiffres)).toEqual(['04/03/2026', '04/03/2026', '—', '—', '—']);
});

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
