// Règles du verrou de l'application : code à 4 chiffres et déverrouillage biométrique.

import { deB64u, versB64u } from '../textes/base64.ts';

export const CLES_VERROU = {
  /** Stockage local : par compte, la clé biométrique de cet appareil. */
  bio: 'dunevarosi_verrou',
  /** Stockage local : par compte, l'`EntreeCode` de cet appareil. */
  code: 'dunevarosi_code_rapide',
  /** Stockage de l'onglet : « 1 » tant que l'écran de verrou est montré. */
  verrouille: 'dunevarosi_verrouille',
  /** Stockage de l'onglet : « 1 » une fois un compte connecté dans cet onglet. */
  onglet: 'wonsara_onglet',
  /** Stockage local : id du groupe dont le logo sert d'icône à l'application. */
  icone: 'dunevarosi_icone',
} as const;

/** Temps passé caché au-delà duquel le retour montre le verrou biométrique. */
export const VERROU_DELAI_MS = 300_000;
export const INACTIVITE_MS = 900_000;
export const VERIF_INACTIVITE_MS = 30_000;
export const ESSAIS_CODE_MAX = 3;
export const ITERATIONS_CODE = 150_000;
export const CODES_INTERDITS: readonly string[] = [
  ...Array.from({ length: 10 }, (_, n) => String(n).repeat(4)),
  ...['1234', '4321', '0123', '9876'],
];

export interface EntreeBio {
  /** Id de la clé, en base64url. */
  id: string;
  le: number;
}

export interface EntreeCode {
  sel: string;
  h: string;
  /** Codes faux tapés depuis le dernier bon. */
  essais: number;
  le: number;
  /** Heure du code courant du compte, donnée par le serveur. */
  srv?: number;
}

/** Par id de compte. */
export type TableVerrou<T> = Record<string, T>;

/** Un responsable doit avoir un code ou la biométrie. */
export function codeObligatoire(role: string | null | undefined): boolean {
  return role === 'admin' || role === 'tresorier';
}

/** La table écrite dans ce texte ; vide quand il est absent ou illisible. */
export function lireTable<T>(texte: string | null | undefined): TableVerrou<T> {
  try {
    const lue: unknown = JSON.parse(texte || '{}');
    return lue && typeof lue === 'object' && !Array.isArray(lue) ? (lue as TableVerrou<T>) : {};
  } catch {
    return {};
  }
}

/** Copie de la table avec cette entrée, ou sans elle. */
export function avecEntree<T>(
  table: TableVerrou<T>,
  uid: string,
  entree: T | null | undefined,
): TableVerrou<T> {
  const copie = { ...table };
  if (entree == null) delete copie[uid];
  else copie[uid] = entree;
  return copie;
}

export function chiffresCode(texte: string): string {
  return texte.replace(/\D/g, '').slice(0, 4);
}

/** Pourquoi ce code est refusé ; vide quand il convient. */
export function erreurCode(code: string, confirmation: string): string {
  if (!/^\d{4}$/.test(code)) return 'Le code doit faire exactement 4 chiffres.';
  if (CODES_INTERDITS.includes(code)) {
    return 'Code trop facile à deviner : choisissez-en un autre.';
  }
  return code === confirmation ? '' : 'Les deux codes ne sont pas identiques.';
}

/** Empreinte d'un code, la même sur tous les appareils pour un même sel. */
export async function hacherCode(code: string, sel: string): Promise<string> {
  const cle = await crypto.subtle.importKey(
    'raw',
    new TextEncoder().encode(code),
    'PBKDF2',
    false,
    ['deriveBits'],
  );
  const bits = await crypto.subtle.deriveBits(
    { name: 'PBKDF2', hash: 'SHA-256', salt: deB64u(sel), iterations: ITERATIONS_CODE },
    cle,
    256,
  );
  return versB64u(new Uint8Array(bits));
}

export async function nouveauCode(code: string, le = Date.now()): Promise<EntreeCode> {
  const sel = versB64u(crypto.getRandomValues(new Uint8Array(16)));
  return { sel, h: await hacherCode(code, sel), essais: 0, le };
}

/** Ce qu'on dit d'un code faux ; à 0 essai restant, il faut revenir au mot de passe. */
export function messageCodeFaux(restant: number): string {
  if (restant > 0) return `Code incorrect — encore ${restant} essai${restant > 1 ? 's' : ''}.`;
  return `${ESSAIS_CODE_MAX} codes faux : reconnectez-vous avec votre mot de passe`;
}

/** Après un code faux : l'entrée à garder, ou aucune quand il faut revenir au mot de passe. */
export function apresCodeFaux(entree: EntreeCode): {
  entree: EntreeCode | null;
  restant: number;
  message: string;
} {
  const essais = (Number(entree.essais) || 0) + 1;
  const restant = Math.max(0, ESSAIS_CODE_MAX - essais);
  return {
    entree: restant ? { ...entree, essais } : null,
    restant,
    message: messageCodeFaux(restant),
  };
}

export function inactif(derniereActivite: number, maintenant: number): boolean {
  return maintenant - derniereActivite >= INACTIVITE_MS;
}

/** `cacheLe` : heure où l'application a été cachée, 0 ou rien quand elle est visible. */
export function retourApresDelai(cacheLe: number | null | undefined, maintenant: number): boolean {
  return !!cacheLe && maintenant - cacheLe > VERROU_DELAI_MS;
}

/** Ce que cet appareil a pour le compte. */
interface Moyens {
  bio: boolean;
  code: boolean;
}

/** Le verrou à montrer ; il ne dépend pas du moment. */
export function issueVerrou(
  _moment: 'ouverture' | 'rechargement' | 'inactivite',
  { bio, code }: Moyens,
): 'bio' | 'code' | 'direct' {
  if (bio) return 'bio';
  return code ? 'code' : 'direct';
}

export function securiteADemander({ gestion, bio, code }: Moyens & { gestion: boolean }): boolean {
  return gestion && !bio && !code;
}

export function codeRetirable({ gestion, bio }: { gestion: boolean; bio: boolean }): boolean {
  return !gestion || bio;
}

/** `tablette` : tablette tactile qui se présente comme un ordinateur. */
export function nomBio(agent: string, tablette: boolean): string {
  if (/android/i.test(agent)) return 'votre empreinte';
  if (/iPhone|iPad|iPod/.test(agent) || tablette) return 'Face ID';
  if (agent.includes('Mac')) return 'Touch ID';
  return agent.includes('Windows') ? 'Windows Hello' : 'Touch ID ou Windows Hello';
}

export function nomBioTitre(nom: string): string {
  return nom.startsWith('votre ') ? 'Empreinte' : nom;
}

export function iconeBio(nom: string): 'visage' | 'empreinte' {
  return nom.includes('Face ID') ? 'visage' : 'empreinte';
}
