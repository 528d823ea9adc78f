import type { Outils } from './fonction.ts';
import { validerRecusEchus } from './recus.ts';
import { passerLesTegui } from './tontine/tegui.ts';

/** Ce que le serveur fait de lui-même quand l'heure en est venue. */
export function chaqueMinute(outils: Pick<Outils, 'magasin' | 'boite' | 'horloge'>): void {
  passerLesTegui(outils);
  validerRecusEchus(outils);
}
