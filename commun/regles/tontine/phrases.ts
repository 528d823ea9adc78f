// Ce qui se dit d'un tour : qui l'a désigné, ce que le tirage attend, comment son mois s'abrège.
import { dateAbregee } from '../mois/dates-fr.ts';
import { resteDuTour } from './cases.ts';
import type { Tontine, TourTontine } from './enregistrements.ts';
import { deMois, moisAbrege } from './mois-tontine.ts';
import { type EtatTour, derniereRemise, nomBeneficiaire, tourSansRecu } from './tours.ts';
import { tontineDuGroupe, versementsParTour } from './versements.ts';

/** La couleur de l'étiquette de chaque état. */
export const COULEURS_ETAT_TOUR: Readonly<Record<EtatTour, string>> = {
  remis: 'vert',
  'en-cours': 'or',
  'a-venir': 'gris',
  'en-retard': 'rouge',
};

/** « 6 mars 2026 », d'un `le` gardé en millisecondes ou, autrefois, en AAAA-MM-JJ. */
export function jourDuGeste(le: number | string | null | undefined): string {
  return dateAbregee(typeof le === 'string' ? Date.parse(`${le.slice(0, 10)}T12:00`) : le);
}

/** Comment le bénéficiaire a été désigné ; vide quand on ne le sait pas. */
export function origineTour({ tirage, affecte }: TourTontine): string {
  if (tirage) {
    const quand = jourDuGeste(tirage.le);
    return tirage.par === 'wonsara'
      ? `Tiré au sort automatiquement le ${quand}.`
      : `Tiré au sort le ${quand} (lancé par ${tirage.parNom}).`;
  }
  return affecte ? `Choisi le ${jourDuGeste(affecte.le)} par ${affecte.parNom}.` : '';
}

/** Ce que le tirage du mois attend encore ; vide quand il peut se faire. */
export function attenteTirage(tontine: Tontine, mois: string): string {
  const tour = tourSansRecu(tontine, mois);
  if (!tour) return '';
  const duTour = deMois(tour.mois);
  return tour.membreId
    ? `Le tirage attend que ${nomBeneficiaire(tontine, tour)} confirme « J'ai reçu » (Tegui ${duTour}).`
    : `Tirez d'abord le tour ${duTour}.`;
}

/**
 * Pourquoi plus rien ne se note pour cette cagnotte, remise, et qui peut y faire quelque chose.
 * `gestion` : pour un responsable, que l'on n'envoie pas voir le trésorier.
 */
export function cagnotteFermee(tontine: Tontine, mois: string, gestion: boolean): string {
  const remise = `La cagnotte ${deMois(mois).slice(0, -5)} est remise`;
  if (derniereRemise(tontine) === mois) {
    return `${remise} : un administrateur peut annuler la remise pour noter cette part.`;
  }
  return gestion
    ? `${remise} : seule la dernière remise peut être annulée.`
    : `${remise} : voyez votre trésorier.`;
}

/** De même, pour chaque part que ce membre doit encore à une cagnotte remise ; la dernière d'abord. */
export function partsTropTard(tontine: Tontine, membreId: string, gestion = false): string[] {
  // Celles que les cotisations du groupe alimentent ne notent aucune part.
  if (tontineDuGroupe(tontine)) return [];
  return versementsParTour(tontine, membreId)
    .filter((tour) => tour.remis && resteDuTour(tour) > 0)
    .map(({ mois }) => cagnotteFermee(tontine, mois, gestion))
    .reverse();
}

/** « Fév », « Mars » : le mois seul, pour sa petite calebasse. */
export function moisSeul(cle: string): string {
  return (moisAbrege(cle).split(' ')[0] ?? '').replace('.', '');
}
