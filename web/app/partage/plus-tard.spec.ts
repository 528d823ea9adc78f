/*
 * Drives codeVenu with fake timers through a first load that fails and a second that succeeds.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { codeVenu } from './plus-tard';

afterEach(() => vi.useRealTimers());

it('un code qui a manqué se redemande, et rien ne se demande avant de servir', async () => {
  vi.useFakeTimers();
  const voulu = signal(false);
  const charger = vi.fn(() => Promise.resolve());
  charger.mockRejectedValueOnce(new TypeError('Failed to fetch dynamically imported module'));
  const venu = TestBed.runInInjectionContext(() => codeVenu(charger, voulu));
  const passer = async (ms: number) => {
    // The tick runs the effect that reads `voulu`; advancing the clock alone would not.
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(ms);
    return [charger.mock.calls.length, venu()];
  };
  expect(await passer(60_000)).toEqual([0, false]);
  voulu.set(true);
  // The first retry comes 3,000 ms after the failure, so 2,999 still shows one call.
  expect(await passer(2_999)).toEqual([1, false]);
  expect(await passer(1)).toEqual([2, true]);
});
