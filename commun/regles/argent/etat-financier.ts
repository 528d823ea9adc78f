// L'état financier : chaque mouvement d'argent du groupe, placé dans l'année civile où il a eu lieu.
import type { Cotisation, Depense, Entree, Evenement, NatureEntree } from '../enregistrements.ts';
import { grouperPar } from '../grouper.ts';
import { anneeDe, MOIS, MOIS_COURTS, numeroMoisDe } from '../mois/mois.ts';
import { estCarte } from '../personnes/statuts.ts';
import { mouvementsDates } from '../prets/bilan.ts';
import type { Pret } from '../prets/enregistrements.ts';
import { entreesDateesTontines, sortiesDateesTontines } from '../tontine/caisse.ts';
import type { Tontine } from '../tontine/enregistrements.ts';
import { entreesEnMouvements, type Mouvement } from './caisse.ts';
import { decroissant } from './ecritures.ts';
import { contributionsDe, lireMontant } from './montants.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export const CAGNOTTES = 'Cagnottes de tontine';
/**
 * Also the value cotise compares with to count tontine shares as dues. Writing the text by hand
 * elsewhere with another spelling would move that money to the events column.
 */
export const VERSEMENTS_TONTINE = 'Versements de tontine';
export const PRETS_ACCORDES = 'Prêts accordés';
export const REMBOURSEMENTS = 'Remboursements de prêts';

/** Un mouvement de prêt, de tontine ou de caisse. */
export type MouvementAutre = Mouvement;

/** L'argent des listes que tous les groupes n'ont pas ; celles qu'il n'utilise pas restent vides. */
export function mouvementsAutres(sources: {
  tontines?: readonly Tontine[];
  prets?: readonly Pret[];
  entrees?: readonly Entree[];
  natures?: readonly NatureEntree[];
}): MouvementAutre[] {
  const { tontines = [], prets = [], entrees = [], natures } = sources;
  // Each source keeps its own fields and receives a category here; the tontine lists also receive
  // their direction. The order of the four blocks matters when two categories have equal totals,
  // because postes then keeps the one met first.
  return [
    ...sortiesDateesTontines(tontines).map((m): MouvementAutre => ({
      ...m,
      sens: 'sortie',
      categorie: CAGNOTTES,
    })),
    ...entreesDateesTontines(tontines).map((m): MouvementAutre => ({
      ...m,
      sens: 'entree',
      categorie: VERSEMENTS_TONTINE,
    })),
    ...mouvementsDates(prets).map((m) => ({
      ...m,
      categorie: m.sens === 'sortie' ? PRETS_ACCORDES : REMBOURSEMENTS,
    })),
    ...entreesEnMouvements(entrees, natures),
  ];
}

/**
 * The type alone tells which way the money goes: sort names 'depense' and 'sortie' as outgoing,
 * and everything else is added. A new outgoing type must be declared there too, or it would raise
 * the balance.
 */
export type TypeMouvement =
  | 'mensuel'
  | 'carte'
  | 'evenement'
  | 'depense'
  /** Toute autre entrée. */
  | 'remboursement'
  /** Toute autre sortie. */
  | 'sortie';

/**
 * The amount carries no direction. Code that sums movements of both kinds has to go through
 * signee, since somme adds expenses and income alike.
 */
export interface MouvementEtat {
  type: TypeMouvement;
  categorie?: string;
  montant: number;
  an: number;
  /** De 0 à 11. */
  mois: number;
}

/** Une année civile, ou toutes. */
export type Periode = number | 'tout';

export interface PosteEtat {
  nom: string;
  montant: number;
  nb: number;
}

/**
 * The row's solde is cot + evt − dep for that month or year alone, while caisse also carries
 * everything that came before it.
 */
export interface LigneEtat {
  lib: string;
  court: string;
  /** Cotisations, cartes de membre et parts de tontine. */
  cot: number;
  /** Événements, et toutes les autres entrées. */
  evt: number;
  dep: number;
  solde: number;
  /** Ce que la caisse tient après la ligne. */
  caisse: number;
  vide: boolean;
}

/**
 * Brings every source to one flat shape, so that later steps look only at type, year, month and
 * amount. The three main lists may be null. Movements from `autres` with no positive amount are
 * dropped, while a zero due or gift stays and still adds one to nbMens or nbEvts.
 */
