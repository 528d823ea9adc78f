import { Injectable } from '@angular/core';

/**
 * Le rôle d'après lequel un garde a ouvert l'espace. Celui de la session change dès que le serveur le
 * redit, souvent avant que la coquille soit créée.
 */
@Injectable({ providedIn: 'root' })
export class RoleDEntree {
  lu: { uid: string; role: string } | null = null;
}
