import { lireGroupe } from '../annuaire.ts';
import { compteTenu } from '../creation-groupe.ts';
import { unId } from '../formes.ts';
import { lireChamps } from '../lecture.ts';
import { administrateurDe, parAction } from '../fonction.ts';

export const groupeSuppression = parAction({
  /** Le groupe est-il au compte que tient cet administrateur ? Lui seul peut le fermer ou le confier. */
  etat(appel) {
    const { groupeId } = lireChamps(appel.corps, { groupeId: unId });
    const tenu = compteTenu(administrateurDe(appel, groupeId));
    return { createur: !!tenu && lireGroupe(appel.magasin, groupeId).clientUid === tenu };
  },
});
