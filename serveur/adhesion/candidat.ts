// La personne qui s'inscrit par un lien d'invitation : ce qu'elle a tapé, ce qu'elle a prouvé, sa fiche.
import type { Champs } from '../../commun/regles/documents.ts';
import type { Groupe, Membre } from '../../commun/regles/enregistrements.ts';
import {
  adresseInterneAleatoire,
  prochainMatricule,
} from '../../commun/regles/personnes/identite.ts';
import {
  emailNormalise,
  MESSAGE_COMPTE_FERME,
  MESSAGE_EMAIL_PRIS,
  MESSAGE_NUMERO_PRIS,
  verifierAdhesion,
} from '../../commun/regles/acces/invitation.ts';
import {
  erreurTelephone,
  numeroComplet,
  telEtIndicatif,
} from '../../commun/regles/personnes/telephone.ts';
import {
  accordWhatsappProfil,
  recusOuRappelsWhatsapp,
} from '../../commun/regles/messages/whatsapp.ts';
import { personnesDuGroupe } from '../annuaire.ts';
import { typeDuGroupe } from '../code-groupe.ts';
import { refusDEntrer } from '../connexion.ts';
import type { Outils } from '../fonction.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';
import { sceauJuste, sceller } from '../sceau.ts';

/**
 * `lireCandidat` builds it from checked input. The searches below compare `email` as it stands, so
 * it must already be trimmed and in lower case; it may be empty.
 */
export interface Candidat {
  /** Prénom et nom ensemble. */
  prenom: string;
  tel: string;
  indicatif: string;
  email: string;
}

const USAGE = 'adhesion-numero';
/**
 * Thirty minutes, in milliseconds, to finish joining once the number is proved.
 */
const VIE_PREUVE_MS = 30 * 60_000;
const LONGUEUR_NOM = 80;

/**
 * Runs of spaces become one, and a name beyond 80 characters is cut, not refused. The first error
 * found is the one thrown, with status 400. The email is checked as typed, and normalised only on
 * the way out.
 */
export function lireCandidat(corps: Champs): Candidat {
  const prenom = texte(corps, 'prenom').trim().replace(/\s+/g, ' ').slice(0, LONGUEUR_NOM);
  const numero = telEtIndicatif(texte(corps, 'tel'), texte(corps, 'indicatif'));
  const email = texte(corps, 'email');
  const erreur =
    verifierAdhesion({ nom: prenom, tel: numero.tel, email }) ||
    erreurTelephone(numero.tel, numero.indicatif);
  if (erreur) throw new Refus(400, 'saisie', erreur);
  return { prenom, ...numero, email: emailNormalise(email) };
}

// ——— Déjà du groupe ?

/** Quelqu'un du groupe à qui va ce champ ; un compte supprimé a rendu son numéro et son adresse. */
const trouver = (magasin: Magasin, groupe: Groupe, convient: (p: Membre) => boolean) =>
  personnesDuGroupe(magasin, groupe).find(
    (p) => !p.supprime && !p.suppressionCompte && convient(p),
  );

/**
 * Compares full numbers, prefix included. An empty one finds nobody, otherwise a candidate without
 * a number could match a record that has none.
 */
export function parNumero(
  magasin: Magasin,
  groupe: Groupe,
  candidat: Pick<Candidat, 'tel' | 'indicatif'>,
): Membre | undefined {
  const numero = numeroComplet(candidat);
  return numero ? trouver(magasin, groupe, (p) => numeroComplet(p) === numero) : undefined;
}

/**
 * Only the stored address is trimmed and lowered here; the caller gives its own in that form. An
 * empty address matches nobody.
 */
export function parEmail(magasin: Magasin, groupe: Groupe, email: string): Membre | undefined {
  return email
    ? trouver(magasin, groupe, (p) => p.email?.trim().toLowerCase() === email)
    : undefined;
}

/**
 * The number is tested before the email: if both are taken, the answer is `deja-membre`. When
 * `refusDEntrer` objects to the person found, the message changes but the code stays the same.
 */
