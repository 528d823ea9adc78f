// Les prêts d'un groupe : leur poids dans la caisse, leurs totaux, et leurs onglets.
import { decroissant } from '../argent/ecritures.ts';
import { dateIso } from '../mois/mois.ts';
import { entier } from './conditions.ts';
import type { Pret } from './enregistrements.ts';
import { moisDe } from './mois-prets.ts';
import { estVerse, prochaineEcheance, remboursePret, resteDu, retardPret } from './suivi.ts';
import { dateJuste } from '../mois/heure-juste.ts';

type Prets = readonly Pret[];

/** Prêté, hors intérêts. */
export function sortiesCaisse(prets: Prets): number {
  return somme(prets.filter(estVerse), montantPrete);
}

/** Remboursé, intérêts compris. */
export function entreesCaisse(prets: Prets): number {
  return somme(prets.filter(estVerse), remboursePret);
}

export interface MouvementPret {
  sens: 'sortie' | 'entree';
  montant: number;
  /** AAAA-MM-JJ. */
  date: string;
}

export function mouvementsDates(prets: Prets): MouvementPret[] {
  return prets
    .filter(estVerse)
    .flatMap((p): MouvementPret[] => [
      { sens: 'sortie', montant: montantPrete(p), date: jourDuPret(p) },
      ...(p.remboursements ?? []).map((r) => ({
        sens: 'entree' as const,
        montant: entier(r.montant),
        date: (r.date ?? '').slice(0, 10),
      })),
    ])
    .filter((m) => m.montant > 0);
}

/** Jour où l'argent a été remis ; à défaut, celui de la décision, puis de la demande. */
export function jourDuPret(pret: Pret): string {
  const ms = entier(pret.versement?.le) || entier(pret.decision?.le) || entier(pret.demandeMs);
  return ms ? dateIso(new Date(ms)) : `${pret.debut ?? '1970-01'}-01`;
}

export interface BilanPrets {
  /** Demandes en attente. */
  demandes: number;
  /** Prêts accordés qui se remboursent. */
  enCours: number;
  /** Ce que ces prêts doivent encore. */
  encours: number;
  prete: number;
  rembourse: number;
  enRetard: number;
  /** Échu d'ici la fin du mois, retards compris. */
  aRembourserCeMois: number;
}

export function resumePrets(prets: Prets, date = dateJuste()): BilanPrets {
  const moisCourant = moisDe(date);
  const accordes = prets.filter((p) => p.statut === 'accorde');
  const echu = (p: Pret) =>
    somme(
      (p.echeancier ?? []).filter((e) => e.mois <= moisCourant),
      (e) => entier(e.montant),
    );
  return {
    demandes: prets.filter((p) => p.statut === 'demande').length,
    enCours: accordes.length,
    encours: somme(accordes, resteDu),
    prete: sortiesCaisse(prets),
    rembourse: entreesCaisse(prets),
    enRetard: accordes.filter((p) => retardPret(p, date).montant > 0).length,
    aRembourserCeMois: somme(accordes, (p) => Math.max(0, echu(p) - remboursePret(p))),
  };
}

export type OngletPrets = 'demandes' | 'encours' | 'termines';

export function dansOnglet(pret: Pret, onglet: OngletPrets): boolean {
  if (onglet === 'demandes') return pret.statut === 'demande';
  if (onglet === 'encours') return pret.statut === 'accorde';
  return pret.statut === 'solde' || pret.statut === 'refuse' || pret.statut === 'annule';
}

/** Les prêts d'un onglet : à traiter d'abord, ou terminés le plus récemment. */
export function trierPrets(prets: Prets, onglet: OngletPrets, date = dateJuste()): Pret[] {
  const retenus = prets.filter((p) => dansOnglet(p, onglet));
  if (onglet === 'encours') {
    // Un prêt sans échéance à venir se range après toutes les dates.
    const mois = new Map(retenus.map((p) => [p, prochaineEcheance(p, date)?.mois ?? '~']));
    return retenus.sort((a, b) => decroissant(mois.get(b), mois.get(a)));
  }
  if (onglet === 'demandes')
    return retenus.sort((a, b) => entier(a.demandeMs) - entier(b.demandeMs));
  const fin = (p: Pret) => entier(p.decision?.le) || entier(p.demandeMs);
  return retenus.sort((a, b) => fin(b) - fin(a));
}

function montantPrete(pret: Pret): number {
  return Math.max(0, entier(pret.montant));
}

function somme<T>(liste: readonly T[], valeur: (element: T) => number): number {
  return liste.reduce((total, element) => total + valeur(element), 0);
}
