// Un événement et ce que les membres y versent : saisie, chiffres, listes.
import { dateLimiteDe, erreurAnneeEvenement, evenementsAVenir } from './echeances.ts';
import { decroissant, erreurAnnee } from '../argent/ecritures.ts';
import type {
  AnnonceEvenement,
  ContributionEvenement,
  Evenement,
  Membre,
} from '../enregistrements.ts';
import {
  dateLocale,
  debutDuJour,
  etatEvenement,
  joursAvant,
  type EtatEvenement,
} from '../mois/mois.ts';
import {
  contributionsDe,
  contributionsDuMembre,
  formatNombre,
  lireMontant,
} from '../argent/montants.ts';
import { MODE_ESPECES, MODE_OM, MODE_VIREMENT, MODE_WAVE } from '../argent/moyens-paiement.ts';
import { pluriel } from '../textes/pluriel.ts';
import { dateJuste, heureJuste } from '../mois/heure-juste.ts';

/**
 * Each rule asks only for the fields it reads, so a partial object is enough to call it.
 */
type AvecDate = Pick<Evenement, 'date'>;
type AvecMontant = Pick<Evenement, 'montant'>;
type AvecVersements = Pick<Evenement, 'contributions'>;

/** Entre la création d'un événement et son annonce, le temps de se raviser. */
export const DELAI_ANNONCE_MS = 600_000;

export const MODES_VERSEMENT: readonly string[] = [MODE_ESPECES, MODE_WAVE, MODE_OM, MODE_VIREMENT];

/**
 * The Record type demands a label for each state: adding a state without its label no longer
 * compiles.
 */
export const LIBELLES_ETAT_EVENEMENT: Readonly<Record<EtatEvenement, string>> = {
  'en-cours': 'En cours',
  'a-venir': 'À venir',
  passe: 'Passé',
};

/** Ce que la personne a saisi ; un montant peut encore être un texte. */
export interface SaisieEvenement {
  nom: string;
  montant: number | string | null;
  date: string;
  dateLimite: string;
}

export interface SaisieVersement {
  membreId: string;
  montant: number | string | null;
  date: string;
  type: string;
}

/**
 * Fields that are optional on a stored contribution are compulsory here, so a new payment always
 * says who received it and how it was paid.
 */
export type VersementEvenement = Required<Omit<ContributionEvenement, 'paiementId'>>;

/**
 * Reads the leading whole number: "1500 FCFA" gives 1500, "12,5" gives 12, and null or "abc" gives
 * 0. The sign survives, so callers must deal with negative values themselves.
 */
const lireEntier = (saisie: unknown) => parseInt(String(saisie), 10) || 0;

/**
 * Returns the first problem found, or null when the input can be saved. Missing fields are tested
 * before the years, and the years before the order of the two dates.
 */
export function erreurEvenement(
  saisie: Pick<SaisieEvenement, 'nom' | 'date' | 'dateLimite'>,
): string | null {
  if (!saisie.nom.trim() || !saisie.date) return "Veuillez saisir le nom et la date de l'événement";
  if (!saisie.dateLimite) return 'Indiquez la date limite de cotisation';
  // Must stay ahead of the comparison below, which works on text: "12026-03-10" sorts before
  // "2026-03-10", so a mistyped year would be reported as a wrong limit.
  const annee = erreurAnneeEvenement(saisie.date) ?? erreurAnneeEvenement(saisie.dateLimite);
  if (annee) return annee;
  // With four-digit years, year-month-day text sorts like the dates themselves. Equal dates pass.
  if (saisie.dateLimite > saisie.date)
    return "La date limite doit précéder (ou égaler) la date de l'événement";
  return null;
}

/**
 * Cleans without refusing anything: an unreadable or negative amount becomes 0, meaning free
 * participation. Run erreurEvenement first to reject bad names and dates.
 */
