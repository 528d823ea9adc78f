// Par où entre un administrateur : le numéro ou l'adresse où il a reçu le code de son mot de passe. Un
// trésorier écrit sur les fiches des membres ; ce qu'il y a mis n'ouvrira pas l'accès à tout.
import type { Membre } from '../commun/regles/enregistrements.ts';
import { sansCodePossible } from '../commun/regles/personnes/coordonnees.ts';
import { numeroComplet } from '../commun/regles/personnes/telephone.ts';
import { lireGroupe } from './annuaire.ts';
import type { Outils } from './fonction.ts';
import type { Changement, Magasin } from './magasin.ts';
import { contactsDe, contactsProuves, noterContact } from './mdp/contacts.ts';
import { garderLiens, poserMdp } from './mdp/poser.ts';
import { Refus } from './refus.ts';

type Contacts = Pick<Membre, 'tel' | 'indicatif' | 'email'>;

const membreDe = (magasin: Magasin, id: string): Membre => ({
  ...magasin.champs('members', id),
  id,
});

export const aProuve = (magasin: Magasin, uid: string): boolean => {
  const siens = contactsDe(membreDe(magasin, uid));
  return contactsProuves(magasin, uid).some((contact) => siens.includes(contact));
};

/** Ceux qu'un membre garde en devenant administrateur ; refuse celui qui n'en a prouvé aucun. */
export function contactsGardes(magasin: Magasin, uid: string): Contacts {
  const { tel = '', indicatif = '', email = '', mdpProvisoire } = membreDe(magasin, uid);
  const prouves = contactsProuves(magasin, uid);
  const prouve = (fiche: Contacts) =>
    contactsDe({ id: uid, ...fiche }).some((c) => prouves.includes(c));
  const gardes = {
    tel: prouve({ tel, indicatif }) ? tel : '',
    indicatif,
    email: prouve({ email }) ? email : '',
  };
  if (mdpProvisoire !== true && (gardes.tel || gardes.email)) return gardes;
  throw new Refus(
    409,
    'mdp-provisoire',
    'Cette personne n’a pas encore choisi son mot de passe avec un code reçu à son numéro ou à son e-mail : « Première connexion » ou « Mot de passe oublié » le lui envoie.',
  );
}

const nomme = ({ collection, avant, apres }: Changement): boolean =>
  collection === 'admins' && !avant && !!apres;

/** Ne laisse sur la fiche d'un nouvel administrateur que les contacts qu'il a prouvés. */
export function retenirContacts(magasin: Magasin, changement: Changement): void {
  const { id, apres } = changement;
  if (!nomme(changement)) return;
  const membre = membreDe(magasin, id);
  const confirme = apres?.['numeroConfirme'] === true;
  const lus = contactsDe({ ...apres, id }).join() === contactsDe(membre).join();
  if (!lus || (confirme && !sansCodePossible(membre, lireGroupe(magasin, membre.groupeId ?? '')))) {
    const message = 'Son numéro ou son e-mail vient de changer : annulez, puis recommencez.';
    throw new Refus(409, 'change', message);
  }
  if (!confirme) changement.apres = { ...apres, ...contactsGardes(magasin, id) };
}

/** Celui qui le nomme répond de son numéro : ce qui ouvrait ce compte avant finit, il le rouvrira par là. */
export function suivreNominations(outils: Outils, changements: readonly Changement[]): void {
  for (const { id, apres } of changements.filter(nomme)) {
    if (apres?.['numeroConfirme'] !== true) continue;
    garderLiens(outils, id);
    poserMdp(outils, id, null);
    noterContact(outils.magasin, id, numeroComplet(membreDe(outils.magasin, id)));
  }
}