export function mouvementsEtat(
  cotisations: readonly Cotisation[] | null | undefined,
  evenements: readonly Evenement[] | null | undefined,
  depenses: readonly Depense[] | null | undefined,
  maintenant = dateJuste(),
  autres: readonly MouvementAutre[] = [],
): MouvementEtat[] {
  // The same clock year serves as the fallback for every source, so one undated record cannot land
  // in different years within a single call. Changing `maintenant` changes where undated money is
  // placed.
  const place = (type: TypeMouvement, montant: unknown, date: string | undefined) => ({
    type,
    montant: lireMontant(montant),
    an: anneeDe(date, maintenant.getFullYear()),
    mois: numeroMoisDe(date),
  });
  return [
    ...autres
      .filter(({ montant }) => lireMontant(montant) > 0)
      .map(({ sens, montant, date, categorie }) => ({
        ...place(sens === 'entree' ? 'remboursement' : 'sortie', montant, date),
        categorie,
      })),
    ...(cotisations ?? []).map((c) => place(estCarte(c) ? 'carte' : 'mensuel', c.montant, c.date)),
    ...(evenements ?? [])
      .flatMap(contributionsDe)
      .map(({ montant, date }) => place('evenement', montant, date)),
    ...(depenses ?? []).map(({ montant, date, categorie }) => ({
      ...place('depense', montant, date),
      categorie: categorie || 'Autre',
    })),
  ];
}

type Mouvements = readonly MouvementEtat[];

const somme = (mouvements: Mouvements) => mouvements.reduce((t, { montant }) => t + montant, 0);

const sort = ({ type }: MouvementEtat) => type === 'depense' || type === 'sortie';

/**
 * Gives the net effect on the cash: 300 received and 100 spent make 200. The carried balance and
 * the later years both rest on it.
 */
const signee = (mouvements: Mouvements) =>
  mouvements.reduce((t, m) => t + (sort(m) ? -m.montant : m.montant), 0);

/** L'année en cours et celles qui ont un mouvement, les plus récentes d'abord. */
export function anneesEtat(mouvements: Mouvements, maintenant = dateJuste()): number[] {
  // The current year is put in first so that it can be chosen before it has any movement; the Set
  // removes repeats.
  const annees = new Set([maintenant.getFullYear(), ...mouvements.map(({ an }) => an)]);
  // Year 0 is not offered as a choice, even when a movement carries it.
  annees.delete(0);
  return [...annees].sort((a, b) => b - a);
}

/**
 * Follows the returned object, so a field added to calculerEtat appears in the type without a
 * second declaration.
 */
export type ResultatEtat = ReturnType<typeof calculerEtat>;

/**
 * Splits the movements around the chosen period: earlier years become report, the period itself
 * feeds the totals and rows, and later years count only when the period is the current year. In
 * that case the three parts cover the whole list, so the balance equals the one for 'tout'. Moving
 * a boundary, say from < to <=, would count a year twice.
 */
export function calculerEtat(mouvements: Mouvements, periode: Periode, maintenant = dateJuste()) {
  const tout = periode === 'tout';
  const courante = maintenant.getFullYear();
  const annees = anneesEtat(mouvements, maintenant);
  const retenus = tout ? mouvements : mouvements.filter(({ an }) => an === periode);
  // Rien n'est gardé d'une année à l'autre : changer une vieille fiche change tous les reports.
  const report = tout ? 0 : signee(mouvements.filter(({ an }) => an < periode));

  // Payé d'avance pour l'an prochain : l'argent est déjà dans la caisse d'aujourd'hui.
  const suivantes = periode === courante ? signee(mouvements.filter(({ an }) => an > courante)) : 0;

  // Grouping once serves both the sums and the counts. A type with no movement yields an empty
  // list, hence 0 rather than undefined.
  const parType = grouperPar(retenus, ({ type }) => type);
  const de = (type: TypeMouvement) => parType.get(type) ?? [];
  const [mens, cartes, evts] = [somme(de('mensuel')), somme(de('carte')), somme(de('evenement'))];
  const [remb, deps, sorties] = [
    somme(de('remboursement')),
    somme(de('depense')),
    somme(de('sortie')),
  ];
  // remb holds every other incoming movement, tontine shares and cash entries included, so entrees
  // covers all income of the period.
  const entrees = mens + cartes + evts + remb;

  const finPer = 'Montant total caisse';
  // The rows stop at the current month for the current year: getMonth() gives 2 in March, plus one
  // makes three rows. Any other year shows twelve. Money dated later in the current year is in
  // solde but in no row, so the last caisse can differ from solde.
  return {
    tout,
    an: tout ? null : periode,
    annees,
    report,
    mens,
    cartes,
    evts,
    remb,
    deps,
    sorties,
    entrees,
    suivantes,
    solde: report + entrees - deps - sorties + suivantes,
    nbMens: de('mensuel').length,
    nbCartes: de('carte').length,
    nbEvts: de('evenement').length,
    nbDeps: de('depense').length,
    categories: postes(de('depense')),
    autresEntrees: postes(de('remboursement')),
    autresSorties: postes(de('sortie')),
    libPer: tout ? 'Toutes les années' : `Année ${periode}`,
    finPer: tout || periode === courante ? finPer : `${finPer} au 31 décembre ${periode}`,
    lignes: tout
      ? lignesParAnnee(retenus, annees)
      : lignesParMois(retenus, periode === courante ? maintenant.getMonth() + 1 : 12, report),
  };
}