export function champsEvenement(saisie: SaisieEvenement) {
  return {
    nom: saisie.nom.trim(),
    montant: Math.max(0, lireEntier(saisie.montant)),
    date: saisie.date,
    dateLimite: saisie.dateLimite,
  };
}

/** Un jour déjà passé ne s'annonce plus. */
export function nouvelEvenement(
  groupeId: string,
  saisie: SaisieEvenement,
  maintenant = heureJuste(),
): Omit<Evenement, 'id'> {
  // Strictly negative, so an event held today is still announced. An empty date does not count as
  // past.
  const passe = !!saisie.date && joursAvant(saisie, new Date(maintenant)) < 0;
  return {
    groupeId,
    ...champsEvenement(saisie),
    contributions: [],
    annonce: passe
      ? { statut: 'annulee' }
      : { statut: 'prevue', prevueMs: maintenant + DELAI_ANNONCE_MS },
  };
}

type AvecAnnonce = { annonce?: AnnonceEvenement | null };

/**
 * An event without any announcement gives false, like a cancelled one.
 */
export function annoncePrevue(evenement: AvecAnnonce): boolean {
  return evenement.annonce?.statut === 'prevue';
}

/** Temps restant avant l'annonce : « 09:05 ». */
export function decompteAnnonce(evenement: AvecAnnonce, maintenant = heureJuste()): string {
  const reste = lireMontant(evenement.annonce?.prevueMs) - maintenant;
  // Rounding up keeps 00:01 on display until the very last millisecond; once the time is past, the
  // count stays at zero.
  const secondes = Math.max(0, Math.ceil(reste / 1000));
  // Minutes are not carried into hours: 3900 seconds would read 65:00.
  return [Math.floor(secondes / 60), secondes % 60]
    .map((partie) => String(partie).padStart(2, '0'))
    .join(':');
}

/**
 * Returns the first problem, or null. The amount is judged after lireEntier, so "0,5" counts as 0
 * and is refused.
 */
export function erreurVersementEvenement(saisie: Omit<SaisieVersement, 'type'>): string | null {
  if (!saisie.membreId) return 'Choisissez un membre';
  if (lireEntier(saisie.montant) <= 0) return 'Saisissez le montant versé';
  return saisie.date ? erreurAnnee(saisie.date) : 'Saisissez la date du versement';
}

function idVersement(): string {
  // Four random bytes, each reduced to one base-36 digit (200 becomes 20, written "k"), separate
  // ids created in the same millisecond.
  const hasard = [...crypto.getRandomValues(new Uint8Array(4))];
  return `p${Date.now().toString(36)}${hasard.map((n) => (n % 36).toString(36)).join('')}`;
}

/** À garder jusqu'à ce que l'écriture réussisse : le même id n'est jamais compté deux fois. */
export function nouveauVersementEvenement(
  saisie: SaisieVersement,
  tresorier: string,
  tresorierId: string,
  id = idVersement(),
): VersementEvenement {
  const { membreId, date, type } = saisie;
  // The amount becomes a number here. Unreadable text would be stored as 0, so
  // erreurVersementEvenement has to pass beforehand.
  return { id, membreId, montant: lireEntier(saisie.montant), date, type, tresorier, tresorierId };
}

/** Pourquoi un événement ne se supprime pas : il a reçu de l'argent. Vide quand rien ne l'empêche. */
export function refusSuppression(nom: string, nbVersements: number, nbDons: number): string {
  // Contributions take precedence: with two contributions and one gift, only the contributions are
  // mentioned.
  const raison = nbVersements
    ? `contient ${pluriel(nbVersements, 'cotisation')}`
    : nbDons
      ? `a reçu ${pluriel(nbDons, 'don')}`
      : '';
  // An empty reason is returned as it is, so callers can test the result directly.
  return raison && `« ${nom} » ${raison} : il ne peut pas être supprimé`;
}

export function texteMontantDemande(evenement: AvecMontant): string {
  const montant = lireMontant(evenement.montant);
  return montant > 0 ? `${formatNombre(montant)} FCFA demandés` : 'participation libre';
}

