// Les numéros et les adresses proposés à une personne, qui attendent sa réponse sur sa fiche.
import { EFFACER_CHAMP } from '../commun/regles/documents.ts';
import type { ContactEnAttente } from '../commun/regles/enregistrements.ts';
import type { Magasin } from './magasin.ts';

/** Chez qui attend un changement. Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
export const COLLECTION_CHANGEMENTS = 'changementsContact';
export const CHAMPS_ATTENTE = { email: 'emailAttente', tel: 'telAttente' } as const;

export function oublierChangement(
  magasin: Magasin,
  attente: ContactEnAttente | null | undefined,
): void {
  if (!attente?.id) return;
  magasin.ecrire([{ collection: COLLECTION_CHANGEMENTS, id: attente.id, type: 'delete' }]);
}

/** Proposés à qui tenait ce compte, ils n'attendent plus personne, même sur une fiche que l'autre cache. */
export function finirChangements(magasin: Magasin, uid: string): void {
  for (const collection of ['admins', 'members']) {
    const fiche = magasin.champs(collection, uid) ?? {};
    const attentes = Object.values(CHAMPS_ATTENTE).filter((nom) => nom in fiche);
    if (!attentes.length) continue;
    for (const nom of attentes) oublierChangement(magasin, fiche[nom] as ContactEnAttente);
    const data = Object.fromEntries(attentes.map((nom) => [nom, EFFACER_CHAMP]));
    magasin.ecrire([{ collection, id: uid, type: 'update', data }]);
  }
}
