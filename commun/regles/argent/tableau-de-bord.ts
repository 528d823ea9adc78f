// Les chiffres du tableau de bord : l'année civile, le mois en cours, les six derniers mois.
// Une cotisation compte pour le mois qu'elle paie, le reste pour le jour où l'argent a bougé.
import type { Cotisation, Depense, Entree, Evenement, Groupe, Membre } from '../enregistrements.ts';
import {
  anneeDe,
  dateLocale,
  debutAnneeDe,
  exerciceCourant,
  exerciceDe,
  exerciceDuMois,
  MOIS,
  MOIS_COURTS,
  numeroMoisDe,
} from '../mois/mois.ts';
import { demandeMontantDe } from '../personnes/membres.ts';
import { paiementsDeLExercice, statutCotisation } from '../personnes/statuts.ts';
import { cotisationsParMois } from './cotisations-par-mois.ts';
import { sommeMontants } from './ecritures.ts';
import { contributionsDe, formatNombre, lireMontant } from './montants.ts';
import type { SyntheseCaisse } from './synthese-annee.ts';
import { dateJuste } from '../mois/heure-juste.ts';

type Cotisations = readonly Cotisation[];
type Depenses = readonly Depense[];
type Evenements = readonly Evenement[];
type Entrees = readonly Entree[];
type Mouvement = { date?: string; montant?: number };

/** Sans liste entre les deux : à chaque changement, toutes les sommes se refont. */
function sommeSi<M extends Mouvement>(liste: readonly M[], compte: (mouvement: M) => boolean) {
  let total = 0;
  for (const mouvement of liste) if (compte(mouvement)) total += lireMontant(mouvement.montant);
  return total;
}

/**
 * Flattened to single contributions so that each is sorted by its own date, not by the date of its
 * event.
 */
const versements = (evenements: Evenements) => evenements.flatMap(contributionsDe);
const auDixieme = (valeur: number) => Math.round(valeur * 10) / 10;
/**
 * A zero total gives zero shares instead of NaN. Each share is rounded on its own, so the three
 * need not add up to 100: equal amounts give 33.3 three times, 99.9 in all.
 */
const parts = (cot: number, evt: number, dep: number) => {
  const total = cot + evt + dep;
  const part = (valeur: number) => (total ? auDixieme((valeur / total) * 100) : 0);
  return { cot: part(cot), evt: part(evt), dep: part(dep) };
};

export interface RepartitionCaisse {
  /** Année civile. */
  annee: number;
  cot: number;
  /** Événements et autres entrées. */
  evt: number;
  dep: number;
  /** En pour cent, à une décimale. */
  parts: { cot: number; evt: number; dep: number };
}

export function repartitionAnnee(
  cotisations: Cotisations,
  evenements: Evenements,
  depenses: Depenses,
  autres: readonly Mouvement[],
  date = dateJuste(),
): RepartitionCaisse {
  const annee = date.getFullYear();
  // The inner date is the movement's own and hides the parameter, which is why annee is worked out
  // beforehand. The fallback 0 keeps a movement without a readable date out of the year.
  const deLAnnee = (liste: readonly Mouvement[]) =>
    sommeSi(liste, ({ date }) => anneeDe(date, 0) === annee);
  const cot = deLAnnee(cotisationsParMois(cotisations));
  const evt = deLAnnee(versements(evenements)) + deLAnnee(autres);
  const dep = deLAnnee(depenses);
  return { annee, cot, evt, dep, parts: parts(cot, evt, dep) };
}

/** Les parts de toute la caisse, de toutes les années. */
export function partsCaisse({ entrees, evts, sorties }: SyntheseCaisse) {
  return parts(entrees, evts, sorties);
}

/** « 12 % en retard » ; vide sans membre. */
export function texteRetard({ total, enRetard }: SyntheseCaisse): string {
  if (!total) return '';
  if (!enRetard) return 'tous à jour';
  // At least 1 %, so that a single late member in a large group is not shown as 0 %. The two
  // returns above have already ruled out a division by zero and the case where nobody is late.
  return `${Math.max(1, Math.round((enRetard / total) * 100))} % en retard`;
}

// ——— Le mois

/** Ce qui a été payé pour un mois du calendrier. */
export function cotisationsDuMois(
  cotisations: Cotisations,
  annee: number,
  mois: number,
  date = dateJuste(),
  debut = 0,
): number {
  const exercice = exerciceDuMois(annee, mois, debut);
  const courant = exerciceCourant(date, debut);
  // A payment names its month without a year, so the year comes from the period its payment date
  // falls in. With debut at 9, March 2026 belongs to the period opened in October 2025: a March
  // payment made on 2 November 2025 counts, one made on 28 September 2025 does not.
  return sommeSi(
    cotisationsParMois(cotisations),
    (c) => c.mois === MOIS[mois] && exerciceDe(c.date, courant, debut) === exercice,
  );
}

