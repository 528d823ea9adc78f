// Ce qu'une tontine accepte : ses modes, ses bornes, sa durée, et la phrase de chaque refus.
import { MODE_ESPECES, MODE_OM, MODE_WAVE } from '../argent/moyens-paiement.ts';
import { estMoisTontine } from './mois-tontine.ts';
import type { DureeTontine, ModeTontine, Tontine, UniteDuree } from './enregistrements.ts';

/**
 * The ids listed here are the only modes erreurCycle accepts.
 */
export const MODES_TONTINE: readonly { id: ModeTontine; nom: string; aide: string }[] = [
  {
    id: 'tirage',
    nom: 'Tirage au sort',
    aide: "Le serveur tire le bénéficiaire au hasard parmi ceux qui n'ont pas encore reçu.",
  },
  {
    id: 'affectation',
    nom: 'Affectation',
    aide: 'Vous choisissez le bénéficiaire de chaque mois.',
  },
];

export const MODES_VERSEMENT_TONTINE: readonly string[] = [
  MODE_ESPECES,
  MODE_WAVE,
  MODE_OM,
  'Virement',
];

/**
 * These bounds, and the participant limit below, are also written out in the refusal messages, so
 * both must change together.
 */
export const MONTANT_MIN_TONTINE = 100;
export const MONTANT_MAX_TONTINE = 10_000_000;
export const MAX_PARTICIPANTS_TONTINE = 60;

export interface UniteDeDuree {
  id: UniteDuree;
  nom: string;
  un: string;
  plusieurs: string;
  max: number;
}

/**
 * Each max stands for roughly ten years in its own unit, and erreurDuree quotes it in its message.
 */
export const UNITES_DUREE: readonly UniteDeDuree[] = [
  { id: 'jours', nom: 'Jours', un: 'jour', plusieurs: 'jours', max: 3650 },
  { id: 'semaines', nom: 'Semaines', un: 'semaine', plusieurs: 'semaines', max: 520 },
  { id: 'mois', nom: 'Mois', un: 'mois', plusieurs: 'mois', max: 120 },
  { id: 'annees', nom: 'Années', un: 'an', plusieurs: 'ans', max: 10 },
];

/** Un cycle tel qu'un formulaire ou une requête le donne. */
export interface SaisieCycle {
  mode?: string;
  debut?: string;
  participants?: readonly string[];
}

export interface SaisieTontine extends SaisieCycle {
  nom?: string;
  montant?: number;
}

/** Premier défaut de la saisie ; texte vide quand elle convient. */
export function erreurTontine(saisie: SaisieTontine): string {
  // Length is measured after trimming, so spaces alone cannot make up a name.
  const nom = (saisie.nom ?? '').trim();
  if (nom.length < 2) return 'Donnez un nom à la tontine (2 caractères au moins).';
  if (nom.length > 60 || /[<>"`]/.test(nom))
    return 'Nom trop long ou caractère interdit (< > " `).';
  const montant = saisie.montant ?? 0;
  // Number.isInteger turns away 1500.5 and NaN; a missing amount was read as 0 and falls under the
  // minimum.
  if (!Number.isInteger(montant) || montant < MONTANT_MIN_TONTINE || montant > MONTANT_MAX_TONTINE)
    return 'Versement par tour : de 100 à 10 000 000 FCFA.';
  // The cycle is checked last, so its faults show only once name and amount are right.
  return erreurCycle(saisie);
}

/**
 * Also usable alone for a cycle without name or amount. Missing participants count as an empty
 * list and get the 'au moins 2' refusal.
 */
export function erreurCycle({ mode, debut, participants = [] }: SaisieCycle): string {
  if (!MODES_TONTINE.some((m) => m.id === mode))
    return 'Choisissez le mode : tirage au sort ou affectation.';
  if (!estMoisTontine(debut)) return 'Choisissez le mois du premier tour.';
  if (participants.length < 2) return 'Une tontine compte au moins 2 participants.';
  if (participants.length > MAX_PARTICIPANTS_TONTINE) return '60 participants au plus.';
  // A Set keeps one copy of each id: a, b, a leaves 2 for 3 entries.
  if (new Set(participants).size < participants.length) return 'Un participant est en double.';
  return '';
}

export function erreurDuree(duree: { n: number; unite: string }): string {
  const unite = uniteDe(duree.unite);
  if (!unite) return "Choisissez l'unité de la durée.";
  // The unit must be known first, since it sets the limit: 11 'annees' answers 'Durée : de 1 à 10
  // ans.'
  return dureeValide(duree.n, unite) ? '' : `Durée : de 1 à ${unite.max} ${unite.plusieurs}.`;
}

/** Durée prévue ; à défaut, un mois par tour, ou par participant. */
export function dureeDe(tontine: Pick<Tontine, 'duree' | 'tours' | 'participants'>): DureeTontine {
  const { duree, tours, participants } = tontine;
  const unite = uniteDe(duree?.unite);
  // Length and unit are kept together or dropped together; an invalid length never survives with
  // its unit.
  if (duree && unite && dureeValide(duree.n, unite)) return { n: duree.n, unite: unite.id };
  // Zero is falsy, so no tours moves on to the participants, and none of those to 1: the result is
  // at least one month.
  return { n: tours.length || participants.length || 1, unite: 'mois' };
}

/** « 3 mois », « 1 an » */
export function texteDureeTontine({ n, unite }: { n: number; unite: string }): string {
  // An unknown unit is worded in months.
  const mots = uniteDe(unite) ?? { un: 'mois', plusieurs: 'mois' };
  return `${n} ${n > 1 ? mots.plusieurs : mots.un}`;
}

function uniteDe(unite: unknown): UniteDeDuree | undefined {
  return UNITES_DUREE.find((u) => u.id === unite);
}

function dureeValide(n: unknown, unite: UniteDeDuree): boolean {
  // Number.isInteger does not convert, so the text '3' is refused; the Number calls after it only
  // ever see a real integer.
  return Number.isInteger(n) && Number(n) >= 1 && Number(n) <= unite.max;
}
