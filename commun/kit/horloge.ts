import { DestroyRef, type Signal, inject, signal } from '@angular/core';

/**
 * L'heure en millisecondes, remise à jour à ce rythme, pour un écran qui compte le temps.
 * À appeler pendant la création du composant.
 */
export function horloge(rythme: number): Signal<number> {
  const maintenant = signal(Date.now());
  const minuteur = setInterval(() => maintenant.set(Date.now()), rythme);
  inject(DestroyRef).onDestroy(() => clearInterval(minuteur));
  return maintenant.asReadonly();
}
