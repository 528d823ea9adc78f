// Ce que l'application demande au serveur sur les groupes d'une personne, et ce qu'elle en lit.
import type { Lecture, Rien } from '../genres-actions.ts';
import type { Role } from '../enregistrements.ts';
import type { GroupePrincipal } from './groupe-choisi.ts';

/** Un compte de la personne, et son groupe. */
export interface GroupeDuCompte {
  uid: string;
  groupeId: string;
  groupeNom: string;
  logo?: string | null;
  accent: string;
  code: string;
  role: Role;
  /** Le rôle, tel qu'il se lit. */
  roleNom: string;
  etat: '' | 'desactive' | 'quitte';
  /** Le compte a été relié aux autres. */
  rejoint: boolean;
  /** Le compte ouvert maintenant. */
  ici: boolean;
  /** Paiements que ce groupe doit vérifier. */
  wavesAVerifier?: number;
}

export interface CompteSitue {
  trouve: boolean;
  par?: 'email' | 'tel';
  groupeNom?: string;
  /** Le compte a déjà un mot de passe à lui. */
  mdp?: boolean;
}

export interface CodeEnvoye {
  ref: string;
  canal: 'email' | 'whatsapp';
  /** Où il est parti, à moitié caché. */
  vers: string;
  groupeNom?: string;
}

export interface CompteProuve {
  preuve: string;
  resume: Partial<
    Record<
      'groupeNom' | 'groupeCode' | 'matricule' | 'prenom' | 'nom' | 'tel' | 'email' | 'role',
      string
    >
  >;
}

export interface CompteLie {
  lie: boolean;
  uid?: string;
}

interface CompteAilleurs {
  code: string;
  identifiant: string;
}

/** Le compte ouvert n'est plus relié à aucun autre de la personne, ou l'un d'eux ne l'est plus à lui. */
export type LiensFinis = 'tous' | 'un';

/** Les groupes d'une même personne ; `basculer` est l'affaire du client de données. */
export interface ActionsEspace {
  lister: Lecture<
    Rien,
    { groupes?: GroupeDuCompte[]; principal?: GroupePrincipal | null; liensFinis?: LiensFinis }
  >;
  /** À un serveur qui a donné des `liensFinis` : elle les a montrés. */
  'liens-lus': Lecture<Rien, Rien>;
  principal: [GroupePrincipal, { principal?: GroupePrincipal | null }];
  retirer: [{ uid: string }, Rien];
  'rejoindre-situer': Lecture<CompteAilleurs, CompteSitue>;
  'rejoindre-chercher': [{ code: string; par: 'tel' | 'email'; identifiant?: string }, CodeEnvoye];
  'rejoindre-verifier': [{ ref: string; code: string }, CompteProuve];
  /** `mdp` : celui de l'autre groupe, ou l'actuel avec une preuve ; `pour` : la personne reliée. */
  rejoindre: [
    Partial<CompteAilleurs> & { preuve?: string; mdp?: string; pour?: string; mdpActuel?: string },
    CompteLie,
  ];
  'demande-reactivation': [{ groupeId?: string }, Rien];
  quitter: [{ groupeId?: string; mdp?: string; motif?: string }, Rien];
}

export interface ActionsGestion {
  'creer-groupe': [
    { nom: string; prixCarte: number; type: string },
    { groupeId: string; code: string },
  ];
}

export interface ActionsGroupeSuppression {
  etat: Lecture<{ groupeId: string }, { createur?: boolean }>;
}

/** Le lien d'invitation d'un groupe : qui le reçoit s'inscrit, un responsable le tient. */
export interface ActionsAdhesion {
  ouvrir: Lecture<DuLien, Invitation>;
  'verifier-numero': Lecture<
    DuLien & { tel: string; indicatif: string },
    { pris?: boolean; ferme?: boolean }
  >;
  'verifier-email': Lecture<DuLien & { email: string }, { pris?: boolean; ferme?: boolean }>;
  demander: [DuLien & Candidat, { sansCode?: boolean; ref?: string }];
  'verifier-code': [DuLien & Candidat & { ref: string; code: string }, { preuve?: string }];
  inscrire: [
    DuLien & Candidat & { whatsapp: boolean; mdp: string; preuve?: string },
    /** `code` : le matricule du groupe ; `attente` : un responsable doit accepter. */
    { code?: string; identifiant?: string; attente?: boolean },
  ];
  lien: Lecture<{ groupeId: string }, { actif?: boolean; lien?: string }>;
  creer: [{ groupeId: string; heures: number; places: number }, { lien?: string }];
  desactiver: [{ groupeId: string }, Rien];
}

interface DuLien {
  jeton: string;
}

interface Candidat {
  /** Le nom entier. */
  prenom: string;
  indicatif: string;
  tel: string;
  email: string;
}

export interface GroupeInvitant {
  nom?: string;
  logo?: string;
  /** Dahira, association… */
  type?: string;
}

export interface Invitation {
  plein?: boolean;
  groupe?: GroupeInvitant;
  expireMs?: unknown;
  whatsapp?: boolean;
  waRecus?: boolean;
  turnstile?: unknown;
}
