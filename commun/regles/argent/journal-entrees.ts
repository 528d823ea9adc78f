// Le journal des entrées : tout l'argent reçu par le groupe, une ligne par versement, le dernier d'abord.
import type { NomIcone } from '../application/noms-icones.ts';
import type { Cotisation, Entree, Evenement, Membre, NatureEntree } from '../enregistrements.ts';
import { grouperPar } from '../grouper.ts';
import { jourEnToutesLettres } from '../mois/dates-fr.ts';
import {
  anneeDe,
  dateLocale,
  etiquetteExercice,
  exerciceDe,
  joursAvant,
  MOIS,
  MOIS_ABREGES,
  numeroMoisDe,
  rangDansExercice,
} from '../mois/mois.ts';
import { badgeStatutMembre } from '../personnes/membres.ts';
import { nomComplet } from '../personnes/noms.ts';
import { estCarte } from '../personnes/statuts.ts';
import { normaliserRecherche } from '../textes/recherche.ts';
import { decroissant, sommeMontants } from './ecritures.ts';
import { contributionsDe, lireMontant } from './montants.ts';
import { natureDeLEntree } from './natures.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/**
 * The genre also decides whether rows may be joined: dues and event gifts can be, cards and cash
 * entries cannot.
 */
export type GenreEntree = 'cotisation' | 'carte' | 'evenement' | 'entree';

export interface LigneJournalEntrees {
  /**
   * Its prefix tells the source: c- for dues and cards, e- for gifts, n- for cash entries, gc- and
   * ge- for joined rows. Equal ids from two lists therefore do not clash. It also orders rows with
   * the same date.
   */
  cle: string;
  genre: GenreEntree;
  /** Telle que la fiche la garde ; vide sans date. */
  date: string;
  montant: number;
  titre: string;
  detail: string;
  /** Le poste du relevé où la ligne compte. */
  poste: string;
  mode: string;
  icone: NomIcone;
  /** Ce que la recherche lit. */
  texte: string;
  /**
   * Cash entries have none, which is one reason they are never joined.
   */
  membreId?: string;
  /**
   * Left undefined for a card and for a joined row, whose months are told in the detail.
   */
  mois?: string;
  /** « supprimé » : la personne n'est plus du groupe. */
  mention?: string;
  evenementId?: string;
  /** L'entrée de caisse : la seule ligne qui se supprime d'ici. */
  entreeId?: string;
  /** Combien de versements la ligne réunit. */
  nb?: number;
}

export interface SourcesJournal {
  cotisations: readonly Cotisation[];
  evenements: readonly Evenement[];
  entrees: readonly Entree[];
  membres: readonly Membre[];
  natures: readonly NatureEntree[];
  /** Premier mois de l'exercice. */
  debut: number;
}

type Lignes = readonly LigneJournalEntrees[];

/** Combien de lignes la liste montre d'abord, puis ajoute. */
export const PAS_JOURNAL = 60;

/**
 * The order here is the order on screen, since pastillesGenres filters this list without sorting
 * it. The empty key means no filter.
 */
export const GENRES_JOURNAL: readonly { cle: GenreEntree | ''; lib: string }[] = [
  { cle: '', lib: 'Tout' },
  { cle: 'cotisation', lib: 'Cotisations' },
  { cle: 'carte', lib: 'Cartes' },
  { cle: 'evenement', lib: 'Événements' },
  { cle: 'entree', lib: 'Entrées' },
];

/**
 * Row texts and queries both go through here, so they are compared in the same form. Runs of
 * spaces become one, which lets the query be cut into words.
 */
export function texteRecherche(texte?: string | null): string {
  return normaliserRecherche(texte).replace(/\s+/g, ' ');
}

const aChercher = (...textes: (string | number | null | undefined)[]) =>
  texteRecherche(textes.filter(Boolean).join(' '));

// ——— Les lignes

