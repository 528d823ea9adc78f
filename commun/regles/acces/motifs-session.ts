// Pourquoi une session a pris fin sans que la personne l'ait demandé.
import type { Membre } from '../enregistrements.ts';
import { cyrb53 } from '../hachage.ts';
import { deB64u } from '../textes/base64.ts';
import { heureJuste } from '../mois/heure-juste.ts';

export const MOTIF_IDENTIFIANT = 'Vos informations de connexion ont changé : reconnectez-vous';
export const MOTIF_MDP = 'Votre mot de passe a changé : reconnectez-vous avec le nouveau';
export const MOTIF_DESACTIVE = 'Ce compte a été désactivé';
export const MOTIF_SUPPRIME = 'Ce compte a été supprimé';

/** Un jeton refusé parce que le compte repart à neuf ; la phrase du serveur dit pourquoi, et par où entrer. */
export const CODE_NOMME = 'nomination';

/** Ce que l'application lit dans le jeton de session. */
export interface ContenuJeton {
  /** Marque du serveur, qui distingue deux connexions d'un même compte. */
  s?: string | number;
  /** Fin de validité, en secondes. */
  exp?: number;
}

export function lireJeton(jeton: string | null | undefined): ContenuJeton | null {
  const parties = String(jeton ?? '').split('.');
  if (parties.length !== 3) return null;
  try {
    const texte = new TextDecoder('utf-8', { fatal: true }).decode(deB64u(parties[1] ?? ''));
    const contenu: unknown = JSON.parse(texte);
    return contenu && typeof contenu === 'object' ? contenu : null;
  } catch {
    return null;
  }
}

/** Clé d'une session dans la table des empreintes. */
export function cleIndice(uid: string, jeton: string | null | undefined): string {
  const marque = lireJeton(jeton)?.s;
  return marque ? `${uid}:${marque}` : uid;
}

type Fiche = Pick<Membre, 'identifiant'> | null | undefined;

export function identifiantEffectif(fiche: Fiche): string {
  return String(fiche?.identifiant ?? '')
    .trim()
    .toLowerCase();
}

export function empreinte(texte: string): string {
  return cyrb53(texte.trim().toLowerCase()).toString(16).padStart(14, '0');
}

/** L'identifiant de la fiche n'est plus celui que cet appareil connaît. */
export function motifFinSession(fiche: Fiche, connue: string | null | undefined): string | null {
  if (!fiche || !connue || connue === empreinte('')) return null;
  return connue === empreinte(identifiantEffectif(fiche)) ? null : MOTIF_IDENTIFIANT;
}

/** La phrase d'un motif envoyé par le serveur. */
export function motifRevocation(
  motif: string | null | undefined,
  jeton: string | null | undefined,
  maintenant = heureJuste(),
): string | null {
  if (motif === 'desactivation') return MOTIF_DESACTIVE;
  if (motif === 'suppression') return MOTIF_SUPPRIME;
  if (motif !== 'revocation') return null;
  // Un jeton simplement périmé ne dit rien du mot de passe.
  const fin = Number(lireJeton(jeton)?.exp) * 1000;
  return fin && fin <= maintenant ? null : MOTIF_MDP;
}

/** La table avec cette empreinte en dernier, et cinq autres au plus. */
export function rangerIndice(
  table: Readonly<Record<string, unknown>>,
  cle: string,
  valeur: string,
): Record<string, string> {
  const autres = Object.entries(table).filter(
    (entree): entree is [string, string] => entree[0] !== cle && typeof entree[1] === 'string',
  );
  return Object.fromEntries([...autres.slice(-5), [cle, valeur]]);
}
