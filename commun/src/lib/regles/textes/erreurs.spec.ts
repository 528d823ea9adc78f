/*
 * Bare refusals give an empty text; a more precise message survives, stripped of angle brackets,
 * trimmed and cut at 200 characters.
 */
import { nettoyerErreurServeur } from './erreurs.ts';

it.each([
  ['Permission-denied', ''],
  ['accès refusé.', ''],
  ['Missing or insufficient permissions', ''],
  ['Accès refusé : groupe fermé', 'Accès refusé : groupe fermé'],
  [' <b>Trop tard</b> ', 'bTrop tard/b'],
  ['x'.repeat(300), 'x'.repeat(200)],
  [undefined, ''],
])('%s : « %s »', (texte, montre) => {
  expect(nettoyerErreurServeur(texte)).toBe(montre);
});
