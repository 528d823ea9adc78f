/*
 * Checks how an element is signed and how it is marked read.
 */
import { signatureElement, suiviLu } from './a-faire.ts';

it('reconnaît un élément changé, et ne note lu que ce qui est suivi', () => {
  expect(signatureElement({ titre: 'Retards', detail: '3 membres' })).toBe('Retards|3 membres');
  expect(signatureElement({ titre: 'Annonce', detail: 'dans 3 min', sig: '' })).toBe('');
  const suivi = { retards: { sig: 's', arrive: 1, lu: 0 } };
  expect(suiviLu(suivi, 'retards', 9)).toEqual({ retards: { sig: 's', arrive: 1, lu: 9 } });
  // An inherited name like 'constructor' is not a tracked key: the same object comes back.
  expect(suiviLu(suivi, 'constructor', 9)).toBe(suivi);
});
