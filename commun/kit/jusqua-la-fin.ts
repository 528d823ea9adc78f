import { DestroyRef, inject } from '@angular/core';

/**
 * De quoi retirer les écoutes d'un composant ou d'un service avec lui :
 *
 *   document.addEventListener('scroll', surDefilement, { passive: true, signal: jusquaLaFin() });
 */
export function jusquaLaFin(fin = inject(DestroyRef)): AbortSignal {
  const arret = new AbortController();
  fin.onDestroy(() => arret.abort());
  return arret.signal;
}
