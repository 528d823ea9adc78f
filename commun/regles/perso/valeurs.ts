// Les nombres, les textes et les dates de l'espace personnel. Une date illisible n'est dans aucune période.
import { PREMIERE_ANNEE } from '../argent/ecritures.ts';
import { lireMontant as nombreOuZero } from '../argent/montants.ts';
import { JOUR_MS } from '../mois/durees.ts';
import { MOIS } from '../mois/mois.ts';
import { texteBorne } from '../textes/texte-borne.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export { lireMontant as nombreOuZero } from '../argent/montants.ts';
export { normaliserRecherche as sansAccents } from '../textes/recherche.ts';

export const MONTANT_MAX = 999_999_999_999;

export interface JourLu {
  a: number;
  /** De 0 à 11. */
  m: number;
  j: number;
}

/** Un montant qui compte : jamais négatif. */
export const positif = (valeur: unknown) => Math.max(0, nombreOuZero(valeur));

export const nettoyerTexte = (valeur: unknown, longueur: number): string =>
  texteBorne(valeur, longueur, /[<>"`]/g);

/** Le jour n'est pas comparé à la longueur du mois : un 31 février reste en février. */
export function lireDate(texte: string | null | undefined): JourLu | null {
  const lu = /^(\d{4})-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])/.exec(String(texte ?? ''));
  return lu && { a: Number(lu[1]), m: Number(lu[2]) - 1, j: Number(lu[3]) };
}

type Ouvert = number | null | undefined;

export function dansPeriode(texte: string | null | undefined, an?: Ouvert, mois?: Ouvert): boolean {
  const date = lireDate(texte);
  return date !== null && (an == null || date.a === an) && (mois == null || date.m === mois);
}

/** De 1990 à un an après maintenant. */
export function dateAdmise({ a, m, j }: JourLu, maintenant: number): boolean {
  return a >= PREMIERE_ANNEE && new Date(a, m, j).getTime() <= maintenant + 366 * JOUR_MS;
}

/** « de mai », « d'avril » */
export function moisAvecDe(mois: number): string {
  const nom = (MOIS[mois] ?? '').toLowerCase();
  return /^[aeiouyhéèê]/.test(nom) ? `d'${nom}` : `de ${nom}`;
}

/** « mai », « mai 2025 » quand ce n'est pas l'année en cours. */
export function moisEnLettres(mois: number, an: number, maintenant = dateJuste()): string {
  const nom = (MOIS[mois] ?? '').toLowerCase();
  return an === maintenant.getFullYear() ? nom : `${nom} ${an}`;
}

/** Une heure gardée en nombre, en heure du serveur ou en secondes ; 0 quand elle est illisible. */
export function horodatageMs(valeur: unknown): number {
  if (typeof valeur === 'number') return valeur;
  const { __ts: ms, seconds: s } = (valeur ?? {}) as { __ts?: unknown; seconds?: unknown };
  if (typeof ms === 'number') return ms;
  return typeof s === 'number' ? s * 1000 : 0;
}

export const parNomFrancais = (a: string, b: string) => a.localeCompare(b, 'fr');
