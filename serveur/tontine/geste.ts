// Ce que partagent les actions sur une tontine : la fiche, la personne, la date, et les refus.
import type { Champs } from '../../commun/regles/documents.ts';
import {
  tontineComplete,
  type Tontine,
  type TourTontine,
} from '../../commun/regles/tontine/enregistrements.ts';
import { estRemis } from '../../commun/regles/tontine/tours.ts';
import type { Appelant } from '../appelant.ts';
import type { Avis } from '../avis.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { interdit, Refus } from '../refus.ts';

export interface Geste {
  tontine: Tontine;
  corps: Champs;
  qui: Appelant;
  /** Le nom que la fiche gardera de cette personne. */
  parNom: string;
  maintenant: Date;
  magasin: Magasin;
}

export function lireTontine(magasin: Magasin, id: string): Tontine {
  const champs = magasin.champs('tontines', id);
  if (!champs) throw new Refus(404, 'not-found', "Cette tontine n'existe plus.");
  return tontineComplete({ ...champs, id });
}

/** `null` supprime la fiche. */
export function ecrireTontine(magasin: Magasin, id: string, tontine: Tontine | null): void {
  const op = { collection: 'tontines', id };
  if (!tontine) return magasin.ecrire([{ ...op, type: 'delete' }]);
  const data: Champs = { ...tontine };
  delete data['id'];
  magasin.ecrire([{ ...op, type: 'set', data }]);
}

export interface Suite {
  /** La fiche changée ; `null` : elle disparaît ; absente : rien ne change. */
  tontine?: Tontine | null;
  reponse?: object;
  avis?: Avis;
}

/** L'état de la tontine s'y oppose, peut-être depuis peu. */
export const refuser = (message: string, code = 'tontine') => new Refus(409, code, message);

export function tourDe(tontine: Tontine, mois: string): TourTontine {
  const tour = tontine.tours.find((t) => t.mois === mois);
  if (!tour) throw refuser('Ce mois ne fait pas partie du cycle.');
  return tour;
}

/** Le tour que nomme le corps, sa cagnotte encore à remettre. */
export function tourOuvert(tontine: Tontine, mois: string): TourTontine {
  const tour = tourDe(tontine, mois);
  if (estRemis(tour)) throw refuser('La cagnotte de ce mois est déjà remise.');
  return tour;
}

export function changerTour(
  tontine: Tontine,
  mois: string,
  changement: Partial<TourTontine>,
): Tontine {
  const tours = tontine.tours.map((t) => (t.mois === mois ? { ...t, ...changement } : t));
  return { ...tontine, tours };
}

export function reserveAuxAdministrateurs({ qui }: Geste): void {
  if (qui.role !== 'admin') throw interdit('Réservé à l’administrateur du groupe');
}

export const moisDuCorps = ({ corps }: Geste) => texte(corps, 'mois');
