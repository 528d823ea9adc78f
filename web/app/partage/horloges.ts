import { DestroyRef, type Signal, inject, signal } from '@angular/core';

const MINUTE_MS = 60_000;

/** L'heure en millisecondes, renouvelée à chaque minute tant que l'appelant vit. */
export function heureParMinute(): Signal<number> {
  const heure = signal(Date.now());
  const minuteur = setInterval(() => heure.set(Date.now()), MINUTE_MS);
  inject(DestroyRef).onDestroy(() => clearInterval(minuteur));
  return heure.asReadonly();
}