export function journalEntrees(
  { cotisations, evenements, entrees, membres, natures, debut }: SourcesJournal,
  maintenant = dateJuste(),
): LigneJournalEntrees[] {
  // Created once per call, so a payer's name and search text are worked out a single time and a
  // changed member is read afresh in the next journal.
  const payeur = lecteurDePayeurs(membres);
  // Ids are turned into text here and again at the lookup, so 12 and '12' find the same event.
  const parId = new Map(evenements.map((evenement) => [String(evenement.id), evenement]));
  const lignes = [
    ...cotisations.map((c) => ligneCotisation(c, payeur(c.membreId), debut, maintenant)),
    ...evenements.flatMap((evenement) =>
      contributionsDe(evenement).map((c, place): LigneJournalEntrees => {
        const { nom, texte, membreId, mention } = payeur(c.membreId);
        // A gift without an id is keyed by its place in the event, so the first one of event m
        // gets e-m-0. Inserting another gift before it would change that key.
        return {
          cle: `e-${evenement.id}-${c.id ?? place}`,
          genre: 'evenement',
          date: c.date ?? '',
          montant: lireMontant(c.montant),
          titre: nom,
          detail: `Événement · ${evenement.nom ?? ''}`,
          poste: 'Événements',
          mode: c.type ?? '',
          icone: 'calendar',
          texte: aChercher(texte, evenement.nom),
          membreId,
          mention,
          evenementId: evenement.id,
        };
      }),
    ),
    ...entrees.map((entree) => ligneEntree(entree, natures, parId)),
  ];
  // Grouping has to come before sorting: a joined row takes the latest date of its payments, and
  // regrouperVersements returns its rows out of date order.
  return parDate(regrouperVersements(lignes, debut));
}

/** Les jours d'abord : cinq ans d'un grand groupe font cent mille lignes. */
function parDate(lignes: Lignes): LigneJournalEntrees[] {
  // One collator is reused for all comparisons instead of being set up again for each pair.
  const { compare } = new Intl.Collator();
  // Sorting the distinct dates and then each small group costs less than sorting every row. A date
  // with a time is a group of its own but stays next to its day, because '2026-03-11T08:00'
  // compares as greater than '2026-03-11'. Rows without a date end the list.
  return [...grouperPar(lignes, ({ date }) => date)]
    .sort(([a], [b]) => decroissant(a, b))
    .flatMap(([, siennes]) => siennes.sort((a, b) => compare(a.cle, b.cle)));
}

interface Payeur {
  nom: string;
  texte: string;
  membreId: string;
  mention?: string;
}

/** Chaque personne se lit une fois, même avec cinq ans de versements. */
function lecteurDePayeurs(membres: readonly Membre[]): (id: string | undefined) => Payeur {
  const parId = new Map(membres.map((membre) => [String(membre.id), membre]));
  const lus = new Map<string, Payeur>();
  return (brut) => {
    // A missing id becomes empty text, which cleDeGroupe later refuses to join. An unknown id is
    // kept as it is, so payments from two departed members do not merge although both show the
    // same title.
    const membreId = String(brut ?? '');
    let payeur = lus.get(membreId);
    if (!payeur) {
      const membre = parId.get(membreId);
      const nom = membre ? nomComplet(membre) : 'Ancien membre';
      const badge = badgeStatutMembre(membre);
      // The mention is added only for a red badge; other badges leave the field out.
      payeur = {
        nom,
        texte: aChercher(nom, membre?.matricule),
        membreId,
        ...(badge?.rouge && { mention: badge.lib }),
      };
      // Payers who were not found are stored too, so a long list of their payments does not repeat
      // the work.
      lus.set(membreId, payeur);
    }
    return payeur;
  };
}

// Un seul objet par ligne, toujours de même forme : c'est ici que passent les grandes listes.
function ligneCotisation(
  cotisation: Cotisation,
  { nom, texte, membreId, mention }: Payeur,
  debut: number,
  maintenant: Date,
): LigneJournalEntrees {
  // This one test sets the genre, title detail, heading, icon and month, so they cannot disagree.
  // A card is labelled with the financial year of its payment date, counted from `debut`, which
  // may differ from the calendar year.
  const carte = estCarte(cotisation);
  return {
    cle: `c-${cotisation.id}`,
    genre: carte ? 'carte' : 'cotisation',
    date: cotisation.date ?? '',
    montant: lireMontant(cotisation.montant),
    titre: nom,
    detail: carte
      ? `Carte de membre ${etiquetteExercice(exerciceDe(cotisation.date, maintenant.getFullYear(), debut), debut)}`
      : `Cotisation · ${cotisation.mois || '—'}`,
    poste: carte ? 'Cartes de membre' : 'Cotisations',
    mode: cotisation.type ?? '',
    icone: carte ? 'card' : 'piece-m',
    texte,
    membreId,
    mention,
    mois: carte ? undefined : cotisation.mois,
  };
}