// Les chiffres d'un événement

function dernierDabord(versements: readonly ContributionEvenement[]): ContributionEvenement[] {
  // Sorts a copy, because sort works in place and would reorder the event's own contributions.
  return [...versements].sort((a, b) => decroissant(a.date, b.date));
}

/**
 * The payments run from latest to earliest, so "dernier" is also the first of "versements".
 */
export interface VersementsMembre {
  membreId: string;
  versements: ContributionEvenement[];
  dernier: ContributionEvenement;
  total: number;
}

/** Un groupe par membre, celui qui a versé en dernier d'abord. */
export function versementsParMembre(evenement: AvecVersements): VersementsMembre[] {
  // A Map keeps insertion order. As payments arrive latest first, the first one met for a member
  // fixes both "dernier" and the rank of the group.
  const parMembre = new Map<string, VersementsMembre>();
  for (const versement of dernierDabord(contributionsDe(evenement))) {
    // Converted to text so that an id stored as a number and the same id stored as text share one
    // group.
    const membreId = String(versement.membreId);
    let groupe = parMembre.get(membreId);
    if (!groupe) {
      groupe = { membreId, versements: [], dernier: versement, total: 0 };
      parMembre.set(membreId, groupe);
    }
    groupe.versements.push(versement);
    groupe.total += lireMontant(versement.montant);
  }
  return [...parMembre.values()];
}

/**
 * One id per payment, repeats included; the two counts below remove them with a Set.
 */
const payeurs = (evenement: AvecVersements) =>
  contributionsDe(evenement).map((versement) => String(versement.membreId));

export function nbParticipants(evenement: AvecVersements): number {
  return new Set(payeurs(evenement)).size;
}

/** Qui a versé compte encore après son départ du groupe. */
export function effectifEvenement(
  evenement: AvecVersements,
  membres: readonly Pick<Membre, 'id'>[],
): number {
  // Union of current members and payers. The headcount is therefore never below nbParticipants,
  // which keeps a participation rate within 100%.
  return new Set([...membres.map((membre) => String(membre.id)), ...payeurs(evenement)]).size;
}

export function versementsDuMembre(
  evenement: AvecVersements,
  membreId: string,
): ContributionEvenement[] {
  return dernierDabord(contributionsDuMembre(evenement, membreId).map((v) => v.versement));
}

export function resteAVerser(evenement: AvecMontant, verse: number): number {
  // Never negative: 1500 paid on 1000 leaves 0.
  return Math.max(0, Math.round(lireMontant(evenement.montant) - verse));
}

export function pourcentageVerse(evenement: AvecMontant, verse: number): number {
  const demande = lireMontant(evenement.montant);
  // Settles the case of no requested amount before the division, which would otherwise be by zero.
  if (!demande) return verse ? 100 : 0;
  return Math.min(100, Math.round((verse * 100) / demande));
}

export function couleurBarre(
  evenement: AvecMontant,
  verse: number,
): 'rouge' | 'orange' | 'jaune' | 'vert' {
  const demande = lireMontant(evenement.montant);
  // Tested before the amount, otherwise a free event nobody has paid for would show green.
  if (verse <= 0) return 'rouge';
  if (!demande || verse >= demande) return 'vert';
  // Doubling avoids a division. With 1000 requested, 400 gives 800 and stays orange; 500 gives
  // 1000, not less, and turns yellow.
  return 2 * verse < demande ? 'orange' : 'jaune';
}

export function badgeCourtEvenement(
  evenement: AvecDate & AvecMontant,
  verse: number,
  date = dateJuste(),
): { couleur: 'vert' | 'orange' | 'rouge'; libelle: string } {
  // Being past changes only the wording, never the colour.
  const passe = etatEvenement(evenement, date) === 'passe';
  if (verse <= 0) return { couleur: 'rouge', libelle: passe ? 'Non cotisé' : 'Rien versé' };
  // With an amount of 0, any payment that got past the previous line validates.
  if (verse >= lireMontant(evenement.montant)) return { couleur: 'vert', libelle: '✓ Validé' };
  return { couleur: 'orange', libelle: passe ? 'Incomplet' : 'À cotiser' };
}

