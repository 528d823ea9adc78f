/*
 * Checks the form of random ids, then the choice of symbols from a fixed source.
 */
import { idAleatoire } from './id-aleatoire.ts';

it('tire des ids de lettres et de chiffres', () => {
  expect(idAleatoire()).toMatch(/^[A-Za-z0-9]{20}$/);
  expect(idAleatoire()).not.toBe(idAleatoire());
  // Over 62 symbols these give ranks 0, 31 and 61.
  const tirages = [0, 0.5, 0.9999];
  expect(idAleatoire(3, () => tirages.shift() ?? 0)).toBe('Af9');
});
