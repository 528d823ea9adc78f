// La création d'un groupe par son premier responsable : ce qu'il tape, ses contrôles, la demande envoyée.
import { emailValide } from './acces.ts';
import type { Membre } from '../enregistrements.ts';
import { genererIdentifiant } from '../personnes/identite.ts';
import { erreurMotDePasse } from './mot-de-passe.ts';
import { INDICATIF_DEFAUT } from '../personnes/telephone.ts';
import { type Surcharges, texteApp } from '../application/textes-app.ts';
import { erreurNomGroupe } from '../groupe/nom-groupe.ts';
import type { TypeDeGroupe } from '../groupe/types-groupe.ts';

export interface ValeursCreation {
  /** Id du type de groupe. */
  type: string;
  nomGroupe: string;
  /** Nombre de membres et prix de la carte, tels que tapés. */
  membres: string;
  prixCarte: string;
  /** Jour du mois où les cotisations sont dues ; aucun champ ne le montre. */
  jourLimite: number;
  prenom: string;
  nom: string;
  indicatif: string;
  tel: string;
  email: string;
  /** Rempli par le compte ouvert, jamais à la main. */
  identifiant: string;
  mdp: string;
  mdp2: string;
}

export interface OptionsSaisie {
  /** Le groupe se crée sous le compte ouvert, avec son mot de passe. */
  memeCompte?: boolean;
  /** Le compte garde son nom entier dans `prenom`. */
  nomUnique?: boolean;
}

export interface ErreurCreation {
  champ: keyof ValeursCreation;
  message: string;
}

export interface CorpsCreation {
  groupe: { type: string; nom: string; prixCarte: number; jourLimite: number; membres: number };
  admin: {
    prenom: string;
    nom: string;
    tel: string;
    indicatif: string;
    email: string;
    identifiant: string;
    /** Absent quand le compte ouvert garde le sien. */
    mdp?: string;
  };
  memeCompte?: true;
}

/** Ce que reçoit la fonction `inscription`. */
export interface DemandeInscription extends CorpsCreation {
  /** Champ que seul un robot remplit. */
  site_web: string;
  /** Ouverture de la page, en millisecondes : la même demande renvoyée porte la même. */
  t0: number;
  /** Jeton anti-robot. */
  turnstile: string;
}

const JOUR_LIMITE_DEFAUT = 5;

export const valeursCreation = (): ValeursCreation => ({
  type: 'dahira',
  nomGroupe: '',
  membres: '',
  prixCarte: '1000',
  jourLimite: JOUR_LIMITE_DEFAUT,
  prenom: '',
  nom: '',
  indicatif: INDICATIF_DEFAUT,
  tel: '',
  email: '',
  identifiant: '',
  mdp: '',
  mdp2: '',
});

/** « 12 personnes » en compte 12. */
export const nombreMembres = ({ membres }: Pick<ValeursCreation, 'membres'>): number =>
  parseInt(membres, 10) || 0;

// ——— Noms

/** « awa.ndiaye », « awa@exemple.sn » : ce que l'on tape pour entrer, pas un nom. */
export function ressembleIdentifiant(texte: string): boolean {
  return texte.includes('@') || /^[a-z\d]+([._][a-z\d]+)+$/i.test(texte.trim());
}

/** Le dernier mot est le nom, les autres le prénom. */
export function nomEnDeux(texte: string): { prenom: string; nom: string } {
  const mots = texte.trim().split(/\s+/);
  const nom = mots.length > 1 ? (mots.pop() ?? '') : '';
  return { prenom: mots.join(' '), nom };
}

export function nomsSaisis(
  { prenom, nom }: Pick<ValeursCreation, 'prenom' | 'nom'>,
  { nomUnique }: OptionsSaisie,
): { prenom: string; nom: string } {
  return nomUnique ? nomEnDeux(prenom) : { prenom: prenom.trim(), nom: nom.trim() };
}

// ——— Le compte déjà ouvert

export const slugIdentifiant = (texte: string): string =>
  texte.toLowerCase().replace(/[^a-z0-9._-]/g, '');

type Profil = Partial<
  Pick<Membre, 'prenom' | 'nom' | 'tel' | 'indicatif' | 'email' | 'identifiant'>
>;

/** Ce que le compte ouvert sait déjà de son responsable. */
export function saisieDuCompte(profil: Profil): {
  nomUnique: boolean;
  saisie: Pick<ValeursCreation, 'prenom' | 'nom' | 'tel' | 'indicatif' | 'email' | 'identifiant'>;
} {
  const lire = (champ: keyof Profil) => String(profil[champ] ?? '').trim();
  const [prenom, nom, email] = [lire('prenom'), lire('nom'), lire('email').toLowerCase()];
  const identifiant = slugIdentifiant(lire('identifiant'));
  return {
    nomUnique: !!prenom && !nom,
    saisie: {
      prenom,
      nom,
      tel: lire('tel'),
      indicatif: lire('indicatif').replace(/\D/g, '') || INDICATIF_DEFAUT,
      email: emailValide(email) ? email : '',
      identifiant: identifiant.length >= 3 ? identifiant : '',
    },
  };
}

