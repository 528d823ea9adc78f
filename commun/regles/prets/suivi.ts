// Un prêt accordé : ce qui est remboursé, ce qui reste, et où en est chaque échéance.
import { formatNombre } from '../argent/montants.ts';
import { entier } from './conditions.ts';
import type { EcheancePret, Pret } from './enregistrements.ts';
import { moisDe } from './mois-prets.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/**
 * A negative repayment counts as 0, so it can't raise the balance due; a loan with no list has
 * repaid 0.
 */
export function remboursePret(pret: Pret): number {
  return (pret.remboursements ?? []).reduce((t, r) => t + Math.max(0, entier(r.montant)), 0);
}

/**
 * A request or a refused loan owes nothing, whatever total it carries, because no money was paid
 * out. Repaying too much stops at 0 instead of giving a negative balance.
 */
export function resteDu(pret: Pret): number {
  return estVerse(pret) ? Math.max(0, entier(pret.total) - remboursePret(pret)) : 0;
}

/** L'argent est sorti de la caisse. */
export function estVerse(pret: Pret): boolean {
  return pret.statut === 'accorde' || pret.statut === 'solde';
}

/** Pour cent remboursé. */
export function avancement(pret: Pret): number {
  // The test on the total avoids dividing by 0. For 40 000 repaid out of 105 000 the result is 38,
  // and overpayment stays at 100.
  const total = entier(pret.total);
  return total > 0 ? Math.min(100, Math.round((remboursePret(pret) * 100) / total)) : 0;
}

/** Premier défaut du remboursement, ou rien. */
export function erreurRemboursement(montant: number, pret: Pret): string | null {
  if (pret.statut !== 'accorde') return "Ce prêt n'est pas en cours.";
  if (!Number.isInteger(montant) || montant <= 0) return 'Indiquez le montant remboursé.';
  // Paying the exact balance is accepted, which lets the last repayment bring the loan to 0.
  const reste = resteDu(pret);
  return montant > reste ? `Le reste à rembourser est de ${formatNombre(reste)} FCFA.` : null;
}

/**
 * A request still waiting counts as open, just like a loan being repaid.
 */
export function pretOuvert(pret: Pret): boolean {
  return pret.statut === 'demande' || pret.statut === 'accorde';
}

/** Le dernier prêt demandé par ce membre, parmi ceux qui courent. */
export function pretOuvertDu(prets: readonly Pret[], membreId: string): Pret | null {
  // On equal request times the loan found first in the list is kept; with no open loan the result
  // is null.
  return prets
    .filter((p) => p.membreId === membreId && pretOuvert(p))
    .reduce<Pret | null>(
      (dernier, p) => (dernier && entier(dernier.demandeMs) >= entier(p.demandeMs) ? dernier : p),
      null,
    );
}

/** Un responsable ne décide jamais de sa propre demande. */
export function peutDecider(pret: Pret, uid: string): boolean {
  return pret.statut === 'demande' && pret.membreId !== uid;
}

export type EtatEcheance = 'paye' | 'partiel' | 'retard' | 'encours' | 'avenir';

export const LIBELLE_ECHEANCE: Readonly<Record<EtatEcheance, string>> = {
  paye: 'Payé',
  partiel: 'En partie',
  retard: 'En retard',
  encours: 'Ce mois-ci',
  avenir: 'À venir',
};

export interface EcheanceSuivie extends EcheancePret {
  /** Part que les remboursements couvrent. */
  couvert: number;
  etat: EtatEcheance;
}

/** Les remboursements couvrent les échéances dans l'ordre. */
export function etatsEcheances(pret: Pret, date = dateJuste()): EcheanceSuivie[] {
  const moisCourant = moisDe(date);
  // What is left to hand out shrinks from one instalment to the next, so the schedule must be in
  // date order. With 40 000 on parts of 35 000, they receive 35 000, 5 000 and 0.
  let disponible = remboursePret(pret);
  return (pret.echeancier ?? []).map((echeance) => {
    const { mois } = echeance;
    const montant = entier(echeance.montant);
    const couvert = Math.min(montant, disponible);
    disponible -= couvert;
    return { mois, montant, couvert, etat: etatDe(mois, montant, couvert, moisCourant) };
  });
}

function etatDe(mois: string, montant: number, couvert: number, courant: string): EtatEcheance {
  // The order of these tests matters: a covered instalment is paid even if its month is past, and
  // a past one is late even if partly covered. An instalment of 0 counts as paid at once.
  if (couvert >= montant) return 'paye';
  // Months written AAAA-MM sort as text in calendar order, so no date needs to be built.
  if (mois < courant) return 'retard';
  if (couvert > 0) return 'partiel';
  return mois === courant ? 'encours' : 'avenir';
}

export interface ProchaineEcheance extends EcheancePret {
  enRetard: boolean;
}

/** La première échéance qui n'est pas couverte, pour ce qu'il en reste. */
export function prochaineEcheance(pret: Pret, date = dateJuste()): ProchaineEcheance | null {
  if (pret.statut !== 'accorde') return null;
  // Comparing amounts rather than states finds late, partial and coming instalments alike, and
  // skips those of 0.
  const suivante = etatsEcheances(pret, date).find((e) => e.couvert < e.montant);
  if (!suivante) return null;
  const { mois, montant, couvert } = suivante;
  return { mois, montant: montant - couvert, enRetard: mois < moisDe(date) };
}

export interface RetardPret {
  montant: number;
  /** Nombre d'échéances en retard. */
  echeances: number;
}

/**
 * Adds up what is missing from the late instalments, not their full amounts: 5 000 already paid on
 * 35 000 leaves 30 000 late. The current month is not late until it ends.
 */
export function retardPret(pret: Pret, date = dateJuste()): RetardPret {
  if (pret.statut !== 'accorde') return { montant: 0, echeances: 0 };
  const enRetard = etatsEcheances(pret, date).filter((e) => e.etat === 'retard');
  return {
    montant: enRetard.reduce((t, e) => t + e.montant - e.couvert, 0),
    echeances: enRetard.length,
  };
}

export interface StatutLisible {
  texte: string;
  couleur: 'or' | 'vert' | 'rouge' | 'gris';
}

export function statutLisible(pret: Pret, date = dateJuste()): StatutLisible {
  switch (pret.statut) {
    case 'demande':
      return { texte: 'En attente', couleur: 'or' };
    case 'accorde':
      // Lateness is not stored in the status: it is worked out for the given date, so the same
      // loan can change label when the month turns.
      return retardPret(pret, date).montant > 0
        ? { texte: 'En retard', couleur: 'rouge' }
        : { texte: 'En cours', couleur: 'vert' };
    case 'solde':
      return { texte: 'Remboursé', couleur: 'vert' };
    case 'refuse':
      return { texte: 'Refusé', couleur: 'rouge' };
    case 'annule':
      return { texte: 'Annulé', couleur: 'gris' };
    // A stored record may hold a status outside the type; it gets a neutral label rather than
    // undefined.
    default:
      return { texte: '—', couleur: 'gris' };
  }
}