function ligneEntree(
  entree: Entree,
  natures: readonly NatureEntree[],
  evenements: ReadonlyMap<string, Evenement>,
): LigneJournalEntrees {
  const nature = natureDeLEntree(entree, natures);
  // Stays undefined when the event is not in the list. The row then shows its nature and carries
  // no evenementId, so it never points to an absent event.
  const evenement = entree.evenementId ? evenements.get(String(entree.evenementId)) : undefined;
  // A reason made only of spaces is trimmed to nothing and gives way to the name of the nature.
  const titre = entree.motif?.trim() || nature.nom;
  const detail = evenement ? `Don · ${evenement.nom ?? ''}` : nature.nom;
  return {
    cle: `n-${entree.id}`,
    genre: 'entree',
    date: entree.date ?? '',
    montant: lireMontant(entree.montant),
    titre,
    detail,
    poste: nature.releve,
    mode: '',
    icone: nature.icone,
    texte: aChercher(titre, detail),
    ...(evenement && { evenementId: evenement.id }),
    entreeId: entree.id,
  };
}

// ——— Une ligne par personne et par jour

const jourDe = ({ date }: LigneJournalEntrees) => date.slice(0, 10);

/**
 * Gives the key under which rows are joined, or an empty text for a row that stays alone. Dues
 * need the same person and day, such as gc-a-2026-03-11; gifts need the same event as well, so two
 * events on one day keep two rows.
 */
function cleDeGroupe(ligne: LigneJournalEntrees): string {
  const { genre, membreId, evenementId } = ligne;
  const jour = jourDe(ligne);
  // Without a payer or a date nothing shows that two payments belong together, so they are kept
  // apart.
  if (!membreId || !jour) return '';
  if (genre === 'cotisation') return `gc-${membreId}-${jour}`;
  return genre === 'evenement' && evenementId ? `ge-${evenementId}-${membreId}-${jour}` : '';
}

/** Trois mois payés le même jour font une ligne ; une carte ou une entrée de caisse reste seule. */
export function regrouperVersements(lignes: Lignes, debut: number): LigneJournalEntrees[] {
  const groupes = grouperPar(lignes, cleDeGroupe);
  // The empty key gathers unrelated rows. They are taken out before the rest is joined, otherwise
  // reunir would turn them all into a single payment.
  const seules = groupes.get('') ?? [];
  groupes.delete('');
  return [...seules, ...[...groupes].map(([cle, groupe]) => reunir(cle, groupe, debut))];
}

function reunir(cle: string, lignes: LigneJournalEntrees[], debut: number): LigneJournalEntrees {
  const premiere = lignes[0]!;
  // A row alone in its group keeps its own key, month and detail; only real groups get the gc- or
  // ge- key.
  if (lignes.length === 1) return premiere;
  // Repeated months count once. Two payments for the same month leave a single name, and the
  // detail then gives the number of payments.
  const mois = [...new Set(lignes.map((ligne) => ligne.mois).filter((nom) => !!nom))] as string[];
  // Empty modes are ignored and repeats removed: two different ones are joined by a plus sign,
  // three become '3 modes'.
  const modes = [...new Set(lignes.map(({ mode }) => mode).filter(Boolean))];
  // The first row supplies the name, genre, icon and search text, which the group shares, and the
  // fields after the spread replace what differs. The date is the greatest text, so a payment with
  // a time wins over the bare day. Spreading last would bring back the first row's amount and key.
  return {
    ...premiere,
    mois: undefined,
    cle,
    nb: lignes.length,
    montant: sommeMontants(lignes),
    date: lignes.reduce((date, ligne) => (ligne.date > date ? ligne.date : date), premiere.date),
    mode: modes.length > 2 ? `${modes.length} modes` : modes.join(' + '),
    detail:
      premiere.genre === 'cotisation' && mois.length > 1
        ? `Cotisation · ${mois.length} mois · ${plageDeMois(mois, debut)}`
        : `${premiere.detail} · ${lignes.length} versements`,
  };
}

const enTete = (texte: string) => texte.charAt(0).toUpperCase() + texte.slice(1);
const abrege = (mois: number) => enTete(MOIS_ABREGES[mois] ?? '');

