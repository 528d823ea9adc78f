/*
 * Checks that each word typed must be found, in whatever order, that curly apostrophes match
 * straight ones, and that a blank search matches everything.
 */
import { correspondRecherche } from './recherche.ts';

it('cherche tous les mots, sans accents ni casse', () => {
  expect(correspondRecherche('Journée récréative', 'RECRE journee')).toBe(true);
  expect(correspondRecherche('Journée récréative', 'journee x')).toBe(false);
  expect(correspondRecherche("Awa N'Diaye", 'n’diaye')).toBe(true);
  expect(correspondRecherche('Journée récréative', ' ')).toBe(true);
});
