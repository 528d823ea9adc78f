// Les mois des échéances, et leur écriture.
import { moisCle, decalerCleMois, estCleMois } from '../mois/cles-mois.ts';
import { MOIS, MOIS_ABREGES } from '../mois/mois.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export const moisDe = moisCle;

/** Texte vide pour une clé invalide. */
export function moisPlus(cle: string, n: number): string {
  return estCleMois(cle) ? decalerCleMois(cle, n) : '';
}

export function debutParDefaut(date = dateJuste()): string {
  return moisPlus(moisDe(date), 1);
}

/** « Mars 2025 » */
export function moisLisible(cle: string | undefined): string {
  return ecrire(cle, MOIS);
}

/** « janv. 2025 » */
export function moisCourt(cle: string | undefined): string {
  return ecrire(cle, MOIS_ABREGES);
}

/** Le mois de la date, et les douze suivants. */
export function moisProposes(date = dateJuste()): string[] {
  return Array.from({ length: 13 }, (_, n) => moisPlus(moisDe(date), n));
}

function ecrire(cle: string | undefined, noms: readonly string[]): string {
  return estCleMois(cle) ? `${noms[Number(cle.slice(5)) - 1]} ${Number(cle.slice(0, 4))}` : '';
}