/** « Janv. → Mars », « Janv., Févr., Avr. » : les mois qui se suivent dans l'exercice se lient. */
export function plageDeMois(noms: readonly string[], debut = 0): string {
  // Names not found in MOIS give -1 and are dropped, so a list of unknown names returns an empty
  // text. Sorting by rank in the financial year, not by calendar number, puts January after
  // December when the year starts in autumn.
  const mois = [...new Set(noms.map((nom) => MOIS.indexOf(nom)))]
    .filter((numero) => numero >= 0)
    .sort((a, b) => rangDansExercice(a, debut) - rangDansExercice(b, debut));
  // A single month is written in full; beyond this point every name is shortened.
  if (mois.length === 1) return MOIS[mois[0]!]!;
  const suites: number[][] = [];
  for (const numero of mois) {
    const suite = suites.at(-1);
    // There is no run yet on the first pass, so this is undefined, equals no rank and opens the
    // first run. After that, a month joins the current run only when its rank is exactly one more
    // than the last.
    const suivant = suite && rangDansExercice(suite.at(-1)!, debut) + 1;
    if (suivant === rangDansExercice(numero, debut)) suite!.push(numero);
    else suites.push([numero]);
  }
  // An arrow is used from three months on, since it stands for those in between. Two neighbours
  // are written one after the other: ranks 0, 1 and 3 give 'Janv., Févr., Avr.'.
  return suites
    .map((suite) =>
      suite.length > 2
        ? `${abrege(suite[0]!)} → ${abrege(suite.at(-1)!)}`
        : suite.map(abrege).join(', '),
    )
    .join(', ');
}

// ——— Choisir

export interface FiltreEntrees {
  /** Année civile ; rien : toutes. */
  an?: number | null;
  /** De 0 à 11 ; rien : tous. */
  mois?: number | null;
  q?: string;
}

/**
 * Year, month and words must all match, and a filter left out lets everything through. The tests
 * use == null because month 0 is January and must not be taken for no choice.
 */
export function filtrerPeriode(
  lignes: Lignes,
  { an, mois, q }: FiltreEntrees,
  maintenant = dateJuste(),
): LigneJournalEntrees[] {
  const courante = maintenant.getFullYear();
  // An empty query, or one made of spaces, leaves no word, and every() is true on an empty list,
  // so nothing is filtered out.
  const mots = texteRecherche(q).split(' ').filter(Boolean);
  return lignes.filter(
    ({ date, texte }) =>
      (an == null || anneeDe(date, courante) === an) &&
      (mois == null || numeroMoisDe(date) === mois) &&
      mots.every((mot) => texte.includes(mot)),
  );
}

export function filtrerGenre(lignes: Lignes, genre: GenreEntree | ''): LigneJournalEntrees[] {
  return lignes.filter((ligne) => !genre || ligne.genre === genre);
}

export function totalLignes(lignes: Lignes): number {
  return sommeMontants(lignes);
}

export interface PastilleGenre {
  cle: GenreEntree | '';
  lib: string;
  nb: number;
}

/** Les genres à proposer : ceux que le groupe a déjà reçus, et les `forces`. */
export function pastillesGenres(
  periode: Lignes,
  toutes: Lignes,
  forces: readonly GenreEntree[] = [],
): PastilleGenre[] {
  // Which genres appear depends on all rows, while their counts come from the period alone. A
  // genre received last year therefore stays on offer this month with a count of 0. The empty key
  // is always added, so the choice of everything remains even in an empty journal.
  const connus = new Set<GenreEntree | ''>(['', ...forces, ...toutes.map(({ genre }) => genre)]);
  return GENRES_JOURNAL.filter(({ cle }) => connus.has(cle)).map(({ cle, lib }) => ({
    cle,
    lib,
    nb: filtrerGenre(periode, cle).length,
  }));
}

export function anneesDuJournal(
  lignes: Lignes,
  choisie?: number | null,
  maintenant = dateJuste(),
): number[] {
  const courante = maintenant.getFullYear();
  // The chosen year is added even if it has no row, so a selector built from this list can still
  // show its current value.
  const annees = new Set([courante, choisie ?? courante]);
  for (const { date } of lignes) annees.add(anneeDe(date, courante));
  return [...annees].sort((a, b) => b - a);
}

// ——— Les jours

export interface JourJournalEntrees {
  /** AAAA-MM-JJ, ou vide. */
  jour: string;
  libelle: string;
  /** De toute la journée, même coupée par la pagination. */
  total: number;
  nb: number;
  lignes: LigneJournalEntrees[];
}

