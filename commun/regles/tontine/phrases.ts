// Ce qui se dit d'un tour : qui l'a désigné, ce que le tirage attend, comment son mois s'abrège.
import { dateAbregee } from '../mois/dates-fr.ts';
import type { Tontine, TourTontine } from './enregistrements.ts';
import { deMois, moisAbrege } from './mois-tontine.ts';
import { type EtatTour, nomBeneficiaire, tourSansRecu } from './tours.ts';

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

/** « Fév », « Mars » : le mois seul, pour sa petite calebasse. */
export function moisSeul(cle: string): string {
  return (moisAbrege(cle).split(' ')[0] ?? '').replace('.', '');
}
