import { type Signal, effect, linkedSignal, untracked } from '@angular/core';

/**
 * Une lettre tapée change toute la liste : ses premières lignes (`haut`) se dessinent aussitôt, les
 * autres une image plus tard. À appeler pendant la création du composant.
 */
export function hautDAbord<E>(lignes: Signal<readonly E[]>, haut: number): Signal<readonly E[]> {
  const montrees = linkedSignal<readonly E[], readonly E[]>({
    source: lignes,
    computation: (neuves, avant) => {
      const premieres = neuves.slice(0, haut);
      if (!avant || premieres.every((ligne, rang) => ligne === avant.value[rang])) return neuves;
      return [...premieres, ...avant.value.slice(premieres.length, neuves.length)];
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
