import type { Champs } from '@commun/regles/documents';
import { ERREUR_MUETTE } from '@commun/regles/textes/erreur-muette';
import { ErreurApi, erreurReseau } from './erreur-api';

export type Methode = 'GET' | 'POST' | 'DELETE';

export interface Envoi {
  corps?: unknown;
  jeton?: string | undefined;
  /** Temps laissé au serveur, en millisecondes ; sans limite par défaut. */
  delai?: number | undefined;
  /** La requête part même si la page se ferme. */
  survivre?: boolean;
}

/** Une requête au serveur. Toute erreur est une `ErreurApi` ; sans réponse, son statut est 0. */
export async function transmettre(
  methode: Methode,
  adresse: string,
  { corps, jeton, delai, survivre }: Envoi,
): Promise<Champs> {
  const corpsTexte = corps === undefined ? null : JSON.stringify(corps);
  const arret = new AbortController();
  const minuteur = delai && setTimeout(() => arret.abort(), delai);
  let reponse: Response;
  let texte: string;
  try {
    reponse = await fetch(adresse, {
      method: methode,
      headers: {
        'Content-Type': 'application/json',
        ...(jeton && { Authorization: `Bearer ${jeton}` }),
      },
      body: corpsTexte,
      signal: arret.signal,
      keepalive: !!survivre,
    });
    // Une réponse coupée en route n'est pas une réponse vide.
    texte = await reponse.text();
  } catch {
    throw erreurReseau();
  } finally {
    if (minuteur) clearTimeout(minuteur);
  }
  const recu = enChamps(texte);
  if (reponse.ok) return recu;
  throw new ErreurApi(
    texteOu(recu['code'], 'erreur'),
    texteOu(recu['erreur'], ERREUR_MUETTE),
    reponse.status,
  );
}

function enChamps(texte: string): Champs {
  try {
    return (JSON.parse(texte) as Champs | null) ?? {};
  } catch {
    return {};
  }
}

function texteOu(valeur: unknown, defaut: string): string {
  return typeof valeur === 'string' && valeur ? valeur : defaut;
}
