// Règles du verrou de l'application : quand il se ferme, et ce que l'appareil en garde.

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

/** La sécurité en vigueur sur cet appareil. */
export function securiteIci(ici: {
  cleBio: boolean;
  codeAppareil: boolean;
  compte: { bio: boolean; code: boolean };
  bioDisponible: boolean;
  bioRefusee: boolean;
}): { bio: boolean; bioACreer: boolean; code: boolean } {
  const { cleBio, codeAppareil, compte, bioDisponible, bioRefusee } = ici;
  const bioACreer = !cleBio && compte.bio && bioDisponible && !bioRefusee;
  return { bio: cleBio || bioACreer, bioACreer, code: codeAppareil || compte.code };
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

/** `tablette` : tablette tactile qui se présente comme un ordinateur. */
export function nomBio(agent: string, tablette: boolean): string {
  if (/android/i.test(agent)) return 'votre empreinte';
  if (/iPhone|iPad|iPod/.test(agent) || tablette) return 'Face ID';
  if (agent.includes('Mac')) return 'Touch ID';
  return agent.includes('Windows') ? 'Windows Hello' : 'Touch ID ou Windows Hello';
}