// ——— Le champ du nom de groupe

const TYPES_NOMMES = ['dahira', 'association', 'tontine', 'personnel'];

/** Libellé et exemple, dans les mots du type choisi. */
export function libelleNomGroupe(
  type: Pick<TypeDeGroupe, 'id'> & Partial<Pick<TypeDeGroupe, 'nom'>>,
  perso = false,
  textes: Surcharges | null = null,
): { libelle: string; exemple: string } {
  const mot = perso ? 'personnel' : type.id;
  const t = (cle: string, vars?: { type: string }) => texteApp(`inscription.${cle}`, textes, vars);
  if (TYPES_NOMMES.includes(mot)) {
    return { libelle: t(`nom-${mot}`), exemple: t(`exemple-${mot}`) };
  }
  const nom = type.nom?.trim();
  const exemple = nom ? t('exemple-autre', { type: nom }) : t('exemple-dahira');
  return { libelle: t('nom-autre'), exemple };
}

// ——— Contrôles

/** Les fautes de la saisie, dans l'ordre des champs ; « groupe » s'arrête à la première partie. */
export function erreursCreation(
  v: ValeursCreation,
  options: OptionsSaisie,
  portee: 'tout' | 'groupe' = 'tout',
): ErreurCreation[] {
  const erreurs: ErreurCreation[] = [];
  const refuser = (champ: ErreurCreation['champ'], message: string) =>
    erreurs.push({ champ, message });

  if (v.nomGroupe.trim().length < 3) {
    refuser('nomGroupe', `${libelleNomGroupe({ id: v.type }).libelle} : 3 caractères au moins.`);
  }
  const reserve = erreurNomGroupe(v.nomGroupe);
  if (reserve) refuser('nomGroupe', reserve);
  if (nombreMembres(v) < 1) refuser('membres', 'Indiquez le nombre de membres.');
  if (portee === 'groupe') return erreurs;

  const { memeCompte, nomUnique } = options;
  const { prenom, nom } = nomsSaisis(v, options);
  if (prenom && nom) {
    const faux = [prenom, nom].findIndex(ressembleIdentifiant);
    if (faux >= 0) {
      refuser(faux === 0 || nomUnique ? 'prenom' : 'nom', 'Votre vrai prénom et votre vrai nom.');
    }
  } else if (nomUnique) {
    refuser('prenom', 'Votre prénom et votre nom (deux mots au moins).');
  } else {
    if (!prenom) refuser('prenom', 'Votre prénom.');
    if (!nom) refuser('nom', 'Votre nom.');
  }

  const sansTel = memeCompte && !v.tel && v.identifiant;
  if (!sansTel && v.tel.replace(/\D/g, '').length < 6) {
    refuser('tel', 'Votre numéro de téléphone : 6 chiffres au moins.');
  }

  const sansEmail = !v.email.trim();
  if (!emailValide(v.email) && !(memeCompte && sansEmail)) {
    refuser(
      'email',
      sansEmail
        ? 'Votre e-mail.'
        : "Cet e-mail n'est pas valide (exemple : awa.ndiaye@exemple.com).",
    );
  }
  return erreurs.length || memeCompte ? erreurs : erreursMdp(v, prenom, nom);
}

function erreursMdp(v: ValeursCreation, prenom: string, nom: string): ErreurCreation[] {
  const identifiant = v.identifiant || genererIdentifiant(prenom, nom, []);
  const message = erreurMotDePasse(v.mdp, { prenom, nom, identifiant });
  if (message) return [{ champ: 'mdp', message }];
  return v.mdp === v.mdp2
    ? []
    : [{ champ: 'mdp2', message: 'Les deux mots de passe ne sont pas identiques.' }];
}

// ——— La demande

export function corpsCreation(v: ValeursCreation, options: OptionsSaisie): CorpsCreation {
  const { tel, indicatif, identifiant } = v;
  return {
    groupe: {
      type: v.type || 'dahira',
      nom: v.nomGroupe,
      prixCarte: Number(v.prixCarte) || 0,
      jourLimite: Number(v.jourLimite) || JOUR_LIMITE_DEFAUT,
      membres: nombreMembres(v),
    },
    admin: {
      ...nomsSaisis(v, options),
      tel,
      indicatif,
      email: v.email.trim(),
      identifiant,
      ...(options.memeCompte ? {} : { mdp: v.mdp }),
    },
    ...(options.memeCompte && { memeCompte: true }),
  };
}
