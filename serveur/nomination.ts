// Qui devient responsable repart à neuf. Un autre a pu entrer dans son compte avec le mot de passe de
// départ, que tout le groupe connaît, ou écrire sur sa fiche son propre numéro : il monterait avec lui.
import { EFFACER_CHAMP, type Champs, type OperationEcriture } from '../commun/regles/documents.ts';
import type { Membre } from '../commun/regles/enregistrements.ts';
import { whatsappStoppe } from '../commun/regles/messages/whatsapp.ts';
import {
  contactAConfirmer,
  contactsDe,
  contactsNommes,
  emailDe,
  monte,
  type Responsable,
} from '../commun/regles/personnes/nomination.ts';
import type { Profil } from '../commun/regles/personnes/membres.ts';
import { numeroComplet } from '../commun/regles/personnes/telephone.ts';
import { noterMdpChoisi } from './annuaire.ts';
import { finirChangements } from './changements-contact.ts';
import { retirerCode } from './codes-verrou.ts';
import type { MotifFin } from './comptes.ts';
import { refusDEntrer } from './connexion.ts';
import type { Outils } from './fonction.ts';
import { texte } from './lecture.ts';
import type { Changement, Magasin } from './magasin.ts';
import { ouvrentCompte } from './mdp/contacts.ts';
import { reprendreAcces } from './mdp/poser.ts';
import { lirePersonne } from './mdp/retrouver.ts';
import { Refus } from './refus.ts';
import { estDeTontine, estSimpleMembre } from './simple-membre.ts';

/**
 * Le contact que l'administrateur a confirmé pour chacun se joint à l'écriture de son profil. La fiche ne
 * le reçoit pas ainsi : le serveur y écrit lui-même ce qu'elle en retient.
 */
export function lireConfirmations(lot: readonly OperationEcriture[]) {
  const confirmes = new Map<string, string>();
  const ops = lot.map((op) => {
    const { contactConfirme, ...data } = op.data ?? {};
    if (op.collection !== 'members' || contactConfirme === undefined) return op;
    if (typeof contactConfirme === 'string') confirmes.set(op.id, contactConfirme);
    return { ...op, data };
  });
  return { ops, confirmes };
}

/** Le rôle que donnent ces deux fiches : sans celle d'administrateur, personne ne l'est. */
function profilDe(admin: Champs | null | undefined, membre: Champs | null | undefined): Profil {
  if (admin) return 'admin';
  const profil = texte(membre ?? {}, 'profil');
  return profil === 'tresorier' || profil === 'superviseur' ? profil : 'membre';
}

/** À appeler une fois le lot écrit, dans sa transaction. */
export function suivreNominations(
  outils: Outils,
  changements: readonly Changement[],
  confirmes: ReadonlyMap<string, string>,
): void {
  const { magasin } = outils;
  const touches = changements.filter((c) => ['members', 'admins'].includes(c.collection));
  for (const id of new Set(touches.map((c) => c.id))) {
    const change = (collection: string) =>
      touches.find((c) => c.id === id && c.collection === collection);
    const [deMembre, dAdmin] = [change('members'), change('admins')];
    // Créé avec ce rôle, il n'a encore de compte pour personne.
    if (deMembre && !deMembre.avant) continue;
    const [admin, membre] = [magasin.champs('admins', id), magasin.champs('members', id)];
    const avant = profilDe(dAdmin ? dAdmin.avant : admin, deMembre ? deMembre.avant : membre);
    const apres = profilDe(admin, membre);
    if (apres === 'membre' || !monte(avant, apres, estDeTontine(magasin, membre ?? {}))) continue;
    repartirANeuf(outils, id, apres, confirmes.get(id));
  }
}

function repartirANeuf(outils: Outils, id: string, profil: Responsable, recu?: string): void {
  exigerPresent(outils, id);
  const { fiche } = lirePersonne(outils.magasin, id);
  rendreCompte(outils, id, exigerContact(outils.magasin, fiche, profil, recu), `nomme-${profil}`);
}

