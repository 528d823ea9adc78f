// Comment l'application reconnaît les échecs qu'elle n'a pas à signaler, et ceux d'un fichier manquant.
import { ECHEC_CHARGEMENT } from '@commun/regles/application/erreurs-app';

/** Codes attendus : session, droits, réseau, doublon. Jamais signalés. */
export const CODES_NON_SIGNALES =
  /^(auth\/|permission-denied|unavailable|reseau|already-exists|deja-paye|session-gestion)/;

/** Le code d'un écran ne s'est pas chargé. */
export const ECRAN_NON_CHARGE = new RegExp(`${ECHEC_CHARGEMENT.source}|NG0919`, 'i');

export function codeAttendu(erreur: unknown): boolean {
  const code = (erreur as { code?: unknown } | null | undefined)?.code;
  return typeof code === 'string' && CODES_NON_SIGNALES.test(code);
}
