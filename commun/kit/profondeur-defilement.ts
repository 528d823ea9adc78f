import { DestroyRef, inject } from '@angular/core';
import { jusquaLaFin } from './jusqua-la-fin';
import { parImage } from './directives/par-image';

/**
 * Marque la page tant qu'elle est descendue : les en-têtes se détachent alors par une ombre.
 * À appeler pendant la création d'un espace.
 */
export function profondeurDefilement(): void {
  if (typeof window === 'undefined') return;
  const { classList } = document.documentElement;
  let descendue = false;
  const marquer = () => {
    if (scrollY > 2 === descendue) return;
    descendue = !descendue;
    classList.toggle('w-defile', descendue);
  };
  const surDefilement = parImage(marquer);
  addEventListener('scroll', surDefilement, { passive: true, signal: jusquaLaFin() });
  marquer();
  inject(DestroyRef).onDestroy(() => classList.remove('w-defile'));
}
