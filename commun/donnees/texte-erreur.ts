import { ERREUR_MUETTE } from '@commun/regles/textes/erreur-muette';

/** La phrase d'un échec : une seule quand le serveur n'en donne pas, ou une par code d'erreur. */
export type PhraseErreur =
  string | { readonly autre: string; readonly [code: string]: string | undefined };

/** Les phrases d'une écriture d'argent. */
export const ECRITURE_IMPOSSIBLE: PhraseErreur = {
  reseau: 'Pas de connexion au serveur : réessayez',
  'permission-denied': 'Action refusée : vos droits ne le permettent pas',
  autre: 'Enregistrement impossible',
};

/** La phrase à montrer après un appel manqué ; `phrase` quand le serveur n'a rien dit de mieux. */
export function texteErreurAppel(
  erreur: unknown,
  phrase: PhraseErreur = 'Erreur du serveur',
): string {
  const { code, message } = (erreur ?? {}) as { code?: unknown; message?: unknown };
  const phrases = typeof phrase === 'string' ? { autre: phrase } : phrase;
  const voulue = typeof code === 'string' && code !== 'autre' ? phrases[code] : undefined;
  if (voulue) return voulue;
  if (code === 'reseau') {
    return navigator.onLine === false
      ? 'Pas de connexion internet : réessayez une fois connecté'
      : 'Le serveur ne répond pas : réessayez dans un instant';
  }
  // Un relais en panne ne dit que « Erreur » : la phrase de l'action en apprend plus.
  const dite = typeof message === 'string' && message !== ERREUR_MUETTE ? message : '';
  return dite || phrases.autre;
}