export function exigerLibre(
  { magasin, comptes }: Pick<Outils, 'magasin' | 'comptes'>,
  groupe: Groupe,
  candidat: Candidat,
): void {
  const refuser = (personne: Membre | undefined, code: string, pris: string) => {
    if (!personne) return;
    throw new Refus(409, code, refusDEntrer(comptes, personne) ? MESSAGE_COMPTE_FERME : pris);
  };
  refuser(parNumero(magasin, groupe, candidat), 'deja-membre', MESSAGE_NUMERO_PRIS);
  refuser(parEmail(magasin, groupe, candidat.email), 'email-pris', MESSAGE_EMAIL_PRIS);
}

// ——— La preuve du numéro

const aSceller = (lienId: string, candidat: Candidat, jusqua: string) =>
  [lienId, numeroComplet(candidat), jusqua].join(' ');

/** Ce numéro a reçu un code par ce lien : de quoi le rappeler à l'inscription. */
export function prouver({ magasin, horloge }: Outils, lienId: string, candidat: Candidat): string {
  // The proof is the expiry, a dot, then the seal. At 1,000,000 ms it starts with `2800000.`. The
  // expiry stays readable, but the seal covers it along with the link and the number; name and
  // email are left out, so they may still change.
  const jusqua = String(horloge.maintenant() + VIE_PREUVE_MS);
  return `${jusqua}.${sceller(magasin, USAGE, aSceller(lienId, candidat, jusqua))}`;
}

/**
 * Seals again what the candidate sends now, so a proof made for another number or another link
 * fails. Missing parts become empty strings and end in the same 403. At the exact expiry time the
 * proof is already over.
 */
export function exigerPreuve(
  { magasin, horloge }: Outils,
  lienId: string,
  candidat: Candidat,
  preuve: string,
): void {
  const [jusqua = '', sceau = ''] = preuve.split('.');
  const juste = sceauJuste(magasin, USAGE, aSceller(lienId, candidat, jusqua), sceau);
  if (juste && Number(jusqua) > horloge.maintenant()) return;
  throw new Refus(403, 'preuve', 'Votre numéro doit être vérifié : demandez un nouveau code.');
}

// ——— Sa fiche

/** La fiche d'un nouveau membre, comme la crée un responsable ; son montant reste à fixer. */
export function ficheDuCandidat(
  magasin: Magasin,
  groupe: Groupe,
  candidat: Candidat,
  { verifie, whatsapp, le }: { verifie: boolean; whatsapp: boolean; le: number },
): Champs {
  const personnes = personnesDuGroupe(magasin, groupe);
  // A record without `supprime` counts as present, since only a strict `true` puts its number in
  // the second list.
  const matricules = (supprime: boolean) =>
    personnes.filter((p) => (p.supprime === true) === supprime).map((p) => p.matricule);
  const { tontine } = typeDuGroupe(magasin, groupe.type).fonctions;
  // The candidate is spread first, so the keys below win over it. `nom` stays empty because
  // `prenom` holds the whole name. With `verifie` false, the record is inactive and carries
  // `adhesionAttente` with its time; with true, it is active and that key is absent.
  return {
    ...candidat,
    groupeId: groupe.id,
    nom: '',
    matricule: prochainMatricule(matricules(false), matricules(true)),
    identifiant: '',
    photo: null,
    emailAuth: adresseInterneAleatoire(),
    montant: 0,
    anciennete: 0,
    commissions: [],
    lies: [],
    // Dans une tontine, chacun voit les comptes.
    profil: tontine ? 'superviseur' : 'membre',
    actif: verifie,
    ...(verifie ? {} : { adhesionAttente: { le } }),
    ...(recusOuRappelsWhatsapp(groupe.whatsapp) && {
      whatsapp: accordWhatsappProfil(whatsapp, le),
    }),
    mdpProvisoire: false,
    mdpMajLe: le,
  };
}
