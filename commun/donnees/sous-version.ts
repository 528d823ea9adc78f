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
 */
export async function modifierSousVersion<C extends NomCollection>(
  client: Pick<ClientDonnees, 'lire' | 'ecrire'>,
  { collection, id }: DocumentDe<C>,
  changer: (data: ChampsDe<C> | null) => DonneesDe<C> | null,
): Promise<boolean> {
  for (let essai = 1; ; essai++) {
    const { exists, data: lu, version = 0 } = await client.lire(collection, id);
    const data = changer(exists ? lu : null);
    if (!data) return false;
    try {
      const op = { collection, id, type: 'update', data } as Ecriture;
      await client.ecrire([op], [{ collection, id, version }]);
      return true;
    } catch (cause) {
      if (essai === ESSAIS || enErreurApi(cause).code !== 'aborted') throw cause;
    }
  }
}
