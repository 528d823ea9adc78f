// Le lien d'invitation d'un groupe : durée, places, contrôles de la personne qui s'inscrit, message.
import { heureCourte, jourEtMois } from '../mois/dates-fr.ts';
import type { LienAdhesion } from '../enregistrements.ts';
import { ressembleIdentifiant } from './inscription.ts';
import { joursAvant, dateIso } from '../mois/mois.ts';
import { DOMAINE_INTERNE } from '../produit.ts';
import { longueurNationale } from '../personnes/telephone.ts';
import { heureJuste } from '../mois/heure-juste.ts';
import { HEURE_MS } from '../mois/durees.ts';

export interface DureeLien {
  /** Heures. */
  h: number;
  l: string;
}

/**
 * The closed set of durations: dureeValide turns anything else into the default. Removing an entry
 * also changes how existing links of that length are read back by dureeDuLien.
 */
export const DUREES_LIEN: readonly DureeLien[] = [
  { h: 1, l: '1 heure' },
  { h: 6, l: '6 heures' },
  { h: 12, l: '12 heures' },
  { h: 24, l: '24 heures' },
  { h: 72, l: '3 jours' },
  { h: 168, l: '7 jours' },
];
/**
 * Must stay one of the values in DUREES_LIEN, or libelleDuree would return an empty label for it.
 */
export const DUREE_DEFAUT = 12;
const PLAFOND_DEFAUT = 50;
export const PLAFOND_MAX = 500;

export const MESSAGE_NUMERO_PRIS =
  'Ce numéro a déjà un compte dans ce groupe : connectez-vous, ou utilisez « Mot de passe oublié ».';
/** Parti, désactivé ou pas encore accepté, il ne peut pas entrer de lui-même. */
export const MESSAGE_COMPTE_FERME =
  'Vous avez déjà un compte dans ce groupe, qui n’est pas ouvert : demandez à un responsable du groupe de vous y faire entrer.';
export const MESSAGE_EMAIL_PRIS =
  'Cet e-mail a déjà un compte dans ce groupe : connectez-vous, ou utilisez « Mot de passe oublié ».';

const MINUTE = 60_000;

// ——— Le lien

/** Nombre de comptes que le lien pourra créer, lu d'un champ de saisie. */
export function plafondInscrits(saisie?: string | number | null): number {
  const texte = String(saisie ?? '').trim();
  // Blank text is set apart because Number('') is 0, not NaN. Both end at the default, since NaN
  // >= 1 is false.
  const nombre = texte ? Math.round(Number(texte)) : NaN;
  return nombre >= 1 ? Math.min(nombre, PLAFOND_MAX) : PLAFOND_DEFAUT;
}

/**
 * Accepts numeric text as well, so '72' gives 72; null becomes 0, matches nothing and gives 12.
 */
export function dureeValide(heures: unknown): number {
  return DUREES_LIEN.find(({ h }) => h === Number(heures))?.h ?? DUREE_DEFAUT;
}

export function libelleDuree(heures: number): string {
  return DUREES_LIEN.find(({ h }) => h === heures)?.l ?? '';
}

export function dureeDuLien(lien?: LienAdhesion | null): number {
  if (!lien?.creeMs || !lien.expireMs) return DUREE_DEFAUT;
  // Rounding to the whole hour absorbs small gaps between the two timestamps: 6 h and 2 s still
  // reads as 6. A span that rounds to 5 is not offered and gives 12.
  return dureeValide(Math.round((lien.expireMs - lien.creeMs) / HEURE_MS));
}

export function lienActif(lien?: LienAdhesion | null, maintenant = heureJuste()): boolean {
  // The deadline itself is already too late. Only the boolean true counts, and a missing expireMs
  // becomes NaN, which fails the comparison.
  return lien?.actif === true && Number(lien.expireMs) > maintenant;
}

export function placesLien(lien?: LienAdhesion | null): {
  inscrits: number;
  plafond: number;
  restantes: number;
} {
  // Missing or unreadable counts become 0 and negative ones are raised to 0, so they cannot add
  // places.
  const inscrits = Math.max(0, Number(lien?.inscrits) || 0);
  // A ceiling of 0 is treated like a missing one and gives 50.
  const plafond = Number(lien?.plafond) || PLAFOND_DEFAUT;
  // Clamped because the count may exceed the ceiling: 60 registered for 50 places leaves 0, not
  // -10.
  return { inscrits, plafond, restantes: Math.max(0, plafond - inscrits) };
}

