/*
 * Checks heureParJour under a fake clock, through its timer, then a page event, then its cleanup.
 */
import { TestBed } from '@angular/core/testing';
import { heureParJour } from './horloges';

afterEach(() => vi.useRealTimers());

it('change de jour une seconde après minuit, ou au réveil du téléphone', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 23, 59) });
  const heure = TestBed.runInInjectionContext(heureParJour);
  const jour = () => new Date(heure()).getDate();
  // Exactly midnight: the timer waits one more second.
  vi.advanceTimersByTime(60_000);
  expect(jour()).toBe(10);
  vi.advanceTimersByTime(1000);
  expect(jour()).toBe(11);

  // Moves the clock without firing timers, so the event alone must bring the new day.
  vi.setSystemTime(new Date(2026, 2, 14, 8));
  document.dispatchEvent(new Event('visibilitychange'));
  expect(jour()).toBe(14);
  TestBed.resetTestingModule();
  expect(vi.getTimerCount()).toBe(0);
});
