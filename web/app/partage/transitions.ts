/*
 * Lets a view transition play only when nothing covers the page or asks for less motion, and for
 * 700 ms at most.
 */
import type { ViewTransitionInfo } from '@angular/router';

const DUREE_MAX_MS = 700;

/** Coupe la transition entre deux écrans quand elle gênerait, ou quand elle traîne. */
export function surveillerTransition({ transition }: ViewTransitionInfo): void {
  const racine = document.documentElement;
  if (
    document.hidden ||
    document.querySelector('[aria-modal="true"]') ||
    racine.classList.contains('w-bloque') ||
    racine.classList.contains('w-anim-off') ||
    matchMedia('(prefers-reduced-motion: reduce)').matches
  ) {
    transition.skipTransition();
    return;
  }
  const minuteur = setTimeout(() => transition.skipTransition(), DUREE_MAX_MS);
  const finie = () => clearTimeout(minuteur);
  // Passed for both outcomes, so the timer is cleared and a rejection counts as handled.
  transition.finished.then(finie, finie);
}