/** Le plus gros d'abord ; à égalité, celui rencontré en premier. */
function postes(mouvements: Mouvements): PosteEtat[] {
  // The sort works on a fresh array and is stable, which is what keeps equal totals in the order
  // met. Movements without a category share one entry with an empty name.
  return [...grouperPar(mouvements, ({ categorie }) => categorie ?? '')]
    .map(([nom, siens]) => ({ nom, montant: somme(siens), nb: siens.length }))
    .sort((a, b) => b.montant - a.montant);
}

/**
 * Common form for a month or a year, so that lignesCumulees can add up either without knowing
 * which it has.
 */
interface Rang {
  lib: string;
  court: string;
  siens: Mouvements;
}

function lignesParAnnee(mouvements: Mouvements, annees: readonly number[]): LigneEtat[] {
  const parAn = grouperPar(mouvements, ({ an }) => an);
  // Years arrive with the latest first, but a running total must start from the oldest. The copy
  // matters: reverse changes its array in place, and calculerEtat returns this same list to its
  // caller.
  const rangs = [...annees].reverse().map((an) => {
    const nom = String(an);
    return { lib: nom, court: nom, siens: parAn.get(an) ?? [] };
  });
  // Starts from zero because earlier money has its own rows here; adding a report would count it
  // twice.
  return lignesCumulees(rangs, 0);
}

function lignesParMois(mouvements: Mouvements, nombre: number, report: number): LigneEtat[] {
  const parMois = grouperPar(mouvements, ({ mois }) => mois);
  // The index m is both the position in MOIS and the 0 to 11 month of the movements, so both month
  // tables must keep the same order. A month without movement still gets a row and passes the cash
  // on unchanged.
  const rangs = MOIS.slice(0, nombre).map((lib, m) => ({
    lib,
    court: MOIS_COURTS[m]!,
    siens: parMois.get(m) ?? [],
  }));
  return lignesCumulees(rangs, report);
}

/**
 * Tontine shares arrive with the type 'remboursement', so their category is the only thing that
 * sets them apart from other income.
 */
const cotise = ({ type, categorie }: MouvementEtat) =>
  type === 'mensuel' || type === 'carte' || categorie === VERSEMENTS_TONTINE;

function lignesCumulees(rangs: readonly Rang[], report: number): LigneEtat[] {
  let caisse = report;
  // The callback adds to caisse as it goes, so the rows must come in time order. From 1000,
  // balances of 2100 and −200 give 3100, then 2900.
  return rangs.map(({ lib, court, siens }) => {
    const [cot, dep] = [somme(siens.filter(cotise)), somme(siens.filter(sort))];
    // Found by subtraction: whatever is neither a due nor an outgoing movement ends up here,
    // including any incoming type added later.
    const evt = somme(siens) - cot - dep;
    const solde = cot + evt - dep;
    caisse += solde;
    return { lib, court, cot, evt, dep, solde, caisse, vide: !cot && !evt && !dep };
  });
}

export function evenementsDeLaPeriode<E extends Pick<Evenement, 'date'>>(
  evenements: readonly E[],
  periode: Periode,
  maintenant = dateJuste(),
): E[] {
  const courante = maintenant.getFullYear();
  // filter returns a new array, so sorting it leaves the caller's list in place. Equal dates keep
  // their original order, and events without a date come last under 'tout'.
  return evenements
    .filter(({ date }) => periode === 'tout' || anneeDe(date, courante) === periode)
    .sort((a, b) => decroissant(a.date, b.date));
}
