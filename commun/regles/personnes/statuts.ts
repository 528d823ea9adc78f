// Où en est un membre : son statut, sa grille de mois, son historique.
import { msHorodatage } from '../documents.ts';
import { decroissant } from '../argent/ecritures.ts';
import type {
  ContributionEvenement,
  Cotisation,
  Evenement,
  Groupe,
  Membre,
} from '../enregistrements.ts';
import { jourLimiteEvenement } from '../evenements/echeances.ts';
import { tireDeListe } from '../listes-voisines.ts';
import {
  CARTE_DE_MEMBRE,
  MOIS,
  MOIS_COURTS,
  anneeDe,
  debutAnneeDe,
  debutDuJour,
  etatEvenement,
  etiquetteExercice,
  exerciceCourant,
  exerciceDe,
  jourLimiteDe,
  moisDeLExercice,
  rangDansExercice,
} from '../mois/mois.ts';
import { contributionsDuMembre, lireMontant } from '../argent/montants.ts';
import { dateJuste } from '../mois/heure-juste.ts';
import { tresorierDuPaiement } from './signataires.ts';

type Reglages = Pick<Groupe, 'debutAnnee' | 'jourLimite'> | null | undefined;
type Cotisations = readonly Cotisation[];

/** À jour, en retard, douze mois payés, ou vide : supprimé ou désactivé. */
export type EtatCotisation = 'a-jour' | 'en-retard' | 'termine' | '';

export interface CaseMois {
  /** Mois du calendrier, de 0 à 11. */
  index: number;
  /**
   * Full month name, the key that a payment's `mois` must equal to land in this case.
   */
  mois: string;
  court: string;
  etat: 'paye' | 'partiel' | 'retard' | 'a-payer' | 'futur';
  total: number;
  /**
   * True for at most one case, and only when the exercise shown is the current one.
   */
  courant: boolean;
  /**
   * One entry per payment counted in `total`, in list order; an empty text stands for a missing
   * date.
   */
  dates: string[];
}

export interface GrilleMois {
  cases: CaseMois[];
  /** Mois payés, en entier ou en partie. */
  payes: number;
  retard: number;
  /** Montant des mois en retard. */
  du: number;
  /** Mois à compter en face de `payes` : le mois courant en est, même avant le jour limite. */
  dus: number;
  jourLimite: number;
}

export interface LigneHistorique {
  cle: string;
  date: string;
  /**
   * The exercise for dues and cards, the calendar year for events.
   */
  annee: number;
  montant: number;
  mode: string;
  versA: string;
  /** Heure d'écriture en millisecondes, 0 quand elle manque. */
  quand: number;
  nature: 'mensuelle' | 'carte' | 'evenement';
  libelleNature: string;
  libelle: string;
}

export interface BadgeContribution {
  couleur: 'vert' | 'orange' | 'rouge';
  libelle: string;
}

/**
 * Either mark is enough. A missing payment gives false.
 */
export function estCarte(cotisation?: Pick<Cotisation, 'nature' | 'mois'> | null): boolean {
  return cotisation?.nature === 'carte' || cotisation?.mois === CARTE_DE_MEMBRE;
}

/** Mois de l'exercice échus ; un mois le devient le lendemain du jour limite. */
export function moisDus(exercice: number, groupe: Reglages, date = dateJuste()): number {
  const debut = debutAnneeDe(groupe);
  const courant = exerciceCourant(date, debut);
  if (exercice !== courant) return exercice < courant ? 12 : 0;
  const echu = date.getDate() > jourLimiteDe(groupe) ? 1 : 0;
  // With a January start and limit day 5, March has rank 2: 2 months are due on the 5th, 3 on the
  // 6th.
  return rangDansExercice(date.getMonth(), debut) + echu;
}

