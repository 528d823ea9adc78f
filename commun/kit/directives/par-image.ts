import { DestroyRef, inject } from '@angular/core';

/**
 * Regroupe les demandes : l'action court au plus une fois par image, et plus du tout
 * après la destruction. À appeler pendant la création de la directive.
 */
export function parImage(action: () => void): () => void {
  let image = 0;
  inject(DestroyRef).onDestroy(() => cancelAnimationFrame(image));
  return () => {
    image ||= requestAnimationFrame(() => {
      image = 0;
      action();
    });
  };
}
