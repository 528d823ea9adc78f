import { DestroyRef, type Signal, inject, signal } from '@angular/core';

/**
 * L'écran a-t-il au moins cette largeur, en pixels ? Suit la rotation et la fenêtre.
 * À appeler pendant la création du composant.
 */
export function ecranAuMoins(largeur: number): Signal<boolean> {
  if (typeof matchMedia !== 'function') return signal(false).asReadonly();
  const requete = matchMedia(`(min-width: ${largeur}px)`);
  const assez = signal(requete.matches);
  const suivre = () => assez.set(requete.matches);
  requete.addEventListener('change', suivre);
  inject(DestroyRef).onDestroy(() => requete.removeEventListener('change', suivre));
  return assez.asReadonly();
}

/** Au moins 768 px : les volets s'ouvrent sur le côté. */
export const ecranLarge = (): Signal<boolean> => ecranAuMoins(768);
