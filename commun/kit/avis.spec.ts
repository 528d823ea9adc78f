/*
 * Drives AvisCourant on fake timers, checking just before and at the deadline how long a notice
 * stays, then how holding it and using its button work together.
 */
import { TestBed } from '@angular/core/testing';
import { AvisCourant } from './avis';

it('montre un avis à la fois, chacun pour sa durée entière', () => {
  vi.useFakeTimers();
  const avis = TestBed.inject(AvisCourant);
  const montre = () => avis.avis()?.texte;

  avis.montrer('Copié');
  vi.advanceTimersByTime(500);
  avis.succes('Cotisation enregistrée');
  // The count carries on from the notice being replaced, 1 then 2. The timer of Copié, due at
  // 2,000 ms, must not take this one away.
  expect(avis.avis()).toEqual({ texte: 'Cotisation enregistrée', type: 'succes', n: 2 });
  vi.advanceTimersByTime(2_999);
  expect(montre()).toBe('Cotisation enregistrée');
  vi.advanceTimersByTime(1);
  expect(montre()).toBeUndefined();

  avis.montrer('Un instant', 5_000);
  vi.advanceTimersByTime(4_999);
  expect(montre()).toBe('Un instant');
  const phrase = 'La liste des membres manque : réessayez dans un instant, ou plus tard.';
  // A duration of 0 loses to the reading time, 60 ms a letter.
  avis.montrer(phrase, { duree: 0 });
  vi.advanceTimersByTime(phrase.length * 60 - 1);
  expect(montre(), 'le temps de la lire').toBe(phrase);
  vi.advanceTimersByTime(1);
  expect(montre()).toBeUndefined();
  vi.useRealTimers();
});

it('laisse à qui lit un avis le temps de son bouton, et ne le prend qu’une fois', () => {
  vi.useFakeTimers();
  const avis = TestBed.inject(AvisCourant);
  const faire = vi.fn();
  avis.succes('Événement enregistré', { geste: { nom: 'Prévenir les membres', faire } });
  // The 20 letters add 1,200 ms to the button's 12,000, so the notice is still up when retenir
  // stops its timer.
  vi.advanceTimersByTime(12_000);
  avis.retenir();
  vi.advanceTimersByTime(60_000);
  expect(avis.avis()?.geste?.nom).toBe('Prévenir les membres');
  avis.agir();
  // agir has already cleared the notice, so relacher starts no timer and the second agir finds no
  // gesture.
  avis.relacher();
  avis.agir();
  expect([avis.avis(), faire.mock.calls.length]).toEqual([null, 1]);
  vi.useRealTimers();
});
