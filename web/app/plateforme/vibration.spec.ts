/*
 * Tests the minimum gap between two vibrations and the on/off setting, counting calls to a fake
 * navigator.vibrate under a simulated clock.
 */
import { TestBed } from '@angular/core/testing';
import { Vibration } from './vibration';

const vibrer = vi.fn();

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['performance'] });
  // Moves away from zero, the initial time of the last vibration, so that the first one is not
  // taken for a repeat.
  vi.advanceTimersByTime(1_000);
  localStorage.clear();
  vibrer.mockClear();
  // Must be in place before the service is created, since it works out once, at creation, whether
  // the device can vibrate.
  Object.assign(navigator, { vibrate: vibrer });
});
afterEach(() => vi.useRealTimers());

it('vibre une fois pour deux touchers rapprochés, jamais quand elle est coupée', async () => {
  localStorage.setItem('wonsara_vibration', 'off');
  const vibration = TestBed.inject(Vibration);
  const apres = async (ms: number, action: () => void) => {
    vi.advanceTimersByTime(ms);
    vibrer.mockClear();
    action();
    await Promise.resolve();
    return vibrer.mock.calls.length;
  };
  const tic = () => vibration.tic();
  expect(await apres(100, tic)).toBe(0);
  // Rendue, elle se fait sentir aussitôt.
  expect(await apres(100, () => vibration.basculer())).toBe(1);
  // After 40 ms the call is refused and does not restart the gap; 30 ms later, 70 ms have passed
  // since the last real vibration, so it goes through.
  expect([await apres(40, tic), await apres(30, tic)]).toEqual([0, 1]);
});
