// Chargé seulement quand il y a une erreur à envoyer.
import { type TypeErreurApp } from '@commun/regles/application/erreurs-app';
import {
  estBruit,
  nettoyerMessage,
  nettoyerPile,
  pageDe,
} from '@commun/regles/application/rapport-erreur';

/** Une erreur telle que la page l'a notée. */
export interface ErreurNotee {
  type: TypeErreurApp;
  message: string;
  pile: string;
  page: string;
}

export interface ContexteErreurs {
  base: string;
  jeton: string | null;
  natif: boolean;
  installee: boolean;
  version: string;
}

/** Au-delà, le navigateur refuse une requête qui survit à la page. */
const MAX_SURVIE = 60_000;

/** Envoie les rapports, nettoyés et sans le bruit. La réponse ne sert à rien. */
export async function envoyer(
  erreurs: readonly ErreurNotee[],
  { base, jeton, natif, installee, version }: ContexteErreurs,
): Promise<void> {
  const rapports = erreurs
    .map(({ type, message, pile, page }) => ({
      type,
      message: nettoyerMessage(message),
      pile: nettoyerPile(pile),
      page: pageDe(page),
      version,
    }))
    .filter(({ message, pile }) => !estBruit(message, pile));
  if (!rapports.length) return;
  const corps = JSON.stringify({ erreurs: rapports, natif, installee });
  await fetch(`${base}/.netlify/functions/erreurs-app`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      ...(jeton && { Authorization: `Bearer ${jeton}` }),
    },
    body: corps,
    credentials: 'omit',
    keepalive: corps.length < MAX_SURVIE,
  });
}
