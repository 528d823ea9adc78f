/*
 * Checks that groups are filed by the prefix of their code, or by their type when no prefix can be
 * read.
 */
import { blocsGroupes } from './blocs-groupes.ts';

it('range les groupes par type, chacun dans son ordre', () => {
  // Unknown prefixes follow the known ones alphabetically; `ass-1234` shows that case is ignored.
  const codes = ['XYZ-1', 'TON-4M8R', 'ABC-2', 'PER-9T3B', 'ass-1234', 'TON-1111'];
  const blocs = blocsGroupes(codes.map((code) => ({ code })));
  expect(blocs.map((bloc) => [bloc.titre, bloc.lignes.map((l) => l.code)])).toEqual([
    ['Personnel', ['PER-9T3B']],
    ['Association', ['ass-1234']],
    ['Tontine', ['TON-4M8R', 'TON-1111']],
    ['ABC', ['ABC-2']],
    ['XYZ', ['XYZ-1']],
  ]);
});

it.each([
  [{ type: 'tontine' }, 'Tontine'],
  [{ code: 'sans tiret', type: 'personnel' }, 'Personnel'],
  [{}, 'Dahira'],
])('sans matricule, %o va sous « %s »', (ligne, titre) => {
  expect(blocsGroupes([ligne])[0]?.titre).toBe(titre);
});
