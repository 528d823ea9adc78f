import type {
  ChampsDe,
  DocumentDe,
  DonneesDe,
  Ecriture,
  NomCollection,
} from '@commun/regles/collections';
import type { ClientDonnees } from './client-donnees';
import { enErreurApi } from './erreur-api';

const ESSAIS = 5;

/**
 * Change un document qui peut changer ailleurs au même instant. `changer` reçoit ce que le serveur en
 * tient (`null` : il n'existe pas) et rend les champs à écrire, ou `null` pour n'y pas toucher ; elle
 * revient sur le document relu tant qu'il change entre-temps. Faux quand rien n'est écrit.
 *
 * `avec` : des documents neufs à créer dans le même lot, comme la ligne au journal. Refaite après une
 * réponse perdue, l'écriture les trouve déjà là, et ne change plus que son document.
 */
export async function modifierSousVersion<C extends NomCollection>(
  client: Pick<ClientDonnees, 'lire' | 'ecrire'>,
  { collection, id }: DocumentDe<C>,
  changer: (data: ChampsDe<C> | null) => DonneesDe<C> | null,
  avec: () => readonly Ecriture[] = () => [],
): Promise<boolean> {
  let dejaLa = false;
  for (let essai = 1; ; essai++) {
    const { exists, data: lu, version = 0 } = await client.lire(collection, id);
    const data = changer(exists ? lu : null);
    if (!data) return false;
    const neufs = dejaLa ? [] : avec();
    try {
      const op = { collection, id, type: 'update', data } as Ecriture;
      await client.ecrire([op, ...neufs], [{ collection, id, version }]);
      return true;
    } catch (cause) {
      const { code } = enErreurApi(cause);
      if (code === 'already-exists' && neufs.length) dejaLa = true;
      else if (essai === ESSAIS || code !== 'aborted') throw cause;
    }
  }
}
