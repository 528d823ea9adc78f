/*
 * Drives the poster viewer and the scroll marker against the real document. The first test follows
 * one Affiche as the shared signal opens and closes it, with a plain button holding the focus
 * beforehand and a keydown listener playing the panel beneath. The second holds animation frames
 * in an array and runs them by hand. Both touch globals, so they undo their own spies, stubs and
 * listeners before ending.
 */
import { TestBed } from '@angular/core/testing';
import { profondeurDefilement } from './profondeur-defilement';
import { Affiche, VisionneuseAffiche } from './visionneuse-affiche';

it('ferme l’affiche seule avec Échap, et rend le focus', async () => {
  // Le navigateur des essais ne met rien en place : le piège du focus ne verrait aucun bouton.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList);
  const vue = TestBed.createComponent(Affiche);
  const visionneuse = TestBed.inject(VisionneuseAffiche);
  const hote = vue.nativeElement as HTMLElement;
  const volet = vi.fn();
  // Listens in the bubble phase, while Affiche listens on document in capture: an Escape sent from
  // carte meets Affiche first, whose stopImmediatePropagation keeps it from getting here.
  document.addEventListener('keydown', volet);
  const carte = document.createElement('button');
  document.body.append(carte, hote);
  const echap = () =>
    carte.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));

  carte.focus();
  visionneuse.ouvrir('data:,', 'Magal');
  await vue.whenStable();
  expect(hote.querySelector('[role=dialog]')?.getAttribute('aria-label')).toBe('Affiche de Magal');
  expect(document.activeElement).toBe(hote.querySelector('button'));

  echap();
  await vue.whenStable();
  expect([hote.querySelector('[role=dialog]'), document.activeElement]).toEqual([null, carte]);
  expect(volet).not.toHaveBeenCalled();
  // With nothing open, surTouche returns early and the same key reaches the panel, hence exactly
  // one call.
  echap();
  expect(volet).toHaveBeenCalledOnce();

  visionneuse.ouvrir('data:,');
  await vue.whenStable();
  hote.querySelector('img')!.click();
  expect(visionneuse.ouverte()).toBeNull();

  visionneuse.ouvrir('data:,');
  // The signal lives in a root service and outlives the component, so only the onDestroy callback
  // can empty it.
  vue.destroy();
  expect(visionneuse.ouverte()).toBeNull();
  document.removeEventListener('keydown', volet);
  carte.remove();
  vi.restoreAllMocks();
});

it('marque la page descendue, une fois par image, jusqu’au départ de l’espace', () => {
  const racine = document.documentElement;
  const images: FrameRequestCallback[] = [];
  vi.stubGlobal('requestAnimationFrame', (f: FrameRequestCallback) => images.push(f));
  const descendre = (y: number) => {
    vi.stubGlobal('scrollY', y);
    dispatchEvent(new Event('scroll'));
    dispatchEvent(new Event('scroll'));
    // Two scroll events must queue a single frame; popping it leaves the array empty for the next
    // position.
    expect(images).toHaveLength(1);
    images.pop()!(0);
    return racine.classList.contains('w-defile');
  };
  TestBed.runInInjectionContext(profondeurDefilement);
  // Position 2 is still the top and 3 is not. Ending on 40 leaves the class set, so the reset
  // below has something to remove.
  expect([2, 3, 0, 40].map(descendre)).toEqual([false, true, false, true]);
  TestBed.resetTestingModule();
  expect(racine.classList.contains('w-defile')).toBe(false);
  vi.unstubAllGlobals();
});
