// Ce qu'un participant doit encore à ses tontines, pour le lui rappeler.
import { dateJuste } from '../mois/heure-juste.ts';
import { dateIso } from '../mois/mois.ts';
import { type ListeTontines, aTontinePropre, tontinesAVerser } from '../tontine/liste.ts';
import { dateLimiteTour, lireMoisTontine } from '../tontine/mois-tontine.ts';
import { versementsParTour } from '../tontine/versements.ts';

export interface MoisDus {
  /** Combien de mois échus ne sont pas versés en entier. */
  nb: number;
  /** Ce qui leur manque ; rien quand le montant n'est fixé nulle part. */
  reste?: number;
  /** Le dernier mois versé en entier, sans majuscule ; vide quand il n'y en a pas. */
  dernier: string;
}

/** Rien pour qui ne verse à aucune. Un tour déjà remis ne reçoit plus rien : il ne se réclame pas. */
export function retardTontine(
  tontines: ListeTontines,
  membreId: string,
  maintenant = dateJuste(),
): MoisDus | undefined {
  const aujourdhui = dateIso(maintenant);
  const tours = tontinesAVerser(tontines, membreId, maintenant).flatMap((tontine) =>
    versementsParTour(tontine, membreId).map((tour) => ({
      ...tour,
      echu: dateLimiteTour(tontine, tour.mois) < aujourdhui,
    })),
  );
  if (!tours.length) return undefined;
  const dus = tours.filter((t) => t.echu && !t.paye && !t.remis && t.part > 0);
  const regles = tours.filter((t) => t.paye && t.verse > 0).map((t) => t.mois);
  return {
    nb: new Set(dus.map((t) => t.mois)).size,
    reste: dus.reduce((total, t) => total + t.part - t.verse, 0),
    dernier: lireMoisTontine(regles.sort().at(-1) ?? '')?.mois.toLowerCase() ?? '',
  };
}

/** À ajouter au contexte d'un rappel : dans un groupe qui a sa tontine, être en retard, c'est l'être là. */
export function retardsDesTontines(tontines: ListeTontines, maintenant?: Date) {
  if (!aTontinePropre(tontines)) return {};
  const tontine = (membreId: string) => retardTontine(tontines, membreId, maintenant);
  return { tontine, enRetard: (membreId: string) => (tontine(membreId)?.nb ?? 0) > 0 };
}
