// L'argent que les tontines font entrer dans la caisse du groupe, et celui qui en sort.
import type { Cotisation } from '../enregistrements.ts';
import { sommeMontants } from '../argent/ecritures.ts';
import { lireMontant } from '../argent/montants.ts';
import { dateIso } from '../mois/mois.ts';
import type { Tontine, TourTontine, VersementTontine } from './enregistrements.ts';
import { tontinesParEtat, type ListeTontines } from './liste.ts';
import { decalerMois, estMoisTontine, moisTontineDe } from './mois-tontine.ts';
import { estRemis } from './tours.ts';
import { cagnotteAttendue, doitSaPart, tontineDuGroupe } from './versements.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export interface MontantDate {
  montant: number;
  /** AAAA-MM-JJ. */
  date: string;
}

/** Remis aux bénéficiaires, cycles terminés compris. */
export function totalRemis(tontine: Tontine): number {
  // Closed cycles keep their total in the history, and that sum is the starting value to which the
  // current cycle's handed-over pots are added.
  const passes = tontine.historique.reduce((t, c) => t + lireMontant(c.total), 0);
  return tontine.tours.reduce((t, tour) => t + montantRemis(tour), passes);
}

/**
 * Tontines fed by the group's contributions are left out here; for the others, current payments
 * are added to what closed cycles collected.
 */
export function entreesCaisseTontines(tontines: ListeTontines): number {
  return propres(tontines).reduce(
    (total, t) =>
      total +
      t.tours.reduce((somme, tour) => somme + sommeMontants(tour.versements), 0) +
      t.historique.reduce((somme, c) => somme + lireMontant(c.verse), 0),
    0,
  );
}

/**
 * Unlike the entries, this takes in every tontine: a pot handed over is an outflow whatever fed
 * it.
 */
export function sortiesCaisseTontines(tontines: ListeTontines): number {
  return (tontines ?? []).reduce((total, t) => total + totalRemis(t), 0);
}

export function entreesDateesTontines(tontines: ListeTontines): MontantDate[] {
  return propres(tontines)
    .flatMap((t) => [
      ...versementsDates(t).map(({ montant, date }) => ({ montant, date })),
      ...cyclesDates(t, 'verse'),
    ])
    .filter((m) => m.montant > 0);
}

/**
 * A turn whose pot is not handed over yet has an amount of 0, so the last filter removes it along
 * with the date it was given by default.
 */
export function sortiesDateesTontines(tontines: ListeTontines): MontantDate[] {
  return (tontines ?? [])
    .flatMap((t) => [
      ...t.tours.map((tour) => ({ montant: montantRemis(tour), date: jourRemise(tour) })),
      ...cyclesDates(t, 'total'),
    ])
    .filter((m) => m.montant > 0);
}

/** Jour d'un versement ; à défaut, le premier du mois de son tour. */
export function dateVersement(tour: TourTontine, versement: VersementTontine): string {
  // An empty date falls back too, not just a missing one.
  return versement.date || premierDuMois(tour);
}

/** Jour de la remise ; à défaut, le premier du mois du tour. */
function jourRemise(tour: TourTontine): string {
  return jourTontine(tour.remis?.le) || premierDuMois(tour);
}

/** Le jour d'un `le`, gardé en millisecondes ou, autrefois, en AAAA-MM-JJ ; vide sans date. */
export function jourTontine(le: number | string | null | undefined): string {
  if (!le) return '';
  // Cutting at ten signs keeps the day if the text also carries a time.
  return typeof le === 'number' ? dateIso(new Date(le)) : le.slice(0, 10);
}

export interface ChiffresTontineMois {
  /** Versé ce mois-ci, cotisations du groupe comprises. */
  total: number;
  totalPrec: number;
  ontVerse: number;
  effectif: number;
  attendu: number;
}

/** Les chiffres du mois, pour le tableau de bord. */
export function statsTontineMois(
  tontines: ListeTontines,
  cotisations: readonly Cotisation[] | null | undefined,
  maintenant = dateJuste(),
): ChiffresTontineMois {
  const mois = moisTontineDe(maintenant);
  const precedent = decalerMois(mois, -1);
  const payeurs = new Set<string>();
  let total = 0;
  let totalPrec = 0;
  const compter = (date: string, montant: unknown, membreId: unknown) => {
    // The month is that of the payment day, not of the turn: a June turn paid on 28 May counts in
    // May.
    const moisPaye = date.slice(0, 7);
    if (moisPaye === precedent) totalPrec += lireMontant(montant);
    // Last month's money feeds its own total and stops here, so those who paid then are not
    // counted as payers of this month.
    if (moisPaye !== mois) return;
    total += lireMontant(montant);
    payeurs.add(String(membreId));
  };
  // Group-fed tontines are skipped because the contributions themselves are read in the next loop.
  for (const t of propres(tontines))
    for (const v of versementsDates(t)) compter(v.date, v.montant, v.membreId);
  // A contribution without a date becomes an empty text, which matches neither month.
  for (const c of cotisations ?? []) compter(c.date ?? '', c.montant, c.membreId);

  const enCours = tontinesParEtat(tontines, 'en-cours', maintenant);
  // A member who owes a share in two running tontines counts once in the headcount, while the
  // expected amount adds up both pots.
  const participants = new Set(
    enCours.flatMap((t) => t.participants.filter((id) => doitSaPart(t, id, mois))),
  );
  // When shares are owed this month, payers are counted among those who owe them: five payers,
  // three of them participants, give 3. With nobody owing, all payers count, though the headcount
  // is 0.
  return {
    total,
    totalPrec,
    ontVerse: participants.size
      ? [...payeurs].filter((id) => participants.has(id)).length
      : payeurs.size,
    effectif: participants.size,
    attendu: enCours.reduce((somme, t) => somme + cagnotteAttendue(t, mois), 0),
  };
}

function propres(tontines: ListeTontines): Tontine[] {
  return (tontines ?? []).filter((t) => !tontineDuGroupe(t));
}

function versementsDates(tontine: Tontine): (MontantDate & { membreId: string })[] {
  return tontine.tours.flatMap((tour) =>
    (tour.versements ?? []).map((v) => ({
      montant: lireMontant(v.montant),
      date: dateVersement(tour, v),
      membreId: v.membreId,
    })),
  );
}

// Un cycle terminé ne garde que ses totaux : ils se datent du 28 de son dernier mois.
function cyclesDates(tontine: Tontine, champ: 'verse' | 'total'): MontantDate[] {
  // A cycle whose last month can't be read gets no dated line, though its amounts stay in the
  // overall totals. The 28th exists in every month, so the date built is valid.
  return tontine.historique
    .filter((c) => estMoisTontine(c.fin))
    .map((c) => ({ montant: lireMontant(c[champ]), date: `${c.fin}-28` }));
}

/**
 * An amount recorded on a turn counts once the turn is marked as handed over, and is 0 until then.
 */
function montantRemis(tour: TourTontine): number {
  return estRemis(tour) ? lireMontant(tour.remis?.montant) : 0;
}

function premierDuMois(tour: TourTontine): string {
  return `${tour.mois}-01`;
}
