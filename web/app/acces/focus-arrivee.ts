import { DestroyRef, inject } from '@angular/core';

const DELAI_MS = 150;

/** À créer avec la page : elle mène au champ qui vient d'apparaître, une fois l'écran posé. */
export class FocusArrivee {
  private minuteur: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.minuteur));
  }

  /** Sans id, aucun champ n'est plus attendu. */
  viser(id: string | null, delai = DELAI_MS): void {
    this.ensuite(() => {
      // Sur un téléphone lent, la personne tape parfois déjà dans un autre champ.
      if (!id || document.activeElement?.matches('input, select, textarea')) return;
      document.getElementById(id)?.focus({ preventScroll: true });
    }, delai);
  }

  /** Une seule action attend : la dernière demandée. */
  ensuite(action: () => void, delai = DELAI_MS): void {
    clearTimeout(this.minuteur);
    this.minuteur = setTimeout(action, delai);
  }
}
