import { type Signal, DestroyRef, afterNextRender, inject, signal } from '@angular/core';

/** Les animations sont-elles coupées, par le compte ou par l'appareil ? Dans le doute, oui. */
export function sansAnimation(): boolean {
  try {
    return (
      document.documentElement.classList.contains('w-anim-off') ||
      matchMedia('(prefers-reduced-motion: reduce)').matches
    );
  } catch {
    return true;
  }
}

/** Courbe d'entrée des listes et des barres. */
export const COURBE_ENTREE = 'cubic-bezier(.22, .61, .36, 1)';

/** Appelle `surImage` à chaque image, de 0 à 1 en ralentissant ; rend de quoi arrêter. */
export function progresser(duree: number, surImage: (avance: number) => void): () => void {
  const debut = performance.now();
  const avancer = () => {
    const t = Math.min(1, Math.max(0, (performance.now() - debut) / duree));
    if (t < 1) image = requestAnimationFrame(avancer);
    surImage(1 - (1 - t) ** 3);
  };
  let image = requestAnimationFrame(avancer);
  return () => cancelAnimationFrame(image);
}

/**
 * De 0 à 1 après le premier affichage, pour un dessin qui se déploie.
 * À appeler pendant la création du composant.
 */
export function progressionAnimee(duree = 700): Signal<number> {
  const avance = signal(0);
  if (sansAnimation()) {
    avance.set(1);
    return avance.asReadonly();
  }
  let arreter: (() => void) | undefined;
  afterNextRender(() => (arreter = progresser(duree, (valeur) => avance.set(valeur))));
  inject(DestroyRef).onDestroy(() => arreter?.());
  return avance.asReadonly();
}
