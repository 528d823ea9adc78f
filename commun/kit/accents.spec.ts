/*
 * Checks how stored accent values resolve to a usable one, then how applying an accent changes the
 * page, the `theme-color` tag and local storage.
 */
import { accentDuGroupe, accentValide, appliquerAccent } from './accents';

// `constructor` is a name plain objects inherit, so a bare property lookup would find something;
// it must fall back to `foret`, like `undefined`.
it.each([
  ['nuit', 'nuit'],
  ['rouge', 'prune'],
  ['jaune', 'petrole'],
  ['braise', 'ardoise'],
  ['bleu', 'foret'],
  ['constructor', 'foret'],
  [undefined, 'foret'],
])('accentValide(%s) : %s', (valeur, attendu) => {
  expect(accentValide(valeur)).toBe(attendu);
  expect(accentDuGroupe({ accent: valeur })).toBe(attendu);
});

it("colore la page et le navigateur, et retient l'accent", () => {
  const theme = document.createElement('meta');
  theme.name = 'theme-color';
  document.head.append(theme);
  appliquerAccent('nuit');
  expect(document.documentElement.dataset['accent']).toBe('nuit');
  expect(theme.content).toBe('#3B3F9E');
  expect(localStorage.getItem('dunevarosi_accent')).toBe('nuit');
  appliquerAccent('foret');
  // `foret` is expressed by the absence of the attribute.
  expect(document.documentElement.hasAttribute('data-accent')).toBe(false);
  expect(theme.content).toBe('#1F5C44');
});
