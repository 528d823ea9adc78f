// Les numéros et les adresses où la personne d'un compte a reçu un code : ils sont bien à elle.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { contactsOuvrants } from '../../commun/regles/personnes/nomination.ts';
import type { Magasin } from '../magasin.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'contactsProuves';

/** Ceux qui ouvrent son compte. */
export const ouvrentCompte = (personne: Membre): string[] =>
  Object.values(contactsOuvrants(personne)).filter(Boolean);

export function contactsProuves(magasin: Magasin, uid: string): string[] {
  return (magasin.champs(COLLECTION, uid)?.['contacts'] ?? []) as string[];
}

export function noterContact(magasin: Magasin, uid: string, contact: string): void {
  const contacts = [...new Set([...contactsProuves(magasin, uid), contact])];
  magasin.ecrire([{ collection: COLLECTION, id: uid, type: 'set', data: { contacts } }]);
}

/** Quelqu'un d'autre tient peut-être ce compte maintenant. */
export function oublierContacts(magasin: Magasin, uid: string): void {
  magasin.ecrire([{ collection: COLLECTION, id: uid, type: 'delete' }]);
}