/** Le jeton que porte la fin de l'adresse ; vide s'il est incomplet. */
export function jetonLien(fragment?: string | null): string {
  const jeton = (fragment ?? '').trim().replace(/^#/, '');
  // Both ends are anchored, so a link cut short or with extra characters gives an empty string
  // rather than a partial token.
  return /^[A-Za-z0-9]{10,40}\.[\w-]{43}$/.test(jeton) ? jeton : '';
}

// ——— La personne qui s'inscrit

const chiffres = (texte: string): string => texte.replace(/\D/g, '');
/**
 * Drops the leading 0 of national dialling, so '0701234567' and '70 123 45 67' both become
 * '701234567'.
 */
const sansZeros = (texte: string): string => chiffres(texte).replace(/^0+/, '');

/** Le premier défaut de la saisie ; vide quand elle convient. L'e-mail est facultatif. */
export function verifierAdhesion(saisie: { nom: string; tel: string; email: string }): string {
  // Inner runs of spaces are collapsed before the length test, so padding cannot make a one-letter
  // name pass.
  const nom = saisie.nom.trim().replace(/\s+/g, ' ');
  if (nom.length < 2) return 'Indiquez votre prénom et votre nom.';
  if (ressembleIdentifiant(nom)) {
    return 'Indiquez votre vrai prénom et votre vrai nom (pas une adresse e-mail).';
  }
  if (/[<>"`]/.test(nom)) return 'Le nom ne peut pas contenir < > " ou `.';
  // Only a lower bound, counted without leading zeros: '0001234' leaves 4 digits and is refused.
  // The exact length depends on the country code, which is not part of this input; cleTelephone
  // checks it.
  if (sansZeros(saisie.tel).length < 6) return 'Indiquez votre numéro WhatsApp.';
  return !saisie.email.trim() || emailNormalise(saisie.email) ? '' : 'Adresse e-mail invalide.';
}

/** Deux saisies du même numéro ont la même clé ; vide tant que le numéro n'est pas entier. */
export function cleTelephone(tel: string, indicatif: string, souple = false): string {
  const code = chiffres(indicatif);
  const numero = sansZeros(tel);
  // When a length is known for the country code, it must match exactly and `souple` is ignored.
  // Otherwise only the lenient mode accepts a number, from 7 to 14 digits.
  const longueur = longueurNationale(code);
  const entier = longueur
    ? numero.length === longueur
    : souple && numero.length >= 7 && numero.length <= 14;
  // The country code keeps equal national numbers from different countries apart. An empty result
  // must not be compared as a key, since all incomplete numbers share it.
  return entier ? `${code}|${numero}` : '';
}

/**
 * Serves both as validator and normaliser: an empty string means refused, so callers must test the
 * result before using it.
 */
export function emailNormalise(texte: string): string {
  const email = texte.trim().toLowerCase();
  // The pattern lists only lower-case letters, so it relies on the conversion just above.
  const forme = /^[a-z\d._%+-]{1,64}@[a-z\d.-]{1,190}\.[a-z]{2,24}$/.test(email);
  // Addresses on the internal domain are refused even when well formed.
  return forme && !email.endsWith(`@${DOMAINE_INTERNE}`) ? email : '';
}

// ——— Le temps qui reste

/** « 7 j », « 1 j 3 h », « 1 h 05 », « 5 min ». */
export function tempsRestant(ms: number): string {
  if (ms <= 0) return 'expiré';
  // Rounded down, so the text never promises more time than is left: 59,999 ms is 0 minutes and
  // gets its own wording.
  const minutes = Math.floor(ms / MINUTE);
  if (minutes < 1) return "moins d'une minute";
  const heures = Math.floor(minutes / 60);
  if (heures < 1) return `${minutes} min`;
  if (heures < 24) {
    // Minutes are padded to two digits and left out when zero: 65 minutes gives "1 h 05", 60 gives
    // "1 h".
    const reste = minutes % 60;
    return `${heures} h${reste ? ` ${String(reste).padStart(2, '0')}` : ''}`;
  }
  // From one day up, minutes are dropped: 25 h 59 min reads "1 j 1 h".
  const reste = heures % 24;
  return `${Math.floor(heures / 24)} j${reste ? ` ${reste} h` : ''}`;
}

/** « aujourd'hui à 14:30 », « demain à 14:30 », « le 5 mars à 14:30 ». */
export function echeanceTexte(expireMs: number, maintenant = heureJuste()): string {
  const fin = new Date(expireMs);
  // Compares calendar dates rather than elapsed hours, so a link ending shortly after midnight is
  // due tomorrow even if that is minutes away.
  const jours = joursAvant({ date: dateIso(fin) }, new Date(maintenant));
  const jour = jours === 0 ? "aujourd'hui" : jours === 1 ? 'demain' : `le ${jourEtMois(fin)}`;
  return `${jour} à ${heureCourte(fin)}`;
}

export function messageInvitation(
  groupe: string | null | undefined,
  lien: string,
  expireMs: number,
  maintenant = heureJuste(),
): string {
  // A null, empty or blank group name falls back to a generic one, so the quotation marks are
  // never left empty.
  const nom = groupe?.trim() || 'notre groupe';
  return (
    `Bonjour ! Devenez membre de «\u00a0${nom}\u00a0» sur Wonsara, l'application de nos cotisations : ${lien}\n` +
    'Indiquez votre nom et votre numéro WhatsApp : vous recevrez un code pour créer votre compte. ' +
    `Ce lien expire ${echeanceTexte(expireMs, maintenant)}.`
  );
}
