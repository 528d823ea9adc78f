/*
 * Checks device detection and browser advice against fixed user agents, including an iPad that
 * presents itself as a Mac.
 */
import { conseilNavigateur, GUIDE_INSTALLATION, typeAppareil } from './guide-installation.ts';

const SAFARI = 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) Version/18.0 Safari/604.1';
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Version/18.0 Safari/605.1';

it('reconnaît l’appareil, même un iPad qui se dit Mac', () => {
  expect(typeAppareil('Mozilla/5.0 (Linux; Android 14)')).toBe('android');
  expect(typeAppareil(SAFARI)).toBe('ios');
  // Agent and platform are the same as in the next line; only the 5 touch points make it an iPad.
  expect(typeAppareil(MAC, 'MacIntel', 5)).toBe('ios');
  expect(typeAppareil(MAC, 'MacIntel')).toBe('ordinateur');
  expect(Object.values(GUIDE_INSTALLATION).map((g) => g.etapes.length)).toEqual([4, 4, 4]);
});

it('ne conseille un autre navigateur que pour cet appareil, à la première étape', () => {
  // Gives "CriOS/18.0 Safari/604.1": Safari is still named, so CriOS alone must reveal Chrome.
  const chrome = SAFARI.replace('Version', 'CriOS');
  expect(conseilNavigateur('ios', 'ios', 0, SAFARI)).toBe('');
  expect(conseilNavigateur('ios', 'ios', 0, chrome)).toContain('dans Safari');
  expect(conseilNavigateur('ios', 'ios', 1, chrome)).toBe('');
  expect(conseilNavigateur('ios', 'android', 0, chrome)).toBe('');
  expect(conseilNavigateur('ordinateur', 'ordinateur', 0, 'Firefox/130')).toContain('Chrome');
});
