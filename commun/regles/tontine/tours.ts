// Les tours d'un cycle : qui reçoit la cagnotte de quel mois, et où chaque tour en est.
import { lireMontant } from '../argent/montants.ts';
import { decroissant } from '../argent/ecritures.ts';
import { dateIso } from '../mois/mois.ts';
import type { Tontine, TourTontine } from './enregistrements.ts';
import { jourTegui, moisAvant, moisEnClair, moisTontineDe } from './mois-tontine.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export type EtatTour = 'remis' | 'en-cours' | 'a-venir' | 'en-retard';

export const LIBELLES_TOUR: Readonly<Record<EtatTour, string>> = {
  remis: 'Remis',
  'en-cours': 'Ce mois-ci',
  'a-venir': 'À venir',
  'en-retard': 'À remettre',
};

export function estRemis(tour: TourTontine): boolean {
  return tour.statut === 'remis';
}

/** Le tour du mois ; avant le cycle, le premier ; après, le premier qui reste à remettre. */
export function tourCourant(tontine: Tontine, maintenant = dateJuste()): TourTontine | null {
  const { tours } = tontine;
  const mois = moisTontineDe(maintenant);
  const duMois = tours.find((t) => t.mois === mois);
  if (duMois) return duMois;
  const premier = tours[0];
  if (premier && moisAvant(mois, premier.mois)) return premier;
  return tours.find((t) => !estRemis(t)) ?? null;
}

/** Le mois de la seule remise qui s'annule encore. */
export const derniereRemise = ({ tours }: Tontine): string | undefined =>
  tours.filter(estRemis).at(-1)?.mois;

export function tourDuMembre(tontine: Tontine, membreId: string): TourTontine | null {
  return (membreId && tontine.tours.find((t) => t.membreId === membreId)) || null;
}

export function participantsSansTour(tontine: Tontine): string[] {
  const designes = new Set(tontine.tours.map((t) => t.membreId));
  return tontine.participants.filter((id) => !designes.has(id));
}

export function etatTour(tour: TourTontine, maintenant = dateJuste()): EtatTour {
  if (estRemis(tour)) return 'remis';
  const mois = moisTontineDe(maintenant);
  if (tour.mois === mois) return 'en-cours';
  return moisAvant(mois, tour.mois) ? 'a-venir' : 'en-retard';
}

export function toursRemis(tontine: Tontine): { remis: number; total: number } {
  return { remis: tontine.tours.filter(estRemis).length, total: nbTours(tontine) };
}

export function nbTours(tontine: Tontine): number {
  return tontine.tours.length;
}

export function cycleFini(tontine: Tontine): boolean {
  return tontine.tours.length > 0 && tontine.tours.every(estRemis);
}

export function cycleCommence(tontine: Tontine): boolean {
  return tontine.tours.some((t) => t.membreId || estRemis(t) || t.versements?.length);
}

/** Texte vide quand personne n'est désigné. */
export function nomBeneficiaire(tontine: Tontine, tour: TourTontine): string {
  if (!tour.membreId) return '';
  return tour.membreNom || tontine.noms[tour.membreId] || 'Membre';
}

/** Où le membre en est de son tour, en une phrase. */
export function texteMonTour(
  tontine: Tontine | null | undefined,
  membreId: string,
  maintenant = dateJuste(),
): string {
  if (!tontine) return "La tontine n'a pas encore commencé.";
  if (!tontine.participants.includes(membreId)) return 'Vous ne participez pas à ce cycle.';
  const tour = tourDuMembre(tontine, membreId);
  if (!tour)
    return tontine.mode === 'tirage'
      ? "Votre tour n'est pas encore tiré au sort."
      : "Votre tour n'est pas encore fixé.";
  if (estRemis(tour)) return `Cagnotte reçue en ${moisEnClair(tour.mois)}.`;
  if (tour.mois === moisTontineDe(maintenant)) return "C'est votre tour ce mois-ci.";
  return `Votre tour : ${moisEnClair(tour.mois)}.`;
}

/** Premier tour antérieur dont la réception n'est pas confirmée : il retient le tirage du mois. */
export function tourSansRecu(tontine: Tontine, cle: string): TourTontine | null {
  return tontine.tours.find((t) => moisAvant(t.mois, cle) && !t.recu) ?? null;
}

/** Premier tour dont le bénéficiaire doit confirmer la réception. */
export function tourAConfirmer(tontine: Tontine, maintenant = dateJuste()): TourTontine | null {
  const aujourdhui = dateIso(maintenant);
  const attend = (t: TourTontine) =>
    t.membreId && !t.recu && (estRemis(t) || jourTegui(tontine, t.mois) <= aujourdhui);
  return tontine.tours.find(attend) ?? null;
}

export interface CagnotteRecue {
  cycle: number;
  mois: string;
  montant: number;
}

/** Ce que le membre a reçu aux cycles terminés, du plus récent au plus ancien. */
export function cagnottesRecues(tontine: Tontine, membreId: string): CagnotteRecue[] {
  return tontine.historique
    .flatMap(({ cycle, tours }) =>
      (tours ?? [])
        .filter((t) => t.membreId === membreId && lireMontant(t.montant) > 0)
        .map((t) => ({ cycle, mois: t.mois, montant: lireMontant(t.montant) })),
    )
    .sort((a, b) => decroissant(a.mois, b.mois));
}