export function libelleJour(jour: string, maintenant = dateJuste()): string {
  // Only the start is checked, so a date followed by a time passes. Empty text and other forms
  // stop here, before any date is computed from them.
  if (!/^\d{4}-\d{2}-\d{2}/.test(jour)) return 'Sans date';
  // The gap is negative in the past: −1 is yesterday. A future day matches neither shortcut and
  // gets its full name, followed by its year when that is not the current one.
  const ecart = joursAvant({ date: jour }, maintenant);
  if (ecart === 0) return 'Aujourd’hui';
  if (ecart === -1) return 'Hier';
  const date = dateLocale(jour);
  const annee = date.getFullYear();
  const nom = enTete(jourEnToutesLettres(date));
  return annee === maintenant.getFullYear() ? nom : `${nom} ${annee}`;
}

/**
 * Needs rows already sorted by date, as journalEntrees returns them: each row is compared only
 * with the last day opened. In an unsorted list the same day would appear several times, each with
 * part of its total.
 */
export function joursDuJournal(lignes: Lignes, maintenant = dateJuste()): JourJournalEntrees[] {
  const jours: JourJournalEntrees[] = [];
  for (const ligne of lignes) {
    const jour = jourDe(ligne);
    let dernier = jours.at(-1);
    // With no day open yet the left side is undefined, which differs even from the empty day, so
    // undated rows also get their own block.
    if (dernier?.jour !== jour) {
      dernier = { jour, libelle: libelleJour(jour, maintenant), total: 0, nb: 0, lignes: [] };
      jours.push(dernier);
    }
    dernier.total += ligne.montant;
    dernier.nb++;
    dernier.lignes.push(ligne);
  }
  return jours;
}

/** Les `nombre` premières lignes ; un jour coupé garde le compte et le total de sa journée. */
export function premieresLignes(
  jours: readonly JourJournalEntrees[],
  nombre: number,
): JourJournalEntrees[] {
  const montres: JourJournalEntrees[] = [];
  for (const jour of jours) {
    if (nombre <= 0) break;
    // A day that fits is passed on as it is. A cut day is a copy with fewer rows, so the full day
    // keeps its list for the next, longer page.
    montres.push(jour.nb <= nombre ? jour : { ...jour, lignes: jour.lignes.slice(0, nombre) });
    // Takes away the whole day, shown or not. With 60 rows allowed and days of 50 and 30, the
    // second shows 10 and the count falls to −20, which ends the loop.
    nombre -= jour.nb;
  }
  return montres;
}

// ——— Les chiffres du haut

export interface ChiffresTuiles {
  /** Le mois compté, suivi de l'année quand aucune n'est choisie. */
  periode: string;
  totalMois: number;
  nbMois: number;
  totalAn: number;
  nbAn: number;
  /** Le poste qui a le plus rapporté, son total et sa part de l'année en pour cent. */
  poste: string;
  mtPoste: number;
  partPoste: number;
}

/**
 * Computes the month's and the year's totals and the best heading from the same rows. They must
 * come latest first, because a tie between headings goes to the one met first.
 */
export function chiffresTuiles(
  lignes: Lignes,
  an?: number | null,
  mois?: number | null,
  maintenant = dateJuste(),
): ChiffresTuiles {
  const courante = maintenant.getFullYear();
  // ?? keeps a chosen month of 0, which is January; || would replace it with the current month.
  const numero = mois ?? maintenant.getMonth();
  const deLAnnee = filtrerPeriode(lignes, { an }, maintenant);
  // Without a chosen year the month is taken from the current year alone, whereas deLAnnee then
  // covers all years. The two totals answer different questions and need not share a period.
  const duMois = filtrerPeriode(lignes, { an: an ?? courante, mois: numero }, maintenant);
  const totalAn = totalLignes(deLAnnee);
  // Le tri est stable : à égalité, le poste de la ligne la plus récente.
  const [poste, mtPoste] = [...grouperPar(deLAnnee, (ligne) => ligne.poste)]
    .map(([nom, siennes]): [string, number] => [nom, totalLignes(siennes)])
    .sort((a, b) => b[1] - a[1])[0] ?? ['—', 0];
  // A total of 0 gives a share of 0 instead of a division by zero. Otherwise the share is rounded
  // to a whole number: 5000 out of 15,000 gives 33.
  return {
    periode: an == null ? `${MOIS[numero]} ${courante}` : MOIS[numero]!,
    totalMois: totalLignes(duMois),
    nbMois: duMois.length,
    totalAn,
    nbAn: deLAnnee.length,
    poste,
    mtPoste,
    partPoste: totalAn ? Math.round((mtPoste / totalAn) * 100) : 0,
  };
}
