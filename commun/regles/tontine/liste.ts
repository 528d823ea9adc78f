// Les tontines d'un groupe : leur état, leur ordre, et celles d'un membre.
import { decroissant } from '../argent/ecritures.ts';
import type { Tontine } from './enregistrements.ts';
import { moisAvant, moisTontineDe } from './mois-tontine.ts';
import { cycleCommence, cycleFini } from './tours.ts';
import { tontineDuGroupe } from './versements.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/**
 * Null and undefined count as an empty list in the functions below, so callers need no check of
 * their own.
 */
export type ListeTontines = readonly Tontine[] | null | undefined;

export type EtatTontine = 'en-cours' | 'a-venir' | 'terminee';

export const LIBELLES_ETAT_TONTINE: Readonly<Record<EtatTontine, string>> = {
  'en-cours': 'En cours',
  'a-venir': 'À venir',
  terminee: 'Terminée',
};

/**
 * A missing or blank name becomes 'Tontine', and that fallback is also what the sort by name
 * compares.
 */
export function nomTontine(tontine: Pick<Tontine, 'nom'>): string {
  return (tontine.nom ?? '').trim() || 'Tontine';
}

/** Une tontine du groupe reçoit ses propres versements. */
export function aTontinePropre(tontines: ListeTontines): boolean {
  return !!tontines?.some((t) => !tontineDuGroupe(t));
}

/**
 * The finished test comes first, so a cycle whose tours are all remitted is 'terminee' even before
 * its first month. Naming a beneficiary in February for a 2026-03 start already gives 'en-cours'.
 * Without a debut, no month sorts before the empty text, so the result is never 'a-venir'.
 */
export function etatTontine(tontine: Tontine, maintenant = dateJuste()): EtatTontine {
  if (cycleFini(tontine)) return 'terminee';
  const avant = moisAvant(moisTontineDe(maintenant), tontine.debut ?? '');
  return avant && !cycleCommence(tontine) ? 'a-venir' : 'en-cours';
}

const ordreFrancais = new Intl.Collator('fr').compare;

export function tontinesParEtat(
  tontines: ListeTontines,
  etat: EtatTontine,
  maintenant = dateJuste(),
): Tontine[] {
  // filter builds a new array, which lets the sorts below work in place without reordering the
  // caller's list.
  const retenues = (tontines ?? []).filter((t) => etatTontine(t, maintenant) === etat);
  if (etat === 'terminee') return retenues.sort((a, b) => decroissant(a.debut, b.debut));
  // Swapped arguments put the earliest start first; equal months fall back to French order, where
  // Élite sits between Dakar and Zone.
  return retenues.sort(
    (a, b) => decroissant(b.debut, a.debut) || ordreFrancais(nomTontine(a), nomTontine(b)),
  );
}

/** Celles en cours, puis celles à venir. */
export function tontinesActives(tontines: ListeTontines, maintenant = dateJuste()): Tontine[] {
  return [
    ...tontinesParEtat(tontines, 'en-cours', maintenant),
    ...tontinesParEtat(tontines, 'a-venir', maintenant),
  ];
}

export function tontinesDuMembre(tontines: ListeTontines, membreId: string): Tontine[] {
  return (tontines ?? []).filter((t) => t.participants.includes(membreId));
}

/** Celles où le membre verse encore sa part. */
export function tontinesAVerser(
  tontines: ListeTontines,
  membreId: string,
  maintenant = dateJuste(),
): Tontine[] {
  return tontinesDuMembre(tontines, membreId).filter((t) => seVerse(t, maintenant));
}

/** Reçoit ses propres versements, et n'est pas terminée. */
export function seVerse(tontine: Tontine, maintenant = dateJuste()): boolean {
  // A tontine still to come passes too: only the finished state closes payments.
  return !tontineDuGroupe(tontine) && etatTontine(tontine, maintenant) !== 'terminee';
}
