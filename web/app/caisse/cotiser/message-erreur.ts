import { enErreurApi } from '@commun/donnees/erreur-api';
import { nettoyerErreurServeur } from '@commun/regles/textes/erreurs';

/** Pourquoi un versement ne s'est pas enregistré. */
export function messageErreur(cause: unknown): string {
  const { code, message } = enErreurApi(cause);
  if (code === 'permission-denied') {
    return nettoyerErreurServeur(message) || 'Action refusée : vos droits ne le permettent pas';
  }
  if (code === 'reseau') return 'Pas de connexion au serveur : réessayez';
  return message || 'Enregistrement impossible';
}