/** Tout ce qui ouvrait ce compte finit, et ce qui y attendait : la personne entre par ce contact, confirmé. */
function rendreCompte(outils: Outils, id: string, contact: string, motif: MotifFin): void {
  const { magasin, horloge } = outils;
  const { collection, fiche } = lirePersonne(magasin, id);
  const nommes = contactsNommes(fiche, contact);
  const data = { ...nommes, contactEcarte: nommes.contactEcarte || EFFACER_CHAMP };
  magasin.ecrire([{ collection, id, type: 'update', data }]);
  // Jusqu'à ce qu'il entre : un numéro confirmé par erreur se corrige encore.
  noterMdpChoisi(magasin, id, { mdpProvisoire: true });
  finirChangements(magasin, id);
  retirerCode(magasin, id, horloge.maintenant());
  reprendreAcces(outils, id, motif);
}

/**
 * Confirmé par erreur, l'ancien numéro a fait entrer quelqu'un d'autre : ce simple membre ou ce
 * responsable entrera par celui-ci. L'adresse et le STOP peuvent être ceux de l'autre. Faux quand c'était
 * déjà fait ; refusé si la personne est entrée depuis : redemandé, il la mettrait dehors.
 */
export function reprendreNumero(
  outils: Outils,
  id: string,
  numero: { tel: string; indicatif: string },
): boolean {
  const { magasin } = outils;
  const numeroRepris = numeroComplet(numero);
  const avant = magasin.champs('members', id);
  if (avant?.['numeroRepris'] === numeroRepris) {
    if (avant['mdpProvisoire'] === true) return false;
    throw new Refus(
      409,
      'deja-entre',
      'Cette personne est déjà entrée par ce numéro. Si elle n’entre plus, elle touche « Mot de passe oublié » à la connexion.',
    );
  }
  exigerPresent(outils, id);
  const stoppe = whatsappStoppe(ficheDeMembre(magasin, id).whatsapp);
  const data = { ...numero, email: '', numeroRepris, ...(stoppe && { whatsapp: EFFACER_CHAMP }) };
  magasin.ecrire([{ collection: 'members', id, type: 'update', data }]);
  rendreCompte(outils, id, numeroRepris, 'numero-repris');
  return true;
}

/** Parti, ou pas encore accepté, il n'entrerait par aucun contact : sa fiche le dirait responsable pour rien. */
function exigerPresent({ magasin, comptes }: Outils, id: string): void {
  const membre = ficheDeMembre(magasin, id);
  if (!refusDEntrer(comptes, membre)) return;
  throw new Refus(
    409,
    'compte-ferme',
    membre.adhesionAttente
      ? 'Acceptez d’abord son inscription : cette personne ne peut pas encore entrer.'
      : 'Cette personne a quitté le groupe : réactivez d’abord son compte.',
  );
}

/** Le contact par où il entrera ; une application ouverte depuis longtemps n'en confirme pas. */
function exigerContact(
  magasin: Magasin,
  fiche: Membre,
  profil: Responsable,
  recu?: string,
): string {
  const [siens, membre] = [contactsDe(fiche), ficheDeMembre(magasin, fiche.id)];
  // La question montrait ce numéro et cette adresse : un trésorier a pu les changer depuis.
  const lus = siens.join() === contactsDe(membre).join();
  const stoppe = profil === 'admin' && whatsappStoppe(membre.whatsapp);
  if (!lus || (recu && (!siens.includes(recu) || (stoppe && recu === numeroComplet(fiche))))) {
    const message = 'Son numéro ou son e-mail vient de changer : annulez, puis recommencez.';
    throw new Refus(409, 'change', message);
  }
  const contact = recu || contactAConfirmer(membre, profil)?.valeur;
  if (contact) return contact;
  throw new Refus(
    409,
    'sans-contact',
    stoppe
      ? 'Cette personne a refusé nos messages WhatsApp : ajoutez d’abord son e-mail sur sa fiche, elle entrera par là.'
      : 'Ajoutez d’abord son numéro ou son e-mail sur sa fiche : elle entrera par là.',
  );
}

const ficheDeMembre = (magasin: Magasin, id: string): Membre => ({
  ...magasin.champs('members', id),
  id,
});

// ——— Après sa nomination

