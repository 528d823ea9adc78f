/*
 * Checks that a replaced list shows its new top rows at once and the rest after a frame and a
 * timer, both advanced by fake timers.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { hautDAbord } from './haut-d-abord';

const suite = (de: number, nb: number) => Array.from({ length: nb }, (_, i) => de + i);

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('montre d’abord le haut d’une autre liste, puis tout', () => {
  const liste = signal(suite(0, 40));
  // The injection context is required because hautDAbord creates an effect.
  const montrees = TestBed.runInInjectionContext(() => hautDAbord(liste, 8));
  expect(montrees()).toEqual(suite(0, 40));

  liste.set(suite(100, 30));
  TestBed.tick();
  // Eight new rows sit above old rows 8 to 29: the length is already the final 30.
  expect(montrees()).toEqual([...suite(100, 8), ...suite(8, 22)]);
  vi.advanceTimersByTime(50);
  expect(montrees()).toEqual(suite(100, 30));

  // The first eight rows are unchanged, so the longer list passes straight through.
  liste.set(suite(100, 34));
  expect(montrees(), 'la suite n’attend pas').toEqual(suite(100, 34));
  liste.set([7]);
  expect(montrees()).toEqual([7]);
});
