// Ce que toutes les écritures d'argent partagent : sommes, ordre, et une année plausible.
import { msHorodatage } from '../documents.ts';
import { lireMontant } from './montants.ts';

/** Combien d'envois restés sans réponse un autre peut dire qu'il corrige. */
export const CORRIGES_MAX = 20;

/** La première année où de l'argent se date. */
export const PREMIERE_ANNEE = 1990;

/** De l'argent daté de l'an 26, ou de l'an 20261, ne se montrerait plus dans aucun compte. */
export function erreurAnnee(date: string): string | null {
  const annee = Number(date.split('-')[0]);
  const possible = annee >= PREMIERE_ANNEE && annee <= 9999;
  return date && !possible ? `Vérifiez l'année : ${annee}` : null;
}

export function sommeMontants(liste?: readonly { montant?: unknown }[] | null): number {
  return (liste ?? []).reduce((total, { montant }) => total + lireMontant(montant), 0);
}

type Texte = string | null | undefined;

/** Compare des textes, le plus grand d'abord ; un texte absent vient en dernier. */
export function decroissant(a: Texte, b: Texte): number {
  if ((a ?? '') === (b ?? '')) return 0;
  return (a ?? '') < (b ?? '') ? 1 : -1;
}

/** La date la plus récente d'abord ; le même jour, ce qui vient d'être noté. */
export function plusRecent(
  a: { date?: string; createdAt?: unknown },
  b: { date?: string; createdAt?: unknown },
): number {
  return (
    decroissant(a.date?.slice(0, 10), b.date?.slice(0, 10)) ||
    msHorodatage(b.createdAt) - msHorodatage(a.createdAt)
  );
}

/** Les dates récentes d'abord ; à date égale, le dernier de la liste. */
export function trierParDateEtRang<T extends { date?: string }>(liste: readonly T[]): T[] {
  return [...liste].reverse().sort((a, b) => decroissant(a.date, b.date));
}

/** Les dates récentes d'abord ; à date égale, l'id le plus grand. */
export function trierParDateEtId<T extends { date?: string; id?: string }>(
  liste: readonly T[],
): T[] {
  return [...liste].sort((a, b) => decroissant(a.date, b.date) || decroissant(a.id, b.id));
}