const CONTACTS = ['tel', 'indicatif', 'email'];
/** `numeroRepris` : celui par où son compte lui a été rendu, tant que c'est le sien. */
const NOMINATION = ['contactConfirme', 'contactEcarte', 'numeroRepris'];

/** Ce qu'une fiche garde de la nomination finit avec elle, ou avec le contact qu'elle nommait. */
export function suivreContacts(magasin: Magasin, changements: readonly Changement[]): void {
  // Ceux que l'on écrit ici s'ajoutent à la liste.
  for (const { collection, id, avant, apres } of [...changements]) {
    if (collection === 'admins' && avant && !apres) rendreContacts(magasin, id, avant, changements);
  }
  for (const { collection, id, avant, apres } of [...changements]) {
    if (!['members', 'admins'].includes(collection)) continue;
    if (!apres || !NOMINATION.some((nom) => nom in apres)) continue;
    const fiche = magasin.champs(collection, id) ?? {};
    const simple = estSimpleMembre(magasin, id);
    const ecarte = texte(fiche, 'contactEcarte');
    const siens = contactsDe({ ...fiche });
    const remplace = !siens.includes(ecarte);
    const destitue = changements.some((c) => c.collection === 'admins' && c.id === id && !c.apres);
    if (avant && !simple && !destitue) garderUnOuvrant({ ...avant, id }, { ...fiche, id });
    const attend = fiche['mdpProvisoire'] === true && fiche['supprime'] !== true;
    const finis = [
      ...(ecarte && (simple || remplace) ? ['contactEcarte'] : []),
      ...(siens.includes(texte(fiche, 'numeroRepris')) ? [] : ['numeroRepris']),
      // Pas encore entré, il n'a pas le mot de passe de départ des autres membres : sa fiche le dit.
      ...(simple && !attend ? ['contactConfirme'] : []),
    ].filter((nom) => nom in fiche);
    const data = Object.fromEntries(finis.map((nom) => [nom, EFFACER_CHAMP]));
    if (finis.length) magasin.ecrire([{ collection, id, type: 'update', data }]);
  }
}

/**
 * Le contact écarté ne retrouve pas son mot de passe : seul, il laisserait la personne dehors. Une fiche qui
 * est déjà ainsi s'écrit encore, et celle de qui part n'ouvre plus rien.
 */
function garderUnOuvrant(avant: Membre, fiche: Membre): void {
  if (fiche.supprime || fiche.suppressionCompte || !contactsDe(fiche).length) return;
  if (ouvrentCompte(fiche).length || !ouvrentCompte(avant).length) return;
  throw new Refus(
    409,
    'seul-contact',
    "Ce contact est le seul qui ouvre ce compte : remplacez-le. Sinon, la personne touche d'abord « C'est bien le mien » sous l'autre, ou un administrateur retire son rôle.",
  );
}

/**
 * Redevenu membre, il garde le numéro et l'adresse de sa fiche d'administrateur : ceux de l'autre ont pu
 * être écrits par d'autres. Nommé autrefois, il n'y avait que le contact qu'il avait prouvé : le second
 * lui revient, écarté tant qu'il tient encore un rôle.
 */
function rendreContacts(
  magasin: Magasin,
  id: string,
  admin: Champs,
  changements: readonly Changement[],
): void {
  const membre = magasin.champs('members', id);
  if (!membre || membre['supprime'] === true || membre['suppressionCompte']) return;
  const data: Champs = Object.fromEntries(
    [...CONTACTS, ...NOMINATION].map((nom) => [nom, admin[nom] ?? EFFACER_CHAMP]),
  );
  if (!admin['contactConfirme']) {
    // L'application a déjà pu effacer ce que l'autre fiche n'avait pas.
    const { avant } = changements.find((c) => c.collection === 'members' && c.id === id) ?? {};
    const ancienne = { ...(avant ?? membre), id } as Membre;
    const { tel, indicatif = '', email } = ancienne;
    if (!admin['tel'] && tel) {
      Object.assign(data, { tel, indicatif, contactEcarte: numeroComplet(ancienne) });
    }
    if (!admin['email'] && email) Object.assign(data, { email, contactEcarte: emailDe(ancienne) });
  }
  magasin.ecrire([{ collection: 'members', id, type: 'update', data }]);
}
