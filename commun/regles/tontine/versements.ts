// Ce que chaque participant doit et verse pour un mois, et quand la cagnotte peut se remettre.
import type { Cotisation } from '../enregistrements.ts';
import { sommeMontants } from '../argent/ecritures.ts';
import { anneeDe } from '../mois/mois.ts';
import { lireMontant } from '../argent/montants.ts';
import { estCarte } from '../personnes/statuts.ts';
import type { Tontine, TourTontine, VersementTontine } from './enregistrements.ts';
import { lireMoisTontine, moisAvant, moisTontineDe } from './mois-tontine.ts';
import { estRemis, tourCourant } from './tours.ts';
import { dateJuste } from '../mois/heure-juste.ts';

type Cotisations = readonly Cotisation[] | null | undefined;

/** Vrai quand les cotisations mensuelles du groupe alimentent la tontine. */
export function tontineDuGroupe(tontine: Pick<Tontine, 'source'> | null | undefined): boolean {
  return tontine?.source !== 'tontine';
}

/** Part du membre à chaque tour. */
export function partDuMembre(tontine: Tontine, membreId: string): number {
  return lireMontant(tontine.montants[membreId] ?? tontine.montant);
}

/** Faux pour les mois d'avant l'arrivée d'un participant ajouté en cours de cycle. */
export function doitSaPart(
  tontine: Pick<Tontine, 'arrivees'>,
  membreId: string,
  cle: string,
): boolean {
  return !moisAvant(cle, tontine.arrivees?.[membreId] ?? '');
}

/** La cagnotte quand chacun a versé ; pour un mois donné, sans ceux qui ne lui doivent encore rien. */
export function cagnotteAttendue(tontine: Tontine, cle?: string): number {
  return tontine.participants
    .filter((id) => cle === undefined || doitSaPart(tontine, id, cle))
    .reduce((t, id) => t + lireMontant(tontine.montants[id]), 0);
}

export function versementsDuMois(tontine: Tontine, cle: string): VersementTontine[] {
  return tontine.tours.find((t) => t.mois === cle)?.versements ?? [];
}

/** Les cotisations du groupe pour ce mois, cartes exclues, de ces membres quand ils sont donnés. */
export function cotisationsDuMoisTontine(
  cotisations: Cotisations,
  cle: string,
  membres?: readonly string[],
): Cotisation[] {
  const lu = lireMoisTontine(cle);
  if (!lu || !cotisations) return [];
  const retenus = membres && new Set(membres);
  return cotisations.filter(
    (c) =>
      c.mois === lu.mois &&
      !estCarte(c) &&
      anneeDe(c.date, 0) === lu.annee &&
      (!retenus || retenus.has(String(c.membreId))),
  );
}

/** Ce qu'un participant doit et a versé pour un mois. */
export interface LigneVersement {
  id: string;
  nom: string;
  attendu: number;
  verse: number;
  /** Toute sa part est versée. */
  aVerse: boolean;
}

export function versementsDuTour(
  tontine: Tontine,
  cotisations: Cotisations,
  cle: string,
): LigneVersement[] {
  const duGroupe = tontineDuGroupe(tontine);
  const verses = totalParMembre(
    duGroupe
      ? cotisationsDuMoisTontine(cotisations, cle, tontine.participants)
      : versementsDuMois(tontine, cle),
  );
  return tontine.participants.flatMap((id) => {
    const verse = verses.get(id) ?? 0;
    const doit = doitSaPart(tontine, id, cle);
    if (!doit && !verse) return [];
    const part = duGroupe ? lireMontant(tontine.montants[id]) : partDuMembre(tontine, id);
    const attendu = doit ? part : 0;
    const nom = tontine.noms[id] || 'Membre';
    return [{ id, nom, attendu, verse, aVerse: partVersee(verse, attendu) }];
  });
}

export function sansVersement(lignes: readonly LigneVersement[]): LigneVersement[] {
  return lignes.filter((l) => !l.aVerse);
}

/** Rassemblé pour la cagnotte d'un mois. */
export function collecteDuMois(
  tontine: Tontine | null | undefined,
  cotisations: Cotisations,
  cle: string,
): number {
  if (!tontine) return 0;
  return sommeMontants(
    tontineDuGroupe(tontine)
      ? cotisationsDuMoisTontine(cotisations, cle, tontine.participants)
      : versementsDuMois(tontine, cle),
  );
}

/** Le tour en cours, tel qu'une carte le montre. */
export function chiffresTourCourant(
  tontine: Tontine,
  cotisations: Cotisations,
  maintenant = dateJuste(),
) {
  const tour = tourCourant(tontine, maintenant);
  const collecte = tour ? collecteDuMois(tontine, cotisations, tour.mois) : 0;
  const attendu = tour ? cagnotteAttendue(tontine, tour.mois) : 0;
  return {
    tour,
    collecte,
    attendu,
    pct: attendu ? Math.min(100, Math.round((collecte / attendu) * 100)) : 0,
    /** Combien n'ont pas encore versé leur part. */
    sans: tour ? sansVersement(versementsDuTour(tontine, cotisations, tour.mois)).length : 0,
  };
}

export interface PartDuTour {
  mois: string;
  verse: number;
  part: number;
  paye: boolean;
  remis: boolean;
}

/** Ce que le membre a versé à chaque tour du cycle ; payé aussi, un tour où il ne doit rien encore. */
export function versementsParTour(tontine: Tontine, membreId: string): PartDuTour[] {
  return tontine.tours.map((tour) => {
    const doit = doitSaPart(tontine, membreId, tour.mois);
    const part = doit ? partDuMembre(tontine, membreId) : 0;
    const verse = sommeMontants(tour.versements?.filter((v) => v.membreId === membreId));
    return {
      mois: tour.mois,
      verse,
      part,
      paye: !doit || partVersee(verse, part),
      remis: estRemis(tour),
    };
  });
}

export interface EtatRemise {
  possible: boolean;
  /** Pourquoi la cagnotte ne peut pas se remettre ; vide quand il n'y a rien à en dire. */
  raison: '' | 'futur' | 'incomplete';
  collecte: number;
  attendu: number;
}

/** La cagnotte du tour peut-elle être remise, ou sa réception confirmée ? */
export function remisePossible(
  tontine: Tontine | null | undefined,
  tour: TourTontine | null | undefined,
  maintenant = dateJuste(),
): EtatRemise {
  if (!tontine || !tour?.membreId || tour.recu)
    return { possible: false, raison: '', collecte: 0, attendu: 0 };
  const montants = {
    collecte: tontineDuGroupe(tontine) ? 0 : sommeMontants(tour.versements),
    attendu: cagnotteAttendue(tontine, tour.mois),
  };
  if (moisAvant(moisTontineDe(maintenant), tour.mois))
    return { possible: false, raison: 'futur', ...montants };
  const lignes = tontineDuGroupe(tontine) ? [] : versementsDuTour(tontine, null, tour.mois);
  const complete = lignes.length > 0 && lignes.every((l) => l.aVerse);
  return estRemis(tour) || complete
    ? { possible: true, raison: '', ...montants }
    : { possible: false, raison: 'incomplete', ...montants };
}

// Sans part fixée, le moindre versement compte.
function partVersee(verse: number, part: number): boolean {
  return part > 0 ? verse >= part : verse > 0;
}

function totalParMembre(lignes: readonly { membreId?: string; montant?: number }[]) {
  const totaux = new Map<string, number>();
  for (const { membreId, montant } of lignes) {
    const id = String(membreId);
    totaux.set(id, (totaux.get(id) ?? 0) + lireMontant(montant));
  }
  return totaux;
}
