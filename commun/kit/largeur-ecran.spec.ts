/*
 * Drives the width signals through a fake media query list, checking that they follow change
 * events, stop once the owning injector is destroyed, and read false without matchMedia.
 */
import { EnvironmentInjector, createEnvironmentInjector } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ecranAuMoins, ecranLarge } from './largeur-ecran';

afterEach(() => vi.unstubAllGlobals());

it('suit la largeur jusqu’à la fin de l’écran', () => {
  const requete = Object.assign(new EventTarget(), { matches: false });
  const ouvrir = vi.fn(() => requete);
  vi.stubGlobal('matchMedia', ouvrir);
  const ecran = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const large = ecran.runInContext(ecranLarge);
  const tourner = (matches: boolean) => {
    requete.matches = matches;
    requete.dispatchEvent(new Event('change'));
  };

  expect(ouvrir).toHaveBeenCalledWith('(min-width: 768px)');
  tourner(true);
  expect(large()).toBe(true);
  ecran.destroy();
  // The listener is gone by now, so the signal keeps its last value, true, although matches turns
  // false.
  tourner(false);
  expect(large(), 'après la fin').toBe(true);

  vi.stubGlobal('matchMedia', undefined);
  expect(ecranAuMoins(10)()).toBe(false);
});
