import { InjectionToken, type Signal, signal } from '@angular/core';
import type { Suivie } from '@commun/donnees/listes-suivies';

/** Ce qui attend les responsables : l'en-tête en montre le nombre, et l'ouvre. */
export interface Attente {
  nb: Signal<number>;
  /** D'où vient ce nombre : tant qu'elle n'est pas connue, zéro ne veut pas dire rien. */
  liste: Suivie | null;
  ouvrir(): void;
}

// Une page montée hors de la coquille n'a rien qui l'attende.
const rien = (): Attente => ({ nb: signal(0), liste: null, ouvrir: () => undefined });

/** Ce que compte la cloche : à faire, et envois pas encore ouverts. La coquille la fournit. */
export const CLOCHE = new InjectionToken<Attente>('Cloche', { providedIn: 'root', factory: rien });

/** Les membres qui ont oublié leur mot de passe. La coquille les fournit. */
export const MDP_OUBLIES = new InjectionToken<Attente>('MdpOublies', {
  providedIn: 'root',
  factory: rien,
});