interface Siennes {
  toutes: Cotisation[];
  /** Statut, grille et retards demandent tour à tour le même exercice : la dernière réponse suffit. */
  lecture?: { exercice: number; debut: number; illisible: number; liste: Cotisation[] };
}

/**
 * One shared empty list, frozen so that no caller can fill it for the others.
 */
const AUCUNE: Cotisations = Object.freeze([]);

const parMembre = tireDeListe<Cotisation, Map<string, Siennes>>(
  (cotisations) => {
    const index = new Map<string, Siennes>();
    // Elles arrivent rangées membre après membre : ne chercher que quand il change.
    let courant: string | undefined;
    let toutes: Cotisation[] = [];
    for (const cotisation of cotisations) {
      const id = String(cotisation.membreId);
      if (id !== courant) {
        courant = id;
        // A member met again further down gets the same array back, so 7, 8, 7 still gives one
        // group for 7. An empty array here means a new member, to be put in the index.
        toutes = index.get(id)?.toutes ?? [];
        if (!toutes.length) index.set(id, { toutes });
      }
      toutes.push(cotisation);
    }
    return index;
  },
  (index, retirees, ajoutees, cotisations) => {
    // Only members with a payment removed or added are regrouped. Their groups are refilled from
    // the whole list, which keeps its order.
    const touches = new Map<string, Cotisation[]>();
    for (const { membreId } of [...retirees, ...ajoutees]) touches.set(String(membreId), []);
    for (const c of cotisations) touches.get(String(c.membreId))?.push(c);
    for (const [id, toutes] of touches) {
      // A new object rather than a changed one: it drops the saved `lecture`, which would
      // otherwise go on serving the old payments.
      if (toutes.length) index.set(id, { toutes });
      else index.delete(id);
    }
    return true;
  },
);

function siennes(cotisations: Cotisations, membreId: string): Siennes | undefined {
  return parMembre(cotisations).get(String(membreId));
}

/**
 * Les cotisations d'un membre. La liste est rangée par membre au premier appel : elle ne doit plus
 * changer sur place ensuite.
 */
export function paiementsDuMembre(cotisations: Cotisations, membreId: string): Cotisations {
  return siennes(cotisations, membreId)?.toutes ?? AUCUNE;
}

/** Celles de l'exercice demandé ; une date illisible compte dans l'exercice `illisible`. */
export function paiementsDeLExercice(
  cotisations: Cotisations,
  membreId: string,
  exercice: number,
  debut = 0,
  illisible = exercice,
): Cotisations {
  const duMembre = siennes(cotisations, membreId);
  if (!duMembre) return AUCUNE;
  const { toutes, lecture } = duMembre;
  // All three values must match, since each can change which payments are kept. The same array is
  // returned as long as the question stays the same.
  if (lecture?.exercice === exercice && lecture.debut === debut && lecture.illisible === illisible)
    return lecture.liste;
  const liste = toutes.filter((c) => exerciceDe(c.date, illisible, debut) === exercice);
  duMembre.lecture = { exercice, debut, illisible, liste };
  return liste;
}

/** Les mois que portent ces cotisations ; une carte de membre n'en paie aucun. */
export function moisPayesPar(cotisations: Cotisations): Set<string> {
  const mois = new Set<string>();
  // Amounts are not looked at: a part payment marks its month, and two payments for one month
  // count once.
  for (const c of cotisations) if (c.mois && !estCarte(c)) mois.add(c.mois);
  return mois;
}

/** Les mois échus de l'exercice qui ne sont pas parmi ceux-là. */
export function moisImpayes(
  payes: ReadonlySet<string>,
  exercice: number,
  groupe: Reglages,
  date = dateJuste(),
): string[] {
  // Months due are the first ones of the exercise, so the count is enough to cut the list: 3 gives
  // Janvier, Février, Mars when the year starts in January.
  const dus = moisDeLExercice(debutAnneeDe(groupe)).slice(0, moisDus(exercice, groupe, date));
  return dus.filter((mois) => !payes.has(mois));
}

