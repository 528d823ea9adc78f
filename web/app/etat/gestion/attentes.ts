import { InjectionToken, type Signal, signal } from '@angular/core';

/** Ce qui attend les responsables : l'en-tête en montre le nombre, et l'ouvre. */
export interface Attente {
  nb: Signal<number>;
  ouvrir(): void;
}

// Une page montée hors de la coquille n'a rien qui l'attende.
const rien = (): Attente => ({ nb: signal(0).asReadonly(), ouvrir: () => undefined });

/** Ce que compte la cloche : à faire, et envois pas encore ouverts. La coquille la fournit. */
export const CLOCHE = new InjectionToken<Attente>('Cloche', { providedIn: 'root', factory: rien });

/** Les membres qui ont oublié leur mot de passe. La coquille les fournit. */
export const MDP_OUBLIES = new InjectionToken<Attente>('MdpOublies', {
  providedIn: 'root',
  factory: rien,
});
