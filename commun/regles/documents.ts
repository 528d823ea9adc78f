// Les documents tels qu'ils voyagent entre l'application et le serveur.

/** Une fiche : de simples champs, jamais une instance de classe. */
export type Champs = Record<string, unknown>;

/** Document envoyé par le serveur ; `exists` est faux pour un id sans document. */
export interface DocumentBrut<T = Champs> {
  id: string;
  exists: boolean;
  version?: number;
  data: T;
}

/** Document livré aux écrans : ses champs, et son id par-dessus. */
export type DocAvecId<T = Champs> = T & { id: string };

export function avecId<T>({ id, data }: DocumentBrut): DocAvecId<T> {
  // Sur vingt mille fiches, la boucle qui remplace `...` à la construction coûterait une demi-seconde.
  return Object.assign({}, data, { id }) as DocAvecId<T>;
}

/** Là où la somme des versions repart de zéro. */
export const TOUR_VERSIONS = 2 ** 32;

/**
 * La marque d'une liste entière : après une sauvegarde restaurée, autant de documents n'ont plus les
 * mêmes versions. Ramenée sous 2³² à chaque pas : au-delà de 5 000 documents, la somme ne serait plus exacte.
 */
export const sommeVersions = (docs: readonly Pick<DocumentBrut, 'version'>[]): number =>
  docs.reduce((somme, { version = 0 }) => (somme + version) % TOUR_VERSIONS, 0);

/** Les documents qui existent, tels que les écrans les lisent. */
export function enFiches<T>(docs: readonly DocumentBrut[]): DocAvecId<T>[] {
  return docs.filter(({ exists }) => exists).map((doc) => avecId<T>(doc));
}

export type OperateurFiltre = '==' | 'in' | '>=';
/** Champ (chemin à points permis), opérateur, valeur. */
export type Filtre<Champ extends string = string> = [
  champ: Champ,
  operateur: OperateurFiltre,
  valeur: unknown,
];

/** Un champ, seul ou suivi de son sens. */
export type Ordre<Champ extends string = string> = Champ | [champ: Champ, sens?: 'asc' | 'desc'];

export interface SpecDocument<Collection extends string = string> {
  collection: Collection;
  id: string;
}

export interface SpecListe<Collection extends string = string, Champ extends string = string> {
  collection: Collection;
  filtres?: Filtre<Champ>[];
  orderBy?: Ordre<Champ>[];
  limit?: number;
  /** Après la première réponse entière, ne recevoir que les changements. */
  diff?: boolean;
}

export type SpecRequete = SpecDocument | SpecListe;

export interface OperationEcriture<Collection extends string = string, Donnees = Champs> {
  collection: Collection;
  id: string;
  type: 'set' | 'update' | 'delete';
  /** Avec `set` : le document ne doit pas encore exister. */
  creer?: boolean;
  /** Avec `set` : poser les champs par-dessus ceux du document. */
  merge?: boolean;
  data?: Donnees;
}

export interface Precondition<Collection extends string = string> {
  collection: Collection;
  id: string;
  version: number;
}

/** Valeur que le serveur calcule lui-même à l'écriture. */
export type ValeurChamp =
  | { __fv: 'serverTimestamp' }
  | { __fv: 'delete' }
  | { __fv: 'arrayUnion' | 'arrayRemove'; v: unknown[] };

/** Heure du serveur, relue en millisecondes. */
export interface Horodatage {
  __ts: number;
}

export const HEURE_SERVEUR: ValeurChamp = { __fv: 'serverTimestamp' };
export const EFFACER_CHAMP: ValeurChamp = { __fv: 'delete' };

/** Les millisecondes d'une heure du serveur ; 0 pour toute autre valeur. */
export function msHorodatage(valeur: unknown): number {
  const ts = (valeur as Partial<Horodatage> | null | undefined)?.__ts;
  return typeof ts === 'number' ? ts : 0;
}
