import type { Changement, Magasin } from './magasin.ts';
import { Refus } from './refus.ts';

const PORTEUR = `
  SELECT 1 FROM documents
  WHERE collection = 'members' AND groupeId = ? AND id <> ?
    AND trim(json_extract(data, '$.matricule')) = ?
    AND json_extract(data, '$.supprime') IS NOT 1`;

/**
 * Deux responsables qui créent un membre à la même seconde se voient proposer le même matricule : le
 * second l'apprend ici. Un membre supprimé a rendu le sien.
 */
export function exigerMatriculeLibre(magasin: Magasin, changement: Changement): void {
  const { collection, id, avant, apres } = changement;
  if (collection !== 'members' || !apres || apres['supprime'] === true) return;
  const { matricule, groupeId } = apres;
  if (typeof matricule !== 'string' || !matricule.trim() || matricule === avant?.['matricule']) {
    return;
  }
  if (magasin.requete(PORTEUR).get(String(groupeId), id, matricule.trim())) {
    throw new Refus(409, 'matricule-pris', 'Ce matricule existe déjà.');
  }
}