// Les listes d'événements

type Evenements<E> = readonly E[] | null | undefined;

const jourDe = (evenement: AvecDate) => dateLocale(evenement.date).getTime();

export function aDateValide(evenement: AvecDate): boolean {
  return !Number.isNaN(jourDe(evenement));
}

export { evenementsAVenir as prochainsEvenements };

/** Ceux qui viennent, le plus proche d'abord, puis les passés, le plus récent d'abord. */
export function trierEvenements<E extends AvecDate>(
  evenements: readonly E[],
  date = dateJuste(),
): E[] {
  // Measured from the start of the day, so an event held today still ranks among the coming ones.
  const aujourdhui = debutDuJour(date).getTime();
  return (
    evenements
      // Une date illisible se range après tous les événements passés.
      .map((evenement) => ({ evenement, jour: jourDe(evenement) || -Infinity }))
      .sort((a, b) => {
        const aVient = a.jour >= aujourdhui;
        // The comparison binds tighter than !==, so this asks whether the two events fall on
        // different sides of today; the coming one goes first.
        if (aVient !== b.jour >= aujourdhui) return aVient ? -1 : 1;
        if (a.jour === b.jour) return 0;
        // Both are on the same side here. Coming events rise (10 March before 1 April) and past
        // ones fall (9 March before 31 December), so one test serves both by comparing with
        // aVient.
        return a.jour < b.jour === aVient ? -1 : 1;
      })
      .map(({ evenement }) => evenement)
  );
}

export function evenementsOrdonnes<E extends AvecDate>(
  evenements: Evenements<E>,
  date = dateJuste(),
): E[] {
  // A missing list gives an empty one, and unreadable dates are dropped before sorting.
  return trierEvenements((evenements ?? []).filter(aDateValide), date);
}

export function evenementsSelonPeriode<E extends AvecDate>(
  evenements: readonly E[],
  periode: string,
  date = dateJuste(),
): E[] {
  // Any value other than "avenir" selects the past events.
  if (periode === 'avenir') return evenementsAVenir(evenements, date);
  return evenementsOrdonnes(evenements, date).filter((e) => joursAvant(e, date) < 0);
}

/** Toutes les années quand `annee` est absente, tous les états quand `etat` est vide. */
export function evenementsFiltres<E extends AvecDate>(
  evenements: readonly E[],
  annee: number | null | undefined,
  etat: EtatEvenement | '' | null | undefined,
  date = dateJuste(),
): E[] {
  // Keeps the order received. The date is validated first, so year and state are only read from a
  // usable one.
  return evenements.filter(
    (evenement) =>
      aDateValide(evenement) &&
      (annee == null || dateLocale(evenement.date).getFullYear() === annee) &&
      (!etat || etatEvenement(evenement, date) === etat),
  );
}

export function anneesEvenements(evenements: readonly AvecDate[], date = dateJuste()): number[] {
  const annees = evenements.filter(aDateValide).map((e) => dateLocale(e.date).getFullYear());
  // The current year is always offered, even without events. In 2026, two events from 2025 give
  // 2026, then 2025.
  return [...new Set([date.getFullYear(), ...annees])].sort((a, b) => b - a);
}

/** Le temps de cotiser est passé, l'événement pas encore. */
export function limiteDepassee(
  evenement: Pick<Evenement, 'date' | 'dateLimite'>,
  date = dateJuste(),
): boolean {
  // Wrapped in an object because joursAvant reads a "date" field.
  const limite = { date: dateLimiteDe(evenement) };
  // On the limit day itself the difference is 0, so paying is still on time; it is late from the
  // next day until the event day included.
  return joursAvant(limite, date) < 0 && joursAvant(evenement, date) >= 0;
}
