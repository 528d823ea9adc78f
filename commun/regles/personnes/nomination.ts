// Qui monte en responsabilité repart à neuf : un autre a pu tenir son compte, ou écrire sur sa fiche un
// numéro qui n'est pas le sien. Il entre par le contact que l'administrateur confirme.
import type { Membre } from '../enregistrements.ts';
import { whatsappStoppe } from '../messages/whatsapp.ts';
import { gereCommeMembre, profilNormalise, type Profil } from './membres.ts';
import { numeroComplet } from './telephone.ts';

export type Responsable = Exclude<Profil, 'membre'>;

const RANGS: Readonly<Record<Profil, number>> = {
  membre: 0,
  superviseur: 1,
  tresorier: 2,
  admin: 3,
};

const rang = (profil: string | undefined, tontine: boolean): number =>
  gereCommeMembre(profil, tontine) ? 0 : RANGS[profilNormalise({ profil: profil ?? '' })];

/** `tontine` : chacun y est superviseur, et ne monte qu'en devenant trésorier ou administrateur. */
export const monte = (avant: string | undefined, apres: string, tontine: boolean): boolean =>
  rang(apres, tontine) > rang(avant, tontine);

// ——— Ce qui ouvre son compte

type Contacts = Pick<Membre, 'tel' | 'indicatif' | 'email' | 'contactEcarte'>;

export const emailDe = ({ email }: Pick<Membre, 'email'>): string =>
  (email ?? '').trim().toLowerCase();

/** Le numéro et l'adresse d'une fiche, écrits comme ceux où partent les codes. */
export const contactsDe = (fiche: Contacts): string[] =>
  [numeroComplet(fiche), emailDe(fiche)].filter(Boolean);

/** Ce que sa nomination écrit sur sa fiche : il entrera par le contact confirmé, l'autre est écarté. */
export const contactsNommes = (fiche: Contacts, contactConfirme: string) => ({
  contactConfirme,
  contactEcarte: contactsDe(fiche).find((contact) => contact !== contactConfirme) ?? '',
});

/** Le numéro et l'adresse qui ouvrent ce compte ; vide : il n'y en a pas, ou sa nomination l'a écarté. */
export function contactsOuvrants(fiche: Contacts): { numero: string; email: string } {
  const ouvrant = (contact: string) => (contact === fiche.contactEcarte ? '' : contact);
  return { numero: ouvrant(numeroComplet(fiche)), email: ouvrant(emailDe(fiche)) };
}

export interface ContactAConfirmer {
  champ: 'tel' | 'email';
  /** Le numéro complet, ou l'adresse : ce que la nomination envoie. */
  valeur: string;
}

/**
 * Par où entrera cette personne une fois nommée : son numéro, sinon son adresse. Les codes d'un
 * administrateur partent sur WhatsApp : celui qui a refusé nos messages a les siens par e-mail.
 */
export function contactAConfirmer(
  fiche: Membre,
  profil: string,
  sansWhatsapp = false,
): ContactAConfirmer | null {
  const [numero, email] = [numeroComplet(fiche), emailDe(fiche)];
  const joignable = !sansWhatsapp && !(profil === 'admin' && whatsappStoppe(fiche.whatsapp));
  if (numero && joignable) return { champ: 'tel', valeur: numero };
  return email ? { champ: 'email', valeur: email } : null;
}

// ——— Sa première entrée

/** Par où entre celui qui était parti : tout le groupe connaît le mot de passe de départ. */
export const mdpAuRetour = ({ profil }: Membre, tontine: boolean): string =>
  gereCommeMembre(profil, tontine)
    ? 'avec le mot de passe par défaut du groupe (à changer à sa connexion)'
    : 'et choisit un nouveau mot de passe par le message que vous lui enverrez de sa fiche';

/**
 * Ce qu'un message sans lien personnel dit à qui n'a pas choisi son mot de passe : celui de départ, que
 * tout le groupe connaît, ou « Mot de passe oublié » pour un responsable. Nommé, puis redevenu membre
 * avant d'entrer, il n'a plus celui de départ.
 */
export const premierMdp = (
  { profil, contactConfirme }: Membre,
  tontine: boolean,
): 'départ' | 'oubli' =>
  gereCommeMembre(profil, tontine) && !contactConfirme ? 'départ' : 'oubli';

/** Le lien d'un responsable nommé attend qu'il lise son message. */
export const vieDuLien = ({ contactConfirme }: Pick<Membre, 'contactConfirme'>): number =>
  contactConfirme ? 72 : 6;

/**
 * Ce qu'un responsable envoie à qui n'a pas encore choisi son mot de passe : un lien à son numéro, ou sa
 * fiche, qui lui dit d'entrer par « Mot de passe oublié ». `null` : il l'a choisi.
 */
export function premierAcces(fiche: Membre, tontine: boolean): 'lien' | 'fiche' | null {
  if (fiche.mdpProvisoire !== true) return null;
  const { numero, email } = contactsOuvrants(fiche);
  if (fiche.profil === 'admin') return 'fiche';
  return numero || !email || premierMdp(fiche, tontine) === 'départ' ? 'lien' : 'fiche';
}
