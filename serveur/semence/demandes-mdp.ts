// Un membre a oublié son mot de passe et n'a pas d'e-mail : un responsable doit lui rouvrir la porte.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { avecId } from '../../commun/regles/documents.ts';
import type { Outils } from '../fonction.ts';
import { demanderAuxResponsables } from '../mdp/demandes.ts';

/** À appeler une fois le groupe écrit. */
export function semerDemandeMdp(
  outils: Pick<Outils, 'magasin' | 'horloge'>,
  groupeId: string,
  sauf: readonly string[],
): void {
  const membre = outils.magasin
    .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
    .map((d) => avecId<Membre>(d))
    .findLast(({ id, actif, tel, email }) => actif && tel && !email && !sauf.includes(id));
  if (membre) demanderAuxResponsables(outils, groupeId, membre);
}
