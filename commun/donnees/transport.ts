import type { Champs } from '@commun/regles/documents';
import { ERREUR_MUETTE } from '@commun/regles/textes/erreur-muette';
import { ErreurApi, erreurReseau } from './erreur-api';

export type Methode = 'GET' | 'POST' | 'DELETE';

export interface Envoi {
  corps?: unknown;
  jeton?: string | undefined;
  /**
   * Temps laissé à toute la réponse, en millisecondes ; `Infinity` pour l'attendre toujours. Par défaut,
   * elle peut durer tant qu'il en arrive quelque chose.
   */
  delai?: number | undefined;
  /** La requête part même si la page se ferme. */
  survivre?: boolean;
}

/** Le plus long silence du serveur, une fois la demande partie. */
const SILENCE_MS = 30_000;
/** Ce qu'un réseau très lent envoie en une milliseconde. */
const OCTETS_PAR_MS = 4;

/**
 * Une requête au serveur. Toute erreur est une `ErreurApi` ; sans réponse, son statut est 0, et
 * personne ne sait si la demande est faite.
 */
export async function transmettre(
  methode: Methode,
  adresse: string,
  { corps, jeton, delai, survivre }: Envoi,
): Promise<Champs> {
  const corpsTexte = corps === undefined ? null : JSON.stringify(corps);
  const arret = new AbortController();
  let minuteur: ReturnType<typeof setTimeout> | undefined;
  const laisser = (ms: number) => {
    clearTimeout(minuteur);
    if (ms < Infinity) minuteur = setTimeout(() => arret.abort(), ms);
  };
  laisser(delai ?? SILENCE_MS + (corpsTexte?.length ?? 0) / OCTETS_PAR_MS);
  const surSigne = () => delai === undefined && laisser(SILENCE_MS);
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
    texte = await lireTexte(reponse, surSigne);
  } catch {
    throw erreurReseau();
  } finally {
    clearTimeout(minuteur);
  }
  const recu = enChamps(texte);
  // La page d'un réseau public ou d'un relais en panne : le serveur, lui, n'a rien dit.
  const ailleurs = reponse.ok ? texte.trim() !== '' : reponse.status >= 500;
  if (!recu && ailleurs) throw erreurReseau();
  if (reponse.ok) return recu ?? {};
  throw new ErreurApi(
    texteOu(recu?.['code'], 'erreur'),
    texteOu(recu?.['erreur'], ERREUR_MUETTE),
    reponse.status,
    texteOu(recu?.['matricule'], ''),
  );
}

/** Le corps de la réponse ; `surSigne` à chaque morceau qui en arrive, l'entête compris. */
async function lireTexte({ body }: Response, surSigne: () => void): Promise<string> {
  const lecteur = body?.getReader();
  const decodeur = new TextDecoder();
  let texte = '';
  for (;;) {
    surSigne();
    const morceau = await lecteur?.read();
    if (!morceau || morceau.done) return texte + decodeur.decode();
    texte += decodeur.decode(morceau.value, { stream: true });
  }
}

/** `null` : ce n'est pas du JSON. */
function enChamps(texte: string): Champs | null {
  try {
    return (JSON.parse(texte) as Champs | null) ?? {};
  } catch {
    return null;
  }
}

function texteOu(valeur: unknown, defaut: string): string {
  return typeof valeur === 'string' && valeur ? valeur : defaut;
}
