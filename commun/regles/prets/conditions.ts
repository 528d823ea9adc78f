// Les conditions du groupe, et ce qu'un prêt coûte sous ces conditions.
import { estCleMois } from '../mois/cles-mois.ts';
import type { Groupe } from '../enregistrements.ts';
import { formatNombre, lireMontant } from '../argent/montants.ts';
import { MODE_ESPECES, MODE_OM, MODE_VIREMENT, MODE_WAVE } from '../argent/moyens-paiement.ts';
import type {
  ConditionsPrets,
  EcheancePret,
  Pret,
  ConditionsLues,
  SimulationPret,
} from './enregistrements.ts';
import { debutParDefaut, moisDe, moisPlus } from './mois-prets.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/**
 * Applies when the group's `dureeMax` is missing or reads as 0.
 */
export const DUREE_MAX_DEFAUT = 12;
export const DUREE_MAX_ABSOLUE = 36;
export const MONTANT_MIN = 500;
export const MONTANT_PLAFOND = 100_000_000;
export const MOTIF_MIN = 3;
export const MOTIF_MAX = 140;

const DUREES_PRET = [1, 2, 3, 4, 6, 9, 12, 18, 24, 36];

/** Les durées à choisir, en mois, jusqu'à `max` compris ; celle en vigueur y est toujours. */
export function dureesProposees(max = DUREE_MAX_ABSOLUE, enVigueur = max): number[] {
  const durees = DUREES_PRET.filter((mois) => mois <= max);
  // The set removes the duplicate when `enVigueur` is already a standard duration. With a maximum
  // of 10 the result is 1, 2, 3, 4, 6, 9, 10. A current value above `max` is still offered.
  return [...new Set([...durees, enVigueur])].sort((a, b) => a - b);
}

/** Modes de remise de l'argent, et de remboursement. */
export const MODES_PRET: readonly string[] = [MODE_ESPECES, MODE_WAVE, MODE_OM, MODE_VIREMENT];

/** Un nombre entier ; 0 quand la valeur est illisible. */
export function entier(valeur: unknown): number {
  return Math.round(lireMontant(valeur));
}

/**
 * Turns stored, possibly partial conditions into complete ones. Loans are on unless `actif` is
 * exactly false, whereas interest needs both an explicit true and a positive rate. A `dureeMax` of
 * 50 becomes 36, and a negative one becomes 1.
 */
export function reglagesPrets(groupe?: Pick<Groupe, 'prets'> | null): ConditionsLues {
  const conditions = (groupe?.prets ?? {}) as ConditionsPrets;
  const taux = tauxBorne(conditions.taux);
  return {
    actif: conditions.actif !== false,
    tauxActif: conditions.tauxActif === true && taux > 0,
    taux,
    tauxMode: conditions.tauxMode === 'mensuel' ? 'mensuel' : 'total',
    montantMax: Math.max(0, entier(conditions.montantMax)),
    dureeMax: borner(entier(conditions.dureeMax) || DUREE_MAX_DEFAUT, 1, DUREE_MAX_ABSOLUE),
  };
}

/** Le choix d'appliquer un taux se garde, même tant que le taux vaut 0. */
export function reglagesAEnregistrer(saisie: ConditionsPrets): ConditionsLues {
  // `reglagesPrets` would turn `tauxActif` off at a zero rate, so the raw choice is put back over
  // it. No interest results, since `interetsDe` checks the rate as well.
  return { ...reglagesPrets({ prets: { ...saisie } }), tauxActif: saisie.tauxActif === true };
}

function tauxBorne(taux: unknown): number {
  // Keeps the rate between 0 and 100 with two decimals: 2.567 becomes 257 hundredths, then 2.57.
  return Math.round(borner(lireMontant(taux), 0, 100) * 100) / 100;
}

function borner(valeur: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, valeur));
}

export function interetsDe(montant: number, duree: number, reglages: ConditionsLues): number {
  if (!reglages.tauxActif || reglages.taux <= 0 || montant <= 0) return 0;
  // Monthly interest is charged on the full amount for each month, not on the remaining balance.
  // For 100,000 at 2.5 over 6 months it is 15,000, against 2,500 in "total" mode.
  const mois = reglages.tauxMode === 'mensuel' ? Math.max(1, duree) : 1;
  return Math.round((montant * reglages.taux * mois) / 100);
}

/** Des parts égales, la dernière portant le reste. */
export function echeancier(total: number, duree: number, debut: string): EcheancePret[] {
  const nombre = Math.max(1, entier(duree));
  const somme = Math.max(0, entier(total));
  // Rounding down and giving the remainder to the last part keeps the sum equal to the total:
  // 10,000 over 3 months gives 3,333, 3,333 and 3,334. At least one part is made, so there is no
  // division by zero.
  const base = Math.floor(somme / nombre);
  return Array.from({ length: nombre }, (_, k) => ({
    mois: moisPlus(debut, k),
    montant: k < nombre - 1 ? base : somme - base * (nombre - 1),
  }));
}

