import { type Signal, effect, linkedSignal, untracked } from '@angular/core';

/** Ce qu'un écran montre à peu près sans défiler, en lignes ou en tuiles. */
const HAUT = 8;

/**
 * Une lettre tapée change toute la liste : ses premières lignes se dessinent aussitôt, celles que
 * personne ne voit encore une image plus tard. À appeler pendant la création du composant.
 */
export function hautDAbord<E>(lignes: Signal<readonly E[]>): Signal<readonly E[]> {
  const montrees = linkedSignal<readonly E[], readonly E[]>({
    source: lignes,
    computation: (neuves, avant) => {
      const haut = neuves.slice(0, HAUT);
      if (!avant || haut.every((ligne, rang) => ligne === avant.value[rang])) return neuves;
      return [...haut, ...avant.value.slice(HAUT, neuves.length)];
    },
  });
  effect((annuler) => {
    const toutes = lignes();
    if (untracked(montrees) === toutes) return;
    let minuteur: ReturnType<typeof setTimeout> | undefined;
    // L'image se peint entre les deux.
    const image = requestAnimationFrame(() => {
      minuteur = setTimeout(() => montrees.set(toutes));
    });
    annuler(() => {
      cancelAnimationFrame(image);
      clearTimeout(minuteur);
    });
  });
  return montrees.asReadonly();
}
