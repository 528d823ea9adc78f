// Ce que partagent les écrans d'accès : matricule du groupe, essais manqués, liens de connexion.

/** L'accès rapide gardé sur l'appareil : de quoi préremplir la connexion, et le choix du membre. */
export interface AccesRapide {
  /** En millisecondes. */
  le?: number;
  uid?: string;
  code?: string;
  identifiant?: string;
  /** Vrai : le membre l'a accepté ici ; faux : il l'a refusé. */
  rapide?: boolean;
  /** Écrit à la connexion d'un responsable. */
  gestion?: boolean;
}

/** Ce qui se tape pour dire qui l'on est. */
export interface SaisieConnexion {
  /** Matricule du groupe. */
  code: string;
  identifiant: string;
}

// ——— Matricule du groupe

const lettresEtChiffres = (texte: string): string => texte.toUpperCase().replace(/[^A-Z0-9]/g, '');

/** « dah7k3m » s'écrit « DAH-7K3M » ; ce qui ne peut pas entrer dans un matricule tombe. */
export function formaterCode(texte?: string | null): string {
  const net = lettresEtChiffres(texte ?? '');
  const prefixe = net.slice(0, 3).replace(/\d/g, '');
  return prefixe.length === 3 ? `${prefixe}-${net.slice(3, 7)}` : prefixe;
}

/** Met en forme pendant la frappe ; le curseur reste entre les mêmes caractères. */
export function formaterCodeSaisi(
  texte: string,
  curseur: number | null | undefined,
  avant: string,
): { valeur: string; curseur: number } {
  let devant = lettresEtChiffres(texte.slice(0, curseur ?? texte.length)).length;
  const effacement = texte.length < avant.length;
  let valeur = formaterCode(texte);
  // Le tiret que la personne vient d'effacer ne doit pas revenir.
  if (effacement && valeur.endsWith('-') && !texte.endsWith('-')) valeur = valeur.slice(0, -1);
  let place = 0;
  for (; devant > 0 && place < valeur.length; place++) if (valeur[place] !== '-') devant--;
  if (valeur[place] === '-' && !effacement) place++;
  return { valeur, curseur: place };
}

export function codeGroupeValide(texte: string): boolean {
  return /^[A-Z]{3}-[A-Z0-9]{1,4}$/.test(texte.trim().toUpperCase());
}

// ——— Essais manqués

/** Les connexions manquées depuis la dernière réussie. */
export interface EssaisConnexion {
  n?: number;
  /** Fin de l'attente imposée, en millisecondes. */
  jusqua?: number;
}

const ESSAIS_LIBRES = 4;
const ATTENTE_MIN_S = 30;
export const ATTENTE_MAX_S = 900;

/** Codes d'erreur qui disent que le numéro ou le mot de passe est faux. */
export const ERREURS_IDENTIFIANTS =
  /invalid-credential|wrong-password|user-not-found|invalid-login/;

/** Un essai manqué de plus : dès le cinquième, une attente qui double à chaque fois. */
export function noterEchec(essais: EssaisConnexion, maintenant: number): EssaisConnexion {
  const n = (essais.n ?? 0) + 1;
  const deTrop = n - ESSAIS_LIBRES;
  if (deTrop < 1) return { ...essais, n };
  const secondes = Math.min(ATTENTE_MAX_S, ATTENTE_MIN_S * 2 ** (deTrop - 1));
  return { n, jusqua: maintenant + secondes * 1000 };
}

/** Impose une attente, sans jamais raccourcir celle qui court. */
export function imposerAttente(
  essais: EssaisConnexion,
  secondes: number,
  maintenant: number,
): EssaisConnexion {
  return { ...essais, jusqua: Math.max(essais.jusqua ?? 0, maintenant + secondes * 1000) };
}

export function secondesRestantes(
  essais: EssaisConnexion | null | undefined,
  maintenant: number,
): number {
  return Math.max(0, Math.ceil(((essais?.jusqua ?? 0) - maintenant) / 1000));
}

/** 65 s se lisent « 1:05 ». */
export function minutesSecondes(secondes: number): string {
  return `${Math.floor(secondes / 60)}:${String(secondes % 60).padStart(2, '0')}`;
}

