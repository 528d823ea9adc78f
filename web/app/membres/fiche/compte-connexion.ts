import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import type { FicheNouvelle } from './brouillon';

/** Crée le compte de connexion d'un membre et sa fiche ; rend son uid. */
export const creerCompteMembre: (
  k: ClientDonnees,
  fiche: FicheNouvelle,
  mdp: string,
) => Promise<string> = () =>
  Promise.reject(new ErreurApi('a-venir', 'La création d’un membre n’est pas encore là'));

/** Le mot de passe de départ que reçoit chaque nouveau membre du groupe. */
export async function lireMdpGroupe(k: ClientDonnees, groupeId: string): Promise<string> {
  const { data } = await k.lire('motsDePasse', `groupe_${groupeId}`).catch(() => {
    throw new ErreurApi(
      'reseau',
      'Mot de passe par défaut du groupe illisible (connexion) : réessayez dans un instant.',
    );
  });
  const mdp = data?.['mdp'];
  if (typeof mdp === 'string' && mdp) return mdp;
  throw new ErreurApi(
    'mdp-absent',
    'Ce groupe n’a pas de mot de passe de départ : donnez-lui-en un dans Réglages › Infos du groupe',
  );
}
