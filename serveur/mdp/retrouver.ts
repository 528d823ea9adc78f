// Retrouver le compte de quelqu'un qui ne peut pas se connecter, et par où le joindre.
import type { Champs } from '../../commun/regles/documents.ts';
import type { Groupe, Membre } from '../../commun/regles/enregistrements.ts';
import { identifiantConnexion } from '../../commun/regles/personnes/identite.ts';
import { contactsOuvrants, emailDe } from '../../commun/regles/personnes/nomination.ts';
import { numeroComplet, telAffiche } from '../../commun/regles/personnes/telephone.ts';
import { whatsappStoppe } from '../../commun/regles/messages/whatsapp.ts';
import { personnesDuGroupe } from '../annuaire.ts';
import { Appelant } from '../appelant.ts';
import type { CodeAEnvoyer } from '../codes-envoyes.ts';
import { refusDEntrer } from '../connexion.ts';
import type { Outils } from '../fonction.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';

/** Les comptes qu'un code juste laisse rouvrir. */
export interface Atteints {
  uids: string[];
  groupeId: string;
  /** Où le code est parti. */
  contact: string;
}

/** Les personnes du groupe qui ont cette adresse ou ce numéro, et qui peuvent encore entrer. */
export function retrouver(
  { magasin, comptes }: Pick<Outils, 'magasin' | 'comptes'>,
  groupe: Groupe,
  par: Champs,
): Membre[] {
  const email = texte(par, 'email').trim().toLowerCase();
  const numero = numeroComplet({ tel: texte(par, 'tel'), indicatif: texte(par, 'indicatif') });
  if (!email && !numero) return [];
  return personnesDuGroupe(magasin, groupe).filter(
    (p) =>
      (email ? emailDe(p) === email : numeroComplet(p) === numero) && !refusDEntrer(comptes, p),
  );
}

/** La fiche d'un compte, et la collection où elle se trouve. */
export function lirePersonne(magasin: Magasin, uid: string): { collection: string; fiche: Membre } {
  const admin = magasin.champs('admins', uid);
  const fiche = { ...(admin ?? magasin.champs('members', uid)), id: uid };
  return { collection: admin ? 'admins' : 'members', fiche };
}

/** Ce que la personne tapera pour se connecter. Son numéro d'un bloc : ses morceaux n'interdisent aucun mot de passe. */
export const identifiantDe = (p: Membre): string =>
  telAffiche(p).replaceAll(' ', '') || emailDe(p) || identifiantConnexion(p);

/**
 * Le compte d'un administrateur, ou d'une personne qui tient la caisse d'un autre groupe : aucun
 * responsable ne reçoit de lien pour lui, il passerait par là à ce qu'il ne gère pas.
 */
export function compteReserve(
  { magasin, comptes }: Pick<Outils, 'magasin' | 'comptes'>,
  uid: string,
): boolean {
  const relies = comptes.delaPersonne(uid).map((compte) => compte.uid);
  return [uid, ...relies].some((id) => {
    const qui = Appelant.titulaire(magasin, id);
    return qui.role === 'admin' || (id !== uid && qui.gere);
  });
}

/**
 * Nommée par son numéro, même corrigé ou changé depuis, elle y reçoit ses codes, sauf si elle a arrêté nos
 * messages.
 */
const entreParSonNumero = ({ contactConfirme = '', whatsapp }: Membre, numero: string): boolean =>
  !!numero && !!contactConfirme && !contactConfirme.includes('@') && !whatsappStoppe(whatsapp);

/**
 * Son refus de nos messages arrête aussi ses codes ; pas ceux d'un compte réservé, qui les demande
 * lui-même et que nul ne peut dépanner.
 */
export const recoitSurWhatsapp = (
  outils: Pick<Outils, 'magasin' | 'comptes'>,
  { id, whatsapp }: Membre,
): boolean => !whatsappStoppe(whatsapp) || compteReserve(outils, id);

/**
 * Un code par adresse ou par numéro, parmi ceux qui ouvrent le compte ; chacun n'ouvre que les comptes
 * qui y sont joignables. Rien pour les membres sans e-mail : un responsable leur envoie un lien, sauf aux
 * comptes réservés et à qui fut nommé par son numéro, qui reçoivent leur code sur WhatsApp.
 */
export function codesPour(
  outils: Pick<Outils, 'magasin' | 'comptes'>,
  groupeId: string,
  personnes: readonly Membre[],
  parWhatsapp: boolean,
): CodeAEnvoyer[] {
  const joignables = personnes.map((p) => {
    const { numero, email } = contactsOuvrants(p);
    return { p, numero, email: parWhatsapp && numero ? '' : email };
  });
  // Le numéro une fois prouvé vaut pour tous ceux qui le partagent.
  const whatsapp =
    parWhatsapp ||
    joignables.some(
      ({ p, numero, email }) =>
        !email && (entreParSonNumero(p, numero) || compteReserve(outils, p.id)),
    );
  const envois = new Map<string, CodeAEnvoyer & { donnees: { uids: string[] } }>();
  let arrete = false;
  for (const { p, numero, email } of joignables) {
    if (!email && !(whatsapp && numero)) continue;
    // Un autre a pu écrire ce numéro sur sa fiche : son refus n'arrête pas les codes de tous.
    if (!email && !recoitSurWhatsapp(outils, p)) {
      arrete = true;
      continue;
    }
    const a = email || numero;
    const envoi = envois.get(a) ?? {
      canal: email ? 'email' : 'whatsapp',
      a,
      donnees: { uids: [], groupeId, contact: a },
    };
    envoi.donnees.uids.push(p.id);
    envois.set(a, envoi);
  }
  if (arrete && !envois.size) {
    throw new Refus(
      403,
      'stop',
      'Vous avez arrêté nos messages WhatsApp : touchez plutôt « Mot de passe oublié » sur la page de connexion.',
    );
  }
  return [...envois.values()];
}

/** « k•••@exemple.sn » : assez pour savoir quelle boite ouvrir. */
export const masquerEmail = (email: string): string => email.replace(/^(.)[^@]*/, '$1•••');

/** « •• ••• •• 67 ». */
export const masquerTel = (personne: Membre): string =>
  telAffiche(personne).replace(/\d(?=(\D*\d){2})/g, '•');
