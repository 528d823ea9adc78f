// Le calendrier où l'on choisit les mois à verser : douze cases par année du cycle.
import { formatNombre } from '../argent/montants.ts';
import { MOIS_COURTS } from '../mois/mois.ts';
import type { PartDuTour } from './versements.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export interface CaseMoisTontine {
  /** AAAA-MM. */
  mois: string;
  court: string;
  /** Un tour du cycle où le membre doit sa part. */
  dans: boolean;
  paye: boolean;
  /** Une partie seulement est versée. */
  partiel: boolean;
  debut: boolean;
  fin: boolean;
  /** Peut encore se verser. */
  libre: boolean;
  titre: string;
}

const anneeDuTour = ({ mois }: Pick<PartDuTour, 'mois'>): number => Number(mois.slice(0, 4));

export const resteDuTour = ({ part, verse }: PartDuTour): number => Math.max(0, part - verse);

export function casesDuCycle(tours: readonly PartDuTour[], annee: number): CaseMoisTontine[] {
  return MOIS_COURTS.map((court, rang) => {
    const mois = `${annee}-${String(rang + 1).padStart(2, '0')}`;
    const tour = tours.find((t) => t.mois === mois);
    // Arrivé en cours de cycle, il ne doit rien pour les tours d'avant.
    const dans = !!tour && !(tour.paye && !tour.part && !tour.verse);
    return {
      mois,
      court,
      dans,
      paye: dans && tour.paye,
      partiel: dans && !tour.paye && tour.verse > 0,
      debut: mois === tours[0]?.mois,
      fin: mois === tours.at(-1)?.mois,
      libre: dans && !tour.paye && !tour.remis,
      titre: dans ? titreDuTour(tour) : 'Hors du cycle',
    };
  });
}

function titreDuTour(tour: PartDuTour): string {
  if (tour.paye) return `Versé : ${formatNombre(tour.verse)} FCFA`;
  if (tour.remis) return 'Cagnotte déjà remise';
  return `À verser : ${formatNombre(resteDuTour(tour))} FCFA`;
}

/** Les années que le cycle traverse. */
export function anneesDuCycle(tours: readonly PartDuTour[]): number[] {
  return [...new Set(tours.map(anneeDuTour))].sort((a, b) => a - b);
}

/** Celle du premier tour qui reste à verser, sinon du premier. */
export function anneeAVerser(tours: readonly PartDuTour[], maintenant = dateJuste()): number {
  const tour = tours.find((t) => !t.paye && !t.remis) ?? tours[0];
  return tour ? anneeDuTour(tour) : maintenant.getFullYear();
}
