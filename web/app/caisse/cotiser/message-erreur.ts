/*
 * Turns a failed write into a sentence: the server's own cleaned wording for a permission refusal,
 * otherwise, or if that is empty, the general call-failure text.
 */
import { enErreurApi } from '@commun/donnees/erreur-api';
import { ECRITURE_IMPOSSIBLE, texteErreurAppel } from '@commun/donnees/texte-erreur';
import { nettoyerErreurServeur } from '@commun/regles/textes/erreurs';

/** Pourquoi un versement ne s'est pas enregistré. */
export function messageErreur(cause: unknown): string {
  const { code, message } = enErreurApi(cause);
  const refus = code === 'permission-denied' && nettoyerErreurServeur(message);
  return refus || texteErreurAppel(cause, ECRITURE_IMPOSSIBLE);
}
