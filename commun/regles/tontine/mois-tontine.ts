// Les mois d'une tontine, leur écriture, et les jours qui y comptent : la date limite des
// versements, et le lendemain, jour du « Tegui », où la cagnotte se remet.
import { moisCle, decalerCleMois, estCleMois } from '../mois/cles-mois.ts';
import { JOUR_MS } from '../mois/durees.ts';
import { dateIso, jourLimiteDe, MOIS } from '../mois/mois.ts';
import type { Tontine } from './enregistrements.ts';

export const estMoisTontine = estCleMois;
export const moisTontineDe = moisCle;

type AvecLimite = Pick<Tontine, 'jourLimite'>;

/** Le mois situé `n` mois plus tard ; un texte qui n'est pas un mois revient tel quel. */
export function decalerMois(cle: string, n = 1): string {
  return estMoisTontine(cle) ? decalerCleMois(cle, n) : cle;
}

export function moisAvant(a: string, b: string): boolean {
  return a < b;
}

export function lireMoisTontine(cle: string): { annee: number; mois: string } | null {
  if (!estMoisTontine(cle)) return null;
  return { annee: Number(cle.slice(0, 4)), mois: MOIS[Number(cle.slice(5)) - 1] ?? '' };
}

/** « Mars 2026 » */
export function moisEnClair(cle: string): string {
  const lu = lireMoisTontine(cle);
  return lu ? `${lu.mois} ${lu.annee}` : cle;
}

/** « de mars 2026 », « d'avril 2026 » */
export function deMois(cle: string): string {
  const texte = moisEnClair(cle);
  const minuscule = texte.charAt(0).toLowerCase() + texte.slice(1);
  return (/^[aeiou]/.test(minuscule) ? "d'" : 'de ') + minuscule;
}

/** « Jan. 26 », « Mai 26 » */
export function moisAbrege(cle: string): string {
  const lu = lireMoisTontine(cle);
  if (!lu) return cle;
  const nom = lu.mois.length > 4 ? `${lu.mois.slice(0, 3)}.` : lu.mois;
  return `${nom} ${cle.slice(2, 4)}`;
}

export function jourLimiteTontine(tontine: AvecLimite): number {
  return jourLimiteDe(tontine);
}

/** Dernier jour pour verser la part du mois, AAAA-MM-JJ. */
export function dateLimiteTour(tontine: AvecLimite, cle: string): string {
  return `${cle}-${String(jourLimiteTontine(tontine)).padStart(2, '0')}`;
}

/** Le premier mois dont la date limite n'est pas passée : avant lui, personne ne peut plus verser à temps. */
export function premierMoisDu(tontine: AvecLimite, maintenant: Date): string {
  const mois = moisTontineDe(maintenant);
  return dateIso(maintenant) <= dateLimiteTour(tontine, mois) ? mois : decalerMois(mois);
}

/** Où reprennent les tours : après le dernier, sans jamais commencer dans le passé. */
export function moisSuivant(tontine: Tontine, maintenant: Date): string {
  const apres = decalerMois(tontine.tours.at(-1)?.mois ?? tontine.debut ?? '');
  const premier = premierMoisDu(tontine, maintenant);
  return apres > premier ? apres : premier;
}

/** Jour de la remise, AAAA-MM-JJ : le lendemain de la date limite. */
export function jourTegui(tontine: AvecLimite, cle: string): string {
  return decalerJours(dateLimiteTour(tontine, cle), 1);
}

/** « Tegui le 6 mars » */
export function texteTegui(tontine: AvecLimite, cle: string): string {
  return `Tegui le ${jourEtMois(jourTegui(tontine, cle))}`;
}

/**
 * Le premier jour, à partir de celui-ci, où le serveur tire de lui-même : celui du Tegui, ou un des
 * suivants s'il a été empêché. Vide une fois le mois fini : la cagnotte a pu être remise sans qu'on
 * le note, et c'est au responsable de dire à qui.
 */
export function jourTirageAuto(tontine: AvecLimite, cle: string, des: string): string {
  const tegui = jourTegui(tontine, cle);
  const jour = des > tegui ? des : tegui;
  return jour.slice(0, 7) === tegui.slice(0, 7) ? jour : '';
}

export function texteTirageAuto(
  tontine: AvecLimite,
  cle: string,
  jour = jourTegui(tontine, cle),
): string {
  return `Tirage automatique le ${jourEtMois(jour)} à 12 h`;
}

function jourEtMois(jour: string): string {
  const mois = MOIS[Number(jour.slice(5, 7)) - 1] ?? '';
  return `${Number(jour.slice(8, 10))} ${mois.toLowerCase()}`;
}

// Les jours écrits se comptent en temps universel, où tous durent vingt-quatre heures.
export function decalerJours(jour: string, n: number): string {
  const ms = Date.parse(jour);
  return Number.isNaN(ms) ? jour : new Date(ms + n * JOUR_MS).toISOString().slice(0, 10);
}

/** Jours de calendrier entre deux jours écrits AAAA-MM-JJ ; 0 quand l'un est illisible. */
export function joursEntre(de: string, a: string): number {
  return Math.round((Date.parse(a) - Date.parse(de)) / JOUR_MS) || 0;
}
