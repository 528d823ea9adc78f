import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import type { Membre } from '@commun/regles/enregistrements';
import { type Profil, libelleDuProfil } from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import type { EspaceGestion } from '../../gestion/etat/espace-gestion';

/*
 * Ce qui change la place d'un membre dans le groupe, pour sa fiche et pour les listes. À écrire aussi :
 * supprimerDefinitivement, nommerAdmin, retirerAdmin, texteNominationAdmin, texteRetraitAdmin,
 * revoquerSessionsDuMembre.
 */

const aVenir = () => Promise.reject(new ErreurApi('a-venir', 'Cette action n’est pas encore là'));

/** Réactive un membre (ou accepte son inscription), ou le désactive. */
export const changerEtatMembre: (
  k: ClientDonnees,
  e: EspaceGestion,
  membre: Membre,
  reactiver: boolean,
) => Promise<void> = aVenir;

/** Répond à sa demande d'un autre montant mensuel. */
export const deciderDemandeMontant: (
  e: EspaceGestion,
  membre: Membre,
  valider: boolean,
) => Promise<void> = aVenir;

export async function changerProfil(
  e: EspaceGestion,
  membre: Membre,
  profil: Profil,
): Promise<void> {
  await e.ecrire([{ collection: 'members', id: membre.id, type: 'update', data: { profil } }]);
  const nom = nomComplet(membre);
  void e.journaliser('modification', `Profil de ${nom} : ${libelleDuProfil(profil)}`, {
    cible: { id: membre.id, nom },
  });
}