// ——— Préremplissage

/** Ce que l'appareil sait déjà ; un accès rapide refusé ne montre plus l'identifiant. */
export function preremplissage(
  acces: AccesRapide | null | undefined,
  codeGarde: string,
): SaisieConnexion {
  const montrer = !!acces?.gestion || acces?.rapide === true;
  return {
    code: formaterCode(acces?.code || codeGarde),
    identifiant: (montrer && acces.identifiant) || '',
  };
}

/**
 * Après la suppression de son compte : ce que l'appareil garde pour le compte qui prend la suite.
 * Les codes venus du serveur peuvent être plus longs que ceux que la saisie accepte.
 */
export function accesDeLaSuite(
  acces: AccesRapide | null | undefined,
  suite: { uid: string; code?: string | null } | null | undefined,
): { code: string | null; acces: AccesRapide | null } {
  const code = (suite?.code ?? '').trim().toUpperCase();
  if (!suite || !/^[A-Z]{2,4}-[A-Z0-9]{3,8}$/.test(code)) return { code: null, acces: null };
  const sien = !!acces && acces.uid === suite.uid;
  return { code, acces: sien ? { ...acces, code } : null };
}

// ——— Mot de passe, e-mail, codes reçus

/** Les règles que l'écran coche pendant la frappe ; `erreurMotDePasse` décide. */
export function reglesMdp(
  mdp: string,
  confirmation: string,
): { long: boolean; mix: boolean; pareil: boolean } {
  return {
    long: mdp.length >= 8,
    mix: /[a-z]/i.test(mdp) && /\d/.test(mdp),
    pareil: mdp !== '' && mdp === confirmation,
  };
}

export function emailValide(texte?: string | null): boolean {
  return /^[^@\s]+@[^@\s]+\.[a-z]{2,}$/i.test(texte ?? '');
}

export const LONGUEUR_CODE = 6;

/** Les chiffres d'un code reçu, même collé avec ses blancs. */
export function chiffresCodeSix(texte?: string | null): string {
  return (texte ?? '').replace(/\D/g, '').slice(0, LONGUEUR_CODE);
}

export function codeSixValide(texte?: string | null): boolean {
  return /^\d{6}$/.test(texte ?? '');
}

export function jetonValide(texte?: string | null): boolean {
  return /^[A-Za-z0-9]{10,40}$/.test(texte ?? '');
}

// ——— Liens

const sansBarre = (adresse: string): string => adresse.replace(/\/+$/, '');

/** Ouvre la connexion, déjà remplie. */
export function lienConnexion(
  adresse: string,
  code?: string | null,
  identifiant?: string | null,
): string {
  const requete = new URLSearchParams();
  if (code) requete.set('code', formaterCode(code));
  if (identifiant) requete.set('id', identifiant);
  const suite = requete.toString();
  return `${sansBarre(adresse)}/connexion${suite && `?${suite}`}`;
}

/** Ouvre la première connexion d'un membre. */
export function lienAcces(adresse: string, code?: string | null): string {
  const requete = code ? `?code=${encodeURIComponent(formaterCode(code))}` : '';
  return `${sansBarre(adresse)}/acces${requete}`;
}

/** Lit un lien de connexion ; un identifiant d'une autre forme est ignoré. */
export function accesDuLien(code?: string | null, id?: string | null): SaisieConnexion {
  const identifiant = (id ?? '').trim();
  return {
    code: formaterCode(code),
    identifiant: identifiantPossible(identifiant) ? identifiant : '',
  };
}

function identifiantPossible(texte: string): boolean {
  const chiffres = texte.replace(/\D/g, '').length;
  if (/^\+?[\d ().-]{7,24}$/.test(texte) && chiffres >= 7 && chiffres <= 15) return true;
  if (texte.length <= 190 && /^[\w.%+-]{1,64}@([a-z\d-]+\.)+[a-z]{2,24}$/i.test(texte)) return true;
  return /^[a-z\d][\w.-]{1,39}$/i.test(texte);
}