/**
 * Ce que l'accord change au prêt : demandé pour un mois déjà passé, il serait en retard le jour même. Ses
 * échéances commencent alors le mois d'après, comme le propose une demande.
 */
export function reporter(
  { debut = '', total, duree }: Pick<Pret, 'debut' | 'total' | 'duree'>,
  maintenant = dateJuste(),
): Pick<Pret, 'debut' | 'echeancier'> {
  // AAAA-MM keys sort as text in date order. An empty object means nothing changes; a missing
  // `debut` counts as past. A loan due from 2025-01 and granted in 2025-03 starts in 2025-04.
  if (debut >= moisDe(maintenant)) return {};
  const suivant = debutParDefaut(maintenant);
  return {
    debut: suivant,
    echeancier: echeancier(lireMontant(total), lireMontant(duree), suivant),
  };
}

/**
 * Cleans up the amount and duration before computing, but enforces none of the group's limits;
 * `erreurDemande` does that. `mensualite` is the first instalment, so the last one can be higher.
 */
export function simuler(
  montantVoulu: number,
  dureeVoulue: number,
  debut: string,
  reglages: ConditionsLues,
): SimulationPret {
  const montant = Math.max(0, entier(montantVoulu));
  const duree = Math.max(1, entier(dureeVoulue));
  const interets = interetsDe(montant, duree, reglages);
  const total = montant + interets;
  const echeances = echeancier(total, duree, debut);
  return {
    montant,
    duree,
    debut,
    taux: reglages.tauxActif ? reglages.taux : 0,
    tauxMode: reglages.tauxMode,
    interets,
    total,
    mensualite: echeances[0]?.montant ?? 0,
    echeancier: echeances,
    fin: echeances.at(-1)?.mois || debut,
  };
}

export interface DemandePret {
  montant: number;
  duree: number;
  debut: string;
  motif: string;
}

/** Premier défaut de la demande, ou rien. */
export function erreurDemande(
  demande: DemandePret,
  reglages: ConditionsLues,
  date = dateJuste(),
): string | null {
  const montant = Number(demande.montant);
  const duree = Number(demande.duree);
  const motif = demande.motif.trim();
  const moisCourant = moisDe(date);

  if (!reglages.actif) return 'Le groupe ne propose pas de prêts pour le moment.';
  // `Number.isInteger` also rejects NaN, so unreadable input stops here, before the range
  // comparisons.
  if (!Number.isInteger(montant) || montant <= 0) return 'Indiquez le montant voulu.';
  if (montant < MONTANT_MIN) return `Le montant doit être d'au moins ${MONTANT_MIN} FCFA.`;
  if (montant > MONTANT_PLAFOND) return 'Montant trop élevé.';
  // A `montantMax` of 0 means no group cap; the general ceiling above still applies.
  if (reglages.montantMax > 0 && montant > reglages.montantMax)
    return `Le groupe prête au plus ${formatNombre(reglages.montantMax)} FCFA.`;
  if (!Number.isInteger(duree) || duree < 1) return 'Indiquez la durée du remboursement.';
  if (duree > reglages.dureeMax) return `Durée au plus : ${reglages.dureeMax} mois.`;
  // The key's format must be checked before the two comparisons below, which compare months as
  // text.
  if (!estCleMois(demande.debut)) return 'Choisissez le premier mois de remboursement.';
  if (demande.debut < moisCourant)
    return 'Le premier remboursement ne peut pas être dans le passé.';
  // The twelfth month ahead is still accepted: in 2025-03, the latest start is 2026-03.
  if (demande.debut > moisPlus(moisCourant, 12))
    return 'Le premier remboursement doit commencer dans les 12 mois.';
  if (motif.length < MOTIF_MIN) return 'Dites en quelques mots à quoi servira le prêt.';
  if (motif.length > MOTIF_MAX) return `Motif : ${MOTIF_MAX} caractères au plus.`;
  if (/[<>]/.test(motif)) return 'Le motif ne doit pas contenir < ou >.';
  return null;
}

/** « Sans intérêt », « 2,5 % par mois », « 5 % une fois » */
export function texteTaux({
  tauxActif,
  taux,
  tauxMode,
}: Pick<ConditionsLues, 'tauxActif' | 'taux' | 'tauxMode'>): string {
  if (!tauxActif || taux <= 0) return 'Sans intérêt';
  return `${String(taux).replace('.', ',')} % ${tauxMode === 'mensuel' ? 'par mois' : 'une fois'}`;
}

export function texteTauxPret(pret: Pick<Pret, 'taux' | 'tauxMode'>): string {
  // A loan keeps no `tauxActif`, so a positive rate stands in for it. This fits `simuler`, which
  // returns a rate of 0 when interest is off.
  const taux = lireMontant(pret.taux);
  return texteTaux({ tauxActif: taux > 0, taux, tauxMode: pret.tauxMode ?? 'total' });
}
