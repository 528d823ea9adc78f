import { signal } from '@angular/core';
import type { ErreurApi } from '../erreur-api';

/** Une liste suivie que l'essai remplit lui-même ; sans documents, elle n'est pas encore arrivée. */
export const listeTenue = <T = unknown>(docs?: T[]) => ({
  docs: signal(docs),
  erreur: signal<ErreurApi | null>(null),
  reessayer: (): void => undefined,
});
