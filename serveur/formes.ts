// La forme d'une valeur venue d'ailleurs : son type, et combien elle peut tenir. Les fonctions serveur
// lisent leur demande avec elles (`lireChamps`), les droits jugent ce qu'une fiche peut recevoir.
import type { Champs } from '../commun/regles/documents.ts';
import { estFiche } from './champs.ts';

export type Forme<T = unknown> = ((valeur: unknown) => valeur is T) & {
  /** Combien de signes ou d'éléments au plus : de quoi dire à la personne ce qui dépasse. */
  readonly max?: number;
};
export type Lu<F> = F extends Forme<infer T> ? T : never;

/** Les montants de l'application tiennent en douze chiffres. */
export const MONTANT_MAX = 999_999_999_999;

export const unTexte = (max = 200, min = 0): Forme<string> =>
  Object.assign(
    (v: unknown): v is string => typeof v === 'string' && v.length >= min && v.length <= max,
    { max },
  );

export const unMotif =
  (motif: RegExp): Forme<string> =>
  (v): v is string =>
    typeof v === 'string' && motif.test(v);

/** L'id d'un document, qui peut entrer dans un autre id. */
export const unId = unMotif(/^[\w-]{1,64}$/);
/** AAAA-MM-JJ, depuis 1990 : une année tapée en deux chiffres sortirait des comptes. */
export const unJour = unMotif(/^(199\d|[2-9]\d{3})-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/);
/** AAAA-MM. */
export const unMois = unMotif(/^\d{4}-(0[1-9]|1[0-2])$/);

export const unEntier =
  (min = 0, max = MONTANT_MAX): Forme<number> =>
  (v): v is number =>
    Number.isSafeInteger(v) && Number(v) >= min && Number(v) <= max;

/** De l'argent qui change de mains : un montant entier, au-dessus de 0. */
export const unMontant = unEntier(1);

export const unNombre: Forme<number> = (v): v is number => Number.isFinite(v);
export const unBooleen: Forme<boolean> = (v): v is boolean => typeof v === 'boolean';

export const parmi =
  <const T extends string>(...choix: T[]): Forme<T> =>
  (v): v is T =>
    choix.includes(v as T);

/** Une heure : celle du serveur, des millisecondes, ou un texte ISO. */
export const unMoment: Forme = (v): v is unknown =>
  unNombre(v) || unTexte(40)(v) || (estFiche(v) && uneFiche({ __ts: unNombre })(v));

export const uneListe = <T>(forme: Forme<T>, max: number): Forme<T[]> =>
  Object.assign((v: unknown): v is T[] => Array.isArray(v) && v.length <= max && v.every(forme), {
    max,
  });

/** La phrase qui dit de combien cette valeur dépasse ; `null` quand sa longueur n'est pas en cause. */
export function phraseTropLong(nom: string, valeur: unknown, { max }: Forme): string | null {
  const longueur = typeof valeur === 'string' || Array.isArray(valeur) ? valeur.length : 0;
  if (max === undefined || longueur <= max) return null;
  const unite = typeof valeur === 'string' ? 'caractères' : 'éléments';
  return `« ${nom} » est trop long : ${max.toLocaleString('fr-FR')} ${unite} au plus`;
}

type Formes = Readonly<Record<string, Forme>>;
export type Lus<F extends Formes> = { [N in keyof F]: Lu<F[N]> };

/** Une fiche qui n'a que ces champs ; chacun peut manquer ou valoir `null`. */
export const uneFiche =
  <F extends Formes>(formes: F): Forme<Partial<{ [N in keyof F]: Lu<F[N]> | null }>> =>
  (v): v is Partial<{ [N in keyof F]: Lu<F[N]> | null }> =>
    estFiche(v) &&
    Object.entries(v).every(
      ([nom, dedans]) =>
        Object.hasOwn(formes, nom) && (dedans === null || formes[nom]?.(dedans) === true),
    );

/** Des valeurs de même forme, chacune sous l'id qu'elle regarde. */
export const uneTable =
  <T>(forme: Forme<T>, max: number): Forme<Record<string, T>> =>
  (v): v is Record<string, T> =>
    estFiche(v) &&
    Object.keys(v).length <= max &&
    Object.entries(v).every(([cle, dedans]) => unTexte(80)(cle) && forme(dedans));

export const facultatif =
  <T>(forme: Forme<T>): Forme<T | undefined> =>
  (v): v is T | undefined =>
    v === undefined || forme(v);

/** Le premier champ de cette fiche dont la valeur n'a pas la forme attendue. */
export const champMalForme = (fiche: Champs, formes: Formes): string | undefined =>
  Object.keys(formes).find((nom) => formes[nom]?.(fiche[nom]) !== true);
