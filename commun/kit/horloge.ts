import { DestroyRef, type Signal, inject } from '@angular/core';
import { heureARenouveler } from '@commun/donnees/horloge-appareil';
import { heureJuste } from '@commun/regles/mois/heure-juste';

/**
 * L'heure en millisecondes, remise à jour à ce rythme, pour un écran qui compte le temps.
 * À appeler pendant la création du composant.
 */
export function horloge(rythme: number): Signal<number> {
  const maintenant = heureARenouveler();
  const minuteur = setInterval(() => maintenant.set(heureJuste()), rythme);
  inject(DestroyRef).onDestroy(() => clearInterval(minuteur));
  return maintenant.asReadonly();
}