export function depensesDuMoisCivil(depenses: Depenses, annee: number, mois: number): number {
  return sommeMontants(
    depenses.filter((depense) => {
      // An invalid date gives NaN for the year, which equals nothing, so such an expense falls in
      // no month.
      const jour = dateLocale(depense.date);
      return jour.getFullYear() === annee && jour.getMonth() === mois;
    }),
  );
}

/** Tout l'argent reçu pendant un mois du calendrier. */
export function recettesDuMois(
  cotisations: Cotisations,
  evenements: Evenements,
  entrees: Entrees,
  annee: number,
  mois: number,
): number {
  // Here a payment counts on the day the money came in, unlike cotisationsDuMois: January's dues
  // paid in March are March receipts.
  const duMois = (liste: readonly Mouvement[]) =>
    sommeSi(liste, ({ date }) => anneeDe(date, 0) === annee && numeroMoisDe(date) === mois);
  return duMois(cotisationsParMois(cotisations)) + duMois(versements(evenements)) + duMois(entrees);
}

export interface StatsMois {
  /** De 0 à 11. */
  mois: number;
  moisPrec: number;
  totalMois: number;
  totalPrec: number;
  /**
   * The sum of the members' monthly amounts, whether paid or not.
   */
  attendu: number;
  ontCotise: number;
  effectif: number;
  /** En pour cent de l'effectif. */
  ratio: number;
  depMois: number;
  depPrec: number;
  nbDepMois: number;
  depAnnee: number;
  /** Année civile. */
  annee: number;
}

export function statsMois(
  membres: readonly Membre[],
  cotisations: Cotisations,
  depenses: Depenses,
  date = dateJuste(),
  debut = 0,
): StatsMois {
  const [annee, mois] = [date.getFullYear(), date.getMonth()];
  // Going through a Date handles January, where month −1 becomes December of the previous year.
  // Day 1 matters: 31 March moved back one month would overflow from February into March again.
  const prec = new Date(annee, mois - 1, 1);
  const [anneePrec, moisPrec] = [prec.getFullYear(), prec.getMonth()];

  const exercice = exerciceCourant(date, debut);
  // Counts members, not payments: someone who pays the month in two instalments counts once, and
  // the amount is not compared with what is due.
  const ontCotise = membres.filter(({ id }) =>
    paiementsDeLExercice(cotisations, id, exercice, debut).some((c) => c.mois === MOIS[mois]),
  ).length;

  // Une dépense sans date lisible reste dans l'année en cours, mais dans aucun mois.
  const depensesAnnee = depenses.filter((d) => anneeDe(d.date, annee) === annee);
  const numero = String(mois + 1).padStart(2, '0');
  // Characters 5 to 7 of a year-month-day text hold the month, as in '03' for March, hence the
  // padded number. A missing date becomes an empty text and matches no month.
  const depensesMois = depensesAnnee.filter((d) => (d.date ?? '').slice(5, 7) === numero);
  return {
    mois,
    moisPrec,
    totalMois: cotisationsDuMois(cotisations, annee, mois, date, debut),
    totalPrec: cotisationsDuMois(cotisations, anneePrec, moisPrec, date, debut),
    attendu: sommeMontants(membres),
    ontCotise,
    effectif: membres.length,
    ratio: membres.length ? Math.round((ontCotise / membres.length) * 100) : 0,
    depMois: sommeMontants(depensesMois),
    depPrec: depensesDuMoisCivil(depenses, anneePrec, moisPrec),
    nbDepMois: depensesMois.length,
    depAnnee: sommeMontants(depensesAnnee),
    annee,
  };
}

export interface Tendance {
  sens: 'hausse' | 'baisse' | 'stable';
  bon: 'bon' | 'mauvais' | '';
  fleche: '▲' | '▼' | '=';
  texte: string;
  /** Mois comparé. */
  vs: string;
  titre: string;
}