export function paiementCarte(
  membre: Pick<Membre, 'id'>,
  cotisations: Cotisations,
  exercice: number,
  debut = 0,
): Cotisation | undefined {
  // The requested exercise is also the fallback, so a card with an unreadable date matches
  // whichever exercise is asked for.
  return paiementsDuMembre(cotisations, membre.id).find(
    (c) => estCarte(c) && exerciceDe(c.date, exercice, debut) === exercice,
  );
}

export function statutCotisation(
  membre: Membre | null | undefined,
  cotisations: Cotisations,
  exercice: number,
  groupe: Reglages,
  date = dateJuste(),
): EtatCotisation {
  // Only an explicit `false` disables a member; a record without `actif` is treated as active.
  if (!membre || membre.supprime || membre.actif === false) return '';
  const debut = debutAnneeDe(groupe);
  const courant = exerciceCourant(date, debut);
  // Same arguments as in `grilleDesMois`, so the two can share one saved reading. Unreadable dates
  // go to the current exercise.
  const verses = paiementsDeLExercice(cotisations, membre.id, exercice, debut, courant);
  const payes = moisPayesPar(verses);
  // Tested before lateness: twelve months paid in advance give `termine` even when few are due
  // yet.
  if (MOIS.every((mois) => payes.has(mois))) return 'termine';
  // With a fixed amount, no due month may be missing. Without one, any payment of the exercise is
  // enough, a card included.
  const aJour =
    lireMontant(membre.montant) > 0
      ? !moisImpayes(payes, exercice, groupe, date).length
      : verses.length > 0;
  return aJour ? 'a-jour' : 'en-retard';
}

export function grilleDesMois(
  membre: Pick<Membre, 'id' | 'montant'>,
  cotisations: Cotisations,
  exercice: number,
  groupe: Reglages,
  date = dateJuste(),
): GrilleMois {
  const debut = debutAnneeDe(groupe);
  const exerciceActuel = exerciceCourant(date, debut);
  const echus = moisDus(exercice, groupe, date);
  const verses = paiementsDeLExercice(cotisations, membre.id, exercice, debut, exerciceActuel);
  const montant = lireMontant(membre.montant);
  // Sans montant fixe, un seul versement suffit pour n'être en retard d'aucun mois.
  const libreEtCotisant = montant <= 0 && verses.length > 0;

  const cases = moisDeLExercice(debut).map((mois, rang): CaseMois => {
    // Turns the rank in the exercise into a calendar month: with a start at 9, rank 3 gives (3 +
    // 9) % 12 = 0, January.
    const index = (rang + debut) % 12;
    const courant = exercice === exerciceActuel && index === date.getMonth();
    const court = MOIS_COURTS[index] ?? mois;
    return { index, mois, court, etat: 'futur', total: 0, courant, dates: [] };
  });
  for (const c of verses) {
    // Cards and month names that match no case are left out of the totals, though they still count
    // in `verses`.
    const sienne = estCarte(c) ? undefined : cases.find(({ mois }) => mois === c.mois);
    if (!sienne) continue;
    sienne.total += lireMontant(c.montant);
    sienne.dates.push(c.date ?? '');
  }
  // Runs once the totals are complete. Money comes first, so a month paid ahead is `paye`, not
  // `futur`. A month neither paid, due nor current keeps its starting `futur`.
  cases.forEach((c, rang) => {
    const echu = rang < echus;
    if (c.total > 0) c.etat = c.total >= montant ? 'paye' : 'partiel';
    else if (echu && !libreEtCotisant) c.etat = 'retard';
    else if (echu || c.courant) c.etat = 'a-payer';
  });

  const payes = cases.filter((c) => c.total > 0).length;
  // A `partiel` month is not late, so its missing part is not in `du`: 3000 paid out of 5000 adds
  // nothing.
  const retard = cases.filter((c) => c.etat === 'retard').length;
  // The current month counts from its first day: on 5 March this gives 3 while `echus` is still 2.
  // Past exercises give 12, future ones 0.
  const entames =
    exercice === exerciceActuel ? rangDansExercice(date.getMonth(), debut) + 1 : echus;
  return {
    cases,
    payes,
    retard,
    du: retard * montant,
    dus: Math.max(payes, entames),
    jourLimite: jourLimiteDe(groupe),
  };
}

