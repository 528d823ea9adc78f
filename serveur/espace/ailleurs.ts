// Le compte qu'une personne dit avoir dans un autre groupe : le trouver, et prouver qu'il est à elle.
import type { Champs } from '../../commun/regles/documents.ts';
import type { Groupe, Membre } from '../../commun/regles/enregistrements.ts';
import { parentDe } from '../../commun/regles/personnes/lies.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { contactsOuvrants } from '../../commun/regles/personnes/nomination.ts';
import { INDICATIF_DEFAUT, telEtIndicatif } from '../../commun/regles/personnes/telephone.ts';
import { whatsappStoppe } from '../../commun/regles/messages/whatsapp.ts';
import { estArchive, groupeParCode, lireGroupe, personnesDuGroupe } from '../annuaire.ts';
import { Appelant } from '../appelant.ts';
import type { CodeAEnvoyer } from '../codes-envoyes.ts';
import { connecte, type Appel, type Outils } from '../fonction.ts';
import { noterInconnu, verifierQuestions } from '../freins.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { contactsProuves, ouvrentCompte } from '../mdp/contacts.ts';
import { attendPremierMdp } from '../mdp/poser.ts';
import { lirePersonne, masquerEmail, masquerTel, retrouver } from '../mdp/retrouver.ts';
import { interdit, Refus } from '../refus.ts';
import { sceauJuste, sceller } from '../sceau.ts';
import { estSimpleMembre } from '../simple-membre.ts';
import { comptesDe } from './personne.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';

export interface Ailleurs {
  groupe: Groupe;
  par: 'email' | 'tel';
  /** Ceux que l'on joint là ; le plus probable d'abord, une famille partage souvent un numéro. */
  personnes: [Membre, ...Membre[]];
}

/** Le compte que désigne la demande ; `ici` : celui auquel il sera relié, `sauf` : jamais ceux-là. */
export function trouverAilleurs(
  appel: Appel,
  ici: string,
  sauf: ReadonlySet<string> = new Set(),
): Ailleurs | null {
  const { magasin, corps } = appel;
  // Connectée, la personne répond de ses questions ; son adresse est aussi celle de tout un quartier.
  const questions = { limiteur: appel.limiteur, origine: connecte(appel).uid };
  verifierQuestions(questions);
  const groupe = groupeParCode(magasin, texte(corps, 'code'));
  const saisie = texte(corps, 'identifiant').trim();
  const par = saisie.includes('@') ? 'email' : 'tel';
  const contact: Champs =
    par === 'email' ? { email: saisie } : telEtIndicatif(saisie, INDICATIF_DEFAUT);
  const ouvert = groupe && !estArchive(groupe);
  const siens = comptesDe(appel, ici);
  const nom = (p: Membre) => normaliserRecherche(nomComplet(p));
  const nomIci = nom(lirePersonne(magasin, ici).fiche);
  const rang = (p: Membre) => (siens.has(p.id) ? 0 : nom(p) === nomIci ? 1 : 2);
  const [premiere, ...autres] = (ouvert ? retrouver(appel, groupe, contact) : [])
    .filter((p) => !sauf.has(p.id))
    .sort((a, b) => rang(a) - rang(b));
  if (!groupe || !premiere) {
    noterInconnu(questions);
    return null;
  }
  return { groupe, par, personnes: [premiere, ...autres] };
}

export const aucunCompte = () =>
  new Refus(404, 'aucun-compte', 'Aucun compte avec ce numéro ou cet e-mail dans ce groupe.');

/** La personne reliée pour qui l'on agit : un simple membre, que le groupe a confié à l'appelant. */
export function exigerPersonneLiee(appel: Appel, moi: Appelant, uid: string): void {
  const { magasin } = appel;
  const groupeId = texte(magasin.champs('members', uid) ?? {}, 'groupeId');
  const siens = moi.actif && moi.estDe(groupeId);
  const personnes = siens ? personnesDuGroupe(magasin, lireGroupe(magasin, groupeId)) : [];
  const parent = parentDe({ id: uid }, personnes);
  const confie = parent?.id === moi.uid || parent?.adminId === moi.uid;
  const { actif } = Appelant.titulaire(magasin, uid);
  if (!confie || !actif) throw interdit('Cette personne n’est pas reliée à votre compte');
  // Qui la relierait à son compte y entrerait avant elle, avec le rôle qu'elle vient de recevoir.
  if (!estSimpleMembre(magasin, uid)) {
    throw interdit('Cette personne est responsable du groupe : elle relie ses groupes elle-même.');
  }
  // Nommée, ou son compte rendu par un autre numéro : elle seule entre, par le contact confirmé.
  if (lirePersonne(magasin, uid).fiche.contactConfirme) {
    throw interdit('Cette personne entre d’abord elle-même, puis relie ses groupes.');
  }
}

