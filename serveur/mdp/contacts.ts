// Les numéros et les adresses où la personne d'un compte a reçu un code : ils sont bien à elle.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { contactsOuvrants, emailDe } from '../../commun/regles/personnes/nomination.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import type { Magasin } from '../magasin.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'contactsProuves';

/** Le numéro et l'adresse d'une fiche, écrits comme ceux où partent les codes. */
export const contactsDe = (personne: Membre): string[] =>
  [numeroComplet(personne), emailDe(personne)].filter(Boolean);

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