/** Heure d'écriture d'une cotisation, en millisecondes ; 0 quand elle manque. */
export function quandEcrite(cotisation: Pick<Cotisation, 'createdAt'>): number {
  const heure: unknown = cotisation.createdAt;
  // A plain number is taken as milliseconds already; other forms go through `msHorodatage`.
  return typeof heure === 'number' ? heure : msHorodatage(heure);
}

export function historiqueMembre(
  membre: Pick<Membre, 'id'>,
  cotisations: Cotisations,
  evenements: readonly Evenement[],
  date = dateJuste(),
  debut = 0,
  personnes: readonly Membre[] = [],
): LigneHistorique[] {
  // Fields read the same way for dues and event contributions, so both kinds of line stay alike.
  const versement = (paiement: Cotisation | ContributionEvenement) => ({
    date: paiement.date ?? '',
    montant: lireMontant(paiement.montant),
    mode: paiement.type ?? '',
    versA: tresorierDuPaiement(paiement, personnes) || '—',
  });
  const courant = exerciceCourant(date, debut);
  const lignes = paiementsDuMembre(cotisations, membre.id).map((c): LigneHistorique => {
    const annee = exerciceDe(c.date, courant, debut);
    const nature = estCarte(c)
      ? ({
          nature: 'carte',
          libelleNature: 'Carte de membre',
          libelle: etiquetteExercice(annee, debut),
        } as const)
      : ({ nature: 'mensuelle', libelleNature: 'Mensuelle', libelle: c.mois ?? '' } as const);
    return { cle: c.id, annee, quand: quandEcrite(c), ...versement(c), ...nature };
  });
  for (const evenement of evenements)
    for (const { versement: c, place } of contributionsDuMembre(evenement, membre.id))
      lignes.push({
        cle: `${evenement.id}/${c.id ?? place}`,
        // L'année civile : un événement ne suit pas l'exercice des cotisations.
        annee: anneeDe(c.date, date.getFullYear()),
        quand: 0,
        ...versement(c),
        nature: 'evenement',
        libelleNature: 'Événement',
        libelle: evenement.nom ?? '',
      });
  // Latest date first, then latest write time. Event lines have 0 and were added last, so they
  // stay behind dues of the same date. The sort works on a new array and leaves the indexed
  // payments in order.
  return lignes.sort((a, b) => decroissant(a.date, b.date) || b.quand - a.quand);
}

export function badgeContribution(
  evenement: Pick<Evenement, 'date' | 'dateLimite' | 'montant'>,
  verse: number,
  date = dateJuste(),
): BadgeContribution {
  // Money paid is judged first, against the amount; the dates then only choose the wording. For
  // 1000 out of 2000 that is "À cotiser" until the event is past, then "Incomplet".
  const passe = etatEvenement(evenement, date) === 'passe';
  if (verse > 0) {
    if (verse >= lireMontant(evenement.montant)) return { couleur: 'vert', libelle: '✓ Validé' };
    return { couleur: 'orange', libelle: passe ? 'Incomplet' : 'À cotiser' };
  }
  const limite = jourLimiteEvenement(evenement);
  // Comparing the start of the day keeps the whole limit day open.
  const libelleOuvert = debutDuJour(date) > limite ? 'Limite dépassée' : 'À cotiser';
  // A past event wins over a passed deadline.
  return { couleur: 'rouge', libelle: passe ? 'Non cotisé' : libelleOuvert };
}