// ——— Prouver

/**
 * Un compte jamais ouvert n'a pas de mot de passe à demander : il faut que la personne ait déjà reçu
 * un code au numéro ou à l'adresse que les deux fiches partagent. Un numéro change de mains : celui d'un
 * responsable se prouve de nouveau.
 */
export function dejaProuve(appel: Appel, moi: Appelant, cible: Membre): boolean {
  const { magasin } = appel;
  const prouves = [...comptesDe(appel, moi.uid)].flatMap((uid) => contactsProuves(magasin, uid));
  const miens = ouvrentCompte(lirePersonne(magasin, moi.uid).fiche);
  const partages = ouvrentCompte(cible).filter((c) => miens.includes(c) && prouves.includes(c));
  const jamaisOuvert = attendPremierMdp(appel, cible.id) && !estRelie(appel, cible);
  return jamaisOuvert && estSimpleMembre(magasin, cible.id) && partages.length > 0;
}

export const estRelie = ({ comptes }: Pick<Outils, 'comptes'>, { id }: Membre): boolean =>
  comptes.delaPersonne(id).length > 1;

export const dejaRelie = () =>
  new Refus(
    409,
    'cible-reliee',
    'Ce compte est déjà relié à d’autres groupes : indiquez son mot de passe.',
  );

/** Où envoyer le code de ce compte, et comment le dire sans tout montrer. */
export function canalDe(
  cible: Membre,
  par: string,
): Pick<CodeAEnvoyer, 'canal' | 'a'> & { vers: string } {
  const { numero, email } = contactsOuvrants(cible);
  // Nommée par l'un, elle n'a de code que là, quel que soit celui qu'elle tape.
  const parNumero = par !== 'email' || (!email && !!cible.contactEcarte);
  if (parNumero && numero && !whatsappStoppe(cible.whatsapp)) {
    return { canal: 'whatsapp', a: numero, vers: masquerTel(cible) };
  }
  if (email) return { canal: 'email', a: email, vers: masquerEmail(email) };
  const suite = 'indiquez le mot de passe de ce compte.';
  if (par === 'email') {
    throw new Refus(409, 'sans-email', `Ce compte n’a pas d’e-mail : ${suite}`);
  }
  throw numero
    ? new Refus(409, 'canal-indisponible', `Ce numéro ne reçoit plus nos messages : ${suite}`)
    : new Refus(409, 'sans-tel', `Ce compte n’a pas de numéro : ${suite}`);
}

const USAGE_PREUVE = 'relier';
const VIE_PREUVE_MS = 30 * 60_000;

/**
 * Chaque valeur garde ses bornes : une preuve faite pour deux comptes n'en relie pas deux autres. Le
 * numéro ou l'adresse où le code est arrivé ne prouve plus rien une fois changé.
 */
const aSceller = (magasin: Magasin, { uid }: Appelant, cible: string, jusqua: string) =>
  JSON.stringify([uid, cible, jusqua, ouvrentCompte(lirePersonne(magasin, cible).fiche)]);

/** Parti avant que la personne soit nommée, ou que son numéro change, un code juste n'ouvre plus son compte. */
export function exigerEncoreOuvrant(cible: Membre, contact: string): void {
  if (!ouvrentCompte(cible).includes(contact)) throw preuvePerimee();
}

/** Un code juste a montré que ce compte est à l'appelant : de quoi le rappeler en confirmant. */
export function prouver({ magasin, horloge }: Appel, moi: Appelant, cible: string): string {
  const jusqua = horloge.maintenant() + VIE_PREUVE_MS;
  const sceau = sceller(magasin, USAGE_PREUVE, aSceller(magasin, moi, cible, String(jusqua)));
  return `${jusqua}.${cible}.${sceau}`;
}

export function lirePreuve({ magasin, horloge }: Appel, moi: Appelant, preuve: string): string {
  const [jusqua = '', cible = '', sceau = ''] = preuve.split('.');
  const juste = sceauJuste(magasin, USAGE_PREUVE, aSceller(magasin, moi, cible, jusqua), sceau);
  if (juste && Number(jusqua) > horloge.maintenant()) return cible;
  throw preuvePerimee();
}

const preuvePerimee = () =>
  new Refus(403, 'preuve', 'Trop de temps a passé : demandez un nouveau code.');
