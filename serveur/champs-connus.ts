import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { estFiche } from './champs.ts';
import { formeDe } from './fiches-ecrites.ts';
import { interdit } from './refus.ts';

const efface = (valeur: unknown): boolean => estFiche(valeur) && valeur['__fv'] === 'delete';

/**
 * Un champ que personne n'écrit se refuse avant de rien calculer. Déjà dans le document, il peut revenir
 * inchangé : les droits en jugent une fois tout le lot connu.
 */
export function exigerChampsConnus(
  { collection, type, data = {} }: OperationEcriture,
  avant: Champs | null,
): void {
  if (type === 'delete') return;
  for (const [chemin, valeur] of Object.entries(data)) {
    const [nom = ''] = chemin.split('.');
    const present = avant !== null && Object.hasOwn(avant, nom);
    if (present || efface(valeur) || formeDe(collection, nom)) continue;
    throw interdit(`Action refusée : le champ « ${nom} » ne s’écrit pas ainsi`);
  }
}
