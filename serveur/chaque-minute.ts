import type { Outils } from './fonction.ts';
import { finirPasserelles } from './paiements/passerelles.ts';
import { validerRecusEchus } from './recus.ts';
import { passerLesTegui } from './tontine/tegui.ts';

const TACHES = {
  'Tirages des tontines': passerLesTegui,
  'Reçus échus': validerRecusEchus,
  'Paiements par passerelle': finirPasserelles,
};

/** Les essais voient l'erreur. */
const lever = (_tache: string, erreur: unknown): void => {
  throw erreur;
};

/**
 * Ce que le serveur fait de lui-même quand l'heure en est venue. Une tâche empêchée, par un disque
 * plein par exemple, ne retient pas les autres : elle se refait à la minute suivante.
 */
export function chaqueMinute(
  outils: Pick<Outils, 'magasin' | 'boite' | 'horloge'>,
  surErreur: (tache: string, erreur: unknown) => void = lever,
): void {
  for (const [nom, tache] of Object.entries(TACHES)) {
    try {
      tache(outils);
    } catch (erreur) {
      surErreur(nom, erreur);
    }
  }
}
