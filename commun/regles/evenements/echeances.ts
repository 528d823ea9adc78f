// Les dates d'un événement : ce qui vient, ce que chacun doit encore, et jusqu'à quand un message se lit.
import type { Evenement } from '../enregistrements.ts';
import { JOUR_MS, HEURE_MS } from '../mois/durees.ts';
import { dateLocale, debutDuJour } from '../mois/mois.ts';
import { contributionDuMembre, lireMontant } from '../argent/montants.ts';
import { dateJuste, heureJuste } from '../mois/heure-juste.ts';

type AvecDates = Pick<Evenement, 'date' | 'dateLimite'>;

/** Plus tôt, c'est une année à demi tapée : l'an 2, puis l'an 202. */
const PREMIERE_ANNEE = 2000;

/** Pourquoi un événement ne peut pas être à cette date ; rien quand il le peut. */
export function erreurAnneeEvenement(date: string): string | null {
  const annee = parseInt(date, 10);
  return annee < PREMIERE_ANNEE || annee > 9999 ? `Vérifiez l'année : ${annee}` : null;
}

/** Aujourd'hui ou plus tard, le plus proche d'abord. */
export function evenementsAVenir<E extends Pick<Evenement, 'date'>>(
  evenements: readonly E[] | null | undefined,
  maintenant = dateJuste(),
): E[] {
  const aujourdhui = debutDuJour(maintenant);
  return (evenements ?? [])
    .map((e) => ({ e, jour: dateLocale(e.date) }))
    .filter(({ jour }) => jour >= aujourdhui)
    .sort((a, b) => a.jour.getTime() - b.jour.getTime())
    .map(({ e }) => e);
}

export function prochainEvenement<E extends Pick<Evenement, 'date'>>(
  evenements: readonly E[] | null | undefined,
  maintenant = dateJuste(),
): E | undefined {
  return evenementsAVenir(evenements, maintenant)[0];
}

/** Dernier jour pour cotiser, AAAA-MM-JJ : celui de l'événement quand rien de lisible n'est fixé. */
export function dateLimiteDe({ date, dateLimite }: AvecDates): string | undefined {
  return dateLimite && !erreurAnneeEvenement(dateLimite) ? dateLimite : date;
}

/** La date limite choisie, tant qu'elle ne dépasse pas le jour de l'événement ; sinon, ce jour. */
export function limiteSelon(date: string, choisie: string | null | undefined): string {
  return choisie && choisie < date ? choisie : date;
}

export function jourLimiteEvenement(evenement: AvecDates): Date {
  const limite = dateLocale(dateLimiteDe(evenement));
  return Number.isNaN(limite.getTime()) ? dateLocale(evenement.date) : limite;
}

/** Dernière milliseconde du jour de l'événement ; NaN quand sa date est illisible. */
export function finJourEvenement(evenement: Pick<Evenement, 'date'>): number {
  return dateLocale(evenement.date).setHours(23, 59, 59, 999);
}

/** Les messages d'un événement se lisent encore trois jours après lui. */
export function finVisibiliteEvenement(evenement: Pick<Evenement, 'date'>): number {
  const fin = new Date(finJourEvenement(evenement));
  return fin.setDate(fin.getDate() + 3);
}

/** Seul un rappel d'événement porte une image. */
export function imageEvenementPossible(
  modele: string,
  evenement: Pick<Evenement, 'date'> | null | undefined,
): boolean {
  return modele === 'evenement' && !!evenement;
}

export function expirationMessage(
  modele: string,
  evenement: Pick<Evenement, 'date'> | null | undefined,
  maintenant = heureJuste(),
): number {
  const fin = modele === 'evenement' && evenement ? finVisibiliteEvenement(evenement) : NaN;
  return Number.isNaN(fin) ? maintenant + JOUR_MS : Math.max(fin, maintenant + HEURE_MS);
}

export function expirationAnnonce(
  evenement: Pick<Evenement, 'date'>,
  maintenant = heureJuste(),
): number {
  const auPlus = maintenant + 30 * JOUR_MS;
  const fin = finVisibiliteEvenement(evenement) || auPlus;
  return Math.max(maintenant + HEURE_MS, Math.min(fin, auPlus));
}

/** Il reste à verser, et il est encore temps. */
export function doitEncoreCotiser(
  evenement: AvecDates & Pick<Evenement, 'montant'>,
  verse: number,
  maintenant = dateJuste(),
): boolean {
  const demande = lireMontant(evenement.montant);
  const regle = demande > 0 ? verse >= demande : verse > 0;
  return !regle && jourLimiteEvenement(evenement) >= debutDuJour(maintenant);
}

export interface RappelEvenement {
  /** `complet` : le rappel dit le reste à verser ; `date` : il ne rappelle que le jour. */
  type: 'complet' | 'date';
  verse: number;
  reste: number;
}

export function typeRappelEvenement(
  evenement: AvecDates & Pick<Evenement, 'montant' | 'contributions'>,
  membreId: string,
  maintenant = dateJuste(),
): RappelEvenement {
  const verse = contributionDuMembre(evenement, membreId);
  return {
    type: doitEncoreCotiser(evenement, verse, maintenant) ? 'complet' : 'date',
    verse,
    reste: Math.max(0, lireMontant(evenement.montant) - verse),
  };
}