/** `inverse` : une hausse est mauvaise, comme pour les dépenses. */
export function tendanceMois(
  actuel: number,
  precedent: number,
  moisPrec: number,
  inverse = false,
): Tendance | null {
  if (!actuel && !precedent) return null;
  const sens = actuel > precedent ? 'hausse' : actuel < precedent ? 'baisse' : 'stable';
  // Good when the direction is the wanted one. For expenses inverse is true, so a fall gives false
  // !== true, hence 'bon'.
  const bon = sens === 'stable' ? '' : (sens === 'hausse') !== inverse ? 'bon' : 'mauvais';
  // With precedent at 0 this is Infinity or NaN, but the text then says 'nouveau' or 'stable' and
  // never shows it. Rounding comes before the absolute value, so −2.5 gives 2 while +2.5 gives 3.
  const ecart = Math.abs(Math.round(((actuel - precedent) / precedent) * 100));
  return {
    sens,
    bon,
    fleche: ({ hausse: '▲', baisse: '▼', stable: '=' } as const)[sens],
    texte: sens === 'stable' ? 'stable' : precedent ? `${ecart} %` : 'nouveau',
    vs: MOIS_COURTS[moisPrec] ?? '',
    titre: `${formatNombre(precedent)} FCFA en ${MOIS[moisPrec]}`,
  };
}

// ——— Les six derniers mois

export interface MoisSerie {
  a: number;
  m: number;
  court: string;
  nom: string;
  cot: number;
  dep: number;
}

/** Du plus ancien au mois en cours. */
export function sixDerniersMois(date = dateJuste()): { a: number; m: number }[] {
  return [5, 4, 3, 2, 1, 0].map((avant) => {
    // A negative month rolls back into the previous year: from March 2026, five months before is
    // month −3, October 2025.
    const premier = new Date(date.getFullYear(), date.getMonth() - avant, 1);
    return { a: premier.getFullYear(), m: premier.getMonth() };
  });
}

export function serieSixMois(
  cotisations: Cotisations,
  depenses: Depenses,
  date = dateJuste(),
  debut = 0,
): MoisSerie[] {
  return sixDerniersMois(date).map(({ a, m }) => ({
    a,
    m,
    court: MOIS_COURTS[m]!,
    nom: MOIS[m]!,
    cot: cotisationsDuMois(cotisations, a, m, date, debut),
    dep: depensesDuMoisCivil(depenses, a, m),
  }));
}

export function resumeSixMois(serie: readonly MoisSerie[]) {
  const totalCot = serie.reduce((total, { cot }) => total + cot, 0);
  const totalDep = serie.reduce((total, { dep }) => total + dep, 0);
  // On a tie the older month stays, because >= keeps the current best. A series without payments
  // therefore names its first month with 0, and an empty series gives '' and 0.
  const meilleur = serie.reduce<MoisSerie | undefined>(
    (haut, mois) => (haut && haut.cot >= mois.cot ? haut : mois),
    undefined,
  );
  return {
    totalCot,
    totalDep,
    solde: totalCot - totalDep,
    meilleurMois: meilleur?.nom ?? '',
    meilleurMontant: meilleur?.cot ?? 0,
  };
}

/** Une graduation ronde qui couvre le maximum. */
export function echelleAxe(max: number, intervalles = 4): { haut: number; ticks: number[] } {
  // Zero or a negative maximum becomes 1, since the logarithm below needs a positive number.
  const maximum = max > 0 ? max : 1;
  const voulu = maximum / intervalles;
  const puissance = 10 ** Math.floor(Math.log10(voulu));
  // Takes the first round step at least as large as the ideal one. For 35,000 in four intervals
  // the ideal is 8750, the power 1000, and the step 10,000. The 1e-9 margin stops a floating-point
  // error from skipping a step that fits exactly.
  const pas =
    [1, 2, 2.5, 5, 10].map((n) => n * puissance).find((n) => n >= voulu - 1e-9) ?? 10 * puissance;
  // A rounder step can need fewer intervals than asked: 12,345 gives a step of 5000, three
  // intervals and a top of 15,000.
  const nombre = Math.ceil(maximum / pas - 1e-9);
  return {
    haut: nombre * pas,
    ticks: Array.from({ length: nombre + 1 }, (_, i) => Math.round(i * pas)),
  };
}

/** « 1,3 M », « 35 k », « 900 » */
export function montantCourt(montant: number): string {
  if (montant >= 1_000_000) return `${formatNombre(auDixieme(montant / 1_000_000))} M`;
  if (montant >= 1000) return `${formatNombre(auDixieme(montant / 1000))} k`;
  return formatNombre(montant);
}

// ——— À faire

export function retardsEtDemandes(
  membres: readonly Membre[],
  cotisations: Cotisations,
  groupe: Groupe | null | undefined,
  date = dateJuste(),
): { retard: number; demandes: number } {
  const exercice = exerciceCourant(date, debutAnneeDe(groupe));
  const enRetard = (membre: Membre) =>
    statutCotisation(membre, cotisations, exercice, groupe, date) === 'en-retard';
  // The two counts are independent, so a late member with a pending request appears in both.
  return {
    retard: membres.filter(enRetard).length,
    demandes: membres.filter(demandeMontantDe).length,
  };
}
