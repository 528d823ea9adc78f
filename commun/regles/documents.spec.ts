/*
 * Checks that only a numeric `__ts` yields milliseconds, never a string.
 */
import { msHorodatage } from './documents.ts';

it('lit les millisecondes d’une heure du serveur, 0 sinon', () => {
  expect([{ __ts: 12 }, 12, null, { __ts: '12' }].map(msHorodatage)).toEqual([12, 0, 0, 0]);
});
