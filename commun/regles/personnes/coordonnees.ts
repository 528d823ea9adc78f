// L'adresse et le numéro qui ouvrent le compte d'une personne : proposés par un autre, elle les confirme.
import type { ContactEnAttente, Membre } from '../enregistrements.ts';
import { INDICATIF_DEFAUT } from './telephone.ts';
import { heureJuste } from '../mois/heure-juste.ts';

export type ChampContact = 'email' | 'tel';
type Fiche = Partial<Membre> | null | undefined;

/** Un changement qui attend la personne, tel qu'il se lit. */
export interface ChangementEnAttente {
  champ: ChampContact;
  id: string;
  /** La nouvelle adresse, ou le nouveau numéro avec son indicatif ; vide : à retirer. */
  valeur: string;
  parNom: string;
  parRole: string;
  leMs: number;
  expireMs: number;
}

/** Le numéro avec son indicatif ; celui qui le porte déjà reste tel quel. */
export function telAvecIndicatif(
  indicatif: string | null | undefined,
  tel: string | null | undefined,
): string {
  if (!tel || /^(\+|00)/.test(tel)) return tel ?? '';
  return `+${String(indicatif ?? '').replace(/\D/g, '') || INDICATIF_DEFAUT} ${tel}`;
}

const texte = (valeur: unknown): string => (typeof valeur === 'string' ? valeur : '');

export function changementEnAttente(
  fiche: Fiche,
  champ: ChampContact,
  maintenant = heureJuste(),
): ChangementEnAttente | null {
  const attente: ContactEnAttente =
    fiche?.[champ === 'email' ? 'emailAttente' : 'telAttente'] ?? {};
  const { id, leMs = 0, expireMs, indicatif } = attente;
  const valeur = attente[champ];
  if (!texte(id) || typeof valeur !== 'string') return null;
  if (typeof expireMs !== 'number' || expireMs <= maintenant) return null;
  return {
    champ,
    id: texte(id),
    leMs,
    expireMs,
    valeur: champ === 'email' ? valeur : telAvecIndicatif(indicatif, valeur),
    parNom: texte(attente.parNom),
    parRole: texte(attente.parRole),
  };
}

/** L'adresse d'abord. */
export function changementsEnAttente(
  fiche: Fiche,
  maintenant = heureJuste(),
): ChangementEnAttente[] {
  return (['email', 'tel'] as const)
    .map((champ) => changementEnAttente(fiche, champ, maintenant))
    .filter((changement) => changement !== null);
}

/**
 * Une fois son mot de passe choisi, la personne confirme ; un premier numéro, lui, s'ajoute, sauf à un
 * administrateur : il ouvrirait l'accès à tout.
 */
export function confirmationRequise(
  fiche: Fiche,
  soi: boolean,
  champ: ChampContact = 'email',
): boolean {
  if (!fiche || soi || fiche.mdpProvisoire === true) return false;
  return champ === 'email' || fiche.profil === 'admin' || /\d/.test(fiche.tel ?? '');
}

/** « 23 h 40 », ou « demain à 9 h 05 ». */
function echeance(expireMs: number, maintenant: number): string {
  const date = new Date(expireMs);
  const minutes = String(date.getMinutes()).padStart(2, '0');
  const heure = `${date.getHours()}\u00a0h\u00a0${minutes}`;
  const memeJour = date.toDateString() === new Date(maintenant).toDateString();
  return memeJour ? heure : `demain à\u00a0${heure}`;
}

/** Ce que voit le responsable qui attend la réponse. */
export function affichageAttente(
  { champ, valeur, expireMs }: ChangementEnAttente,
  prenom: string,
  maintenant = heureJuste(),
): { valeur: string; suite: string } {
  const retire = champ === 'email' ? 'Adresse retirée' : 'Numéro retiré';
  const qui = prenom || 'Le titulaire';
  return {
    valeur: valeur || retire,
    suite: `${qui} doit confirmer avant ${echeance(expireMs, maintenant)}.`,
  };
}

/** Ce que le changement remplacerait. */
export const valeurActuelle = (fiche: Fiche, champ: ChampContact): string =>
  champ === 'email' ? (fiche?.email ?? '') : telAvecIndicatif(fiche?.indicatif, fiche?.tel);

const MOTS = {
  email: {
    nom: 'adresse e-mail',
    court: 'adresse',
    le: "l'adresse",
    sert: 'Elle sert à vous connecter et à retrouver votre mot de passe.',
  },
  tel: {
    nom: 'numéro de téléphone',
    court: 'numéro',
    le: 'le numéro',
    sert: 'Il sert à vous connecter et à recevoir vos codes.',
  },
} as const;

/** La question posée à la personne. */
export function texteDemandeTitulaire(
  { champ, valeur, parNom, parRole, expireMs }: ChangementEnAttente,
  actuelle: string,
  maintenant = heureJuste(),
): { titre: string; texte: string; suite: string } {
  const mots = MOTS[champ];
  const auteur = `${parNom.trim() || 'Un responsable du groupe'}${parRole && ` (${parRole})`}`;
  const remplacer = `remplacer votre ${mots.court} ${actuelle} par ${valeur}`;
  const ajouter = `ajouter ${mots.le} ${valeur} à votre compte`;
  const retirer = `retirer ${mots.le} ${actuelle} de votre compte`;
  const quoi = valeur ? (actuelle ? remplacer : ajouter) : retirer;
  return {
    titre: `${valeur ? 'Changer' : 'Retirer'} votre ${mots.nom}\u00a0?`,
    texte: `${auteur} veut ${quoi}.`,
    suite: `${mots.sert} Sans réponse avant ${echeance(expireMs, maintenant)}, rien ne change.`,
  };
}

const GESTE_MS = 120_000;

/** Le changement que la personne vient de confirmer par le bouton de sa notification ; vide sinon. */
export function jetonConfirmation(geste: unknown, maintenant = heureJuste()): string {
  const { action, url, t } = (geste ?? {}) as { action?: unknown; url?: unknown; t?: unknown };
  const age = maintenant - Number(t);
  if (action !== 'confirmer' || typeof url !== 'string' || !(age >= 0 && age < GESTE_MS)) return '';
  const [, recherche = ''] = url.split('#')[0]!.split('?');
  const id = new URLSearchParams(recherche).get('confirmer') ?? '';
  return /^[A-Za-z0-9]{10,40}$/.test(id) ? id : '';
}
