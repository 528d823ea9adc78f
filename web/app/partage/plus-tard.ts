import { DestroyRef, type Signal, effect, inject, signal } from '@angular/core';

const OISIF_MS = { limite: 3_000, sinon: 400 };
const ESSAIS_MS = { premier: 3_000, max: 60_000 };

/** Quand l'appareil n'a rien d'autre à faire. */
export function quandOisif(action: () => void): void {
  if ('requestIdleCallback' in window) requestIdleCallback(action, { timeout: OISIF_MS.limite });
  else setTimeout(action, OISIF_MS.sinon);
}

/** Charge un code dont la page se passe en l'attendant : un échec se réessaie, de plus en plus tard. */
export async function chargerSansHate<T>(charger: () => Promise<T>): Promise<T> {
  for (let attente = ESSAIS_MS.premier; ; attente = Math.min(2 * attente, ESSAIS_MS.max)) {
    try {
      return await charger();
    } catch {
      await new Promise((finie) => setTimeout(finie, attente));
    }
  }
}

/**
 * Vrai une fois ce code arrivé, pour un bloc `@defer (when recus())` : seul, un bloc dont le code a
 * manqué une fois ne le redemande jamais. `voulu` : quand il sert ; à défaut, dès que l'appareil est oisif.
 * À appeler en créant le composant.
 */
export function codeVenu(charger: () => Promise<unknown>, voulu?: () => boolean): Signal<boolean> {
  const venu = signal(false);
  const fin = inject(DestroyRef);
  const demander = () => {
    if (!fin.destroyed) void chargerSansHate(charger).then(() => venu.set(true));
  };
  if (voulu) {
    const attente = effect(() => {
      if (!voulu()) return;
      attente.destroy();
      demander();
    });
  } else quandOisif(demander);
  return venu.asReadonly();
}
