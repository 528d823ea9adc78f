// Ce que l'application demande au serveur pour entrer dans un compte, le protéger ou le fermer.
import type { Lecture, Rien } from '../genres-actions.ts';
import type { Role } from '../enregistrements.ts';
import type { GroupePrincipal } from '../groupe/groupe-choisi.ts';

/** Ce que le serveur dit du compte dont le mot de passe change. */
export interface CompteOubli {
  prenom: string;
  identifiant: string;
  nom: string;
  matricule: string;
}

/** Un des comptes que le code laisse rouvrir. */
export interface CompteRouvert {
  jeton: string;
  prenom: string;
  identifiant: string;
}

export interface QuiOublie {
  code: string;
  email?: string;
  tel?: string;
  indicatif?: string;
}

interface DuLien {
  jeton: string;
}

interface LienPersonnel {
  numero: string;
  prenom: string;
  lien: string;
}

export interface ActionsMdpOublie {
  canaux: Lecture<Rien, { email?: unknown; whatsapp?: boolean; turnstile?: string }>;
  existe: Lecture<QuiOublie, { groupe?: boolean; existe?: boolean }>;
  demander: [
    QuiOublie & { canal: 'email' | 'whatsapp'; turnstile?: string; appareilId?: string },
    {
      ok?: boolean;
      /** Un code est parti ; sinon, les responsables du groupe ont la demande. */
      code?: unknown;
      ref?: string;
      message?: string;
      /** Parti à son e-mail, le code peut aussi venir sur WhatsApp, au numéro tapé. */
      whatsapp?: boolean;
      /** WhatsApp ne marche pas en ce moment. */
      indisponible?: boolean;
    },
  ];
  'verifier-code': [
    { ref: string; code: string },
    { comptes?: Partial<CompteRouvert>[]; jeton?: string },
  ];
  verifier: Lecture<DuLien, Partial<CompteOubli> & { activation?: boolean }>;
  /** Le matricule de qui tient un lien mort sans être jamais entré : sa première connexion l'attend. */
  'groupe-du-lien': Lecture<DuLien, { code?: string }>;
  changer: [DuLien & { mdp: string }, { code?: string; identifiant?: string }];
  /** Aux responsables : la demande d'un membre, puis le lien qu'ils lui envoient. */
  'lien-gerant': [{ id: string }, LienPersonnel];
  'refuser-demande': [{ id: string }, { /** Le serveur l'a noté lui-même. */ auJournal?: boolean }];
  'lien-fiche': [{ uid: string }, LienPersonnel];
}

export interface CodeDefini {
  ok?: boolean;
  /** Heure du code du compte. */
  le?: number;
}

/** Une seule de ces réponses ; `restant` : le code est faux. */
export interface CodeVerifie extends CodeDefini {
  aucun?: boolean;
  bloque?: boolean;
  restant?: number;
}

export interface ActionsCodeVerrou {
  etat: Lecture<Rien, { defini?: boolean; le?: number }>;
  definir: [{ code: string; actuel?: string; mdp?: string }, CodeDefini];
  /** Un code faux se compte : sa réponse perdue ne doit pas le faire compter deux fois. */
  verifier: [{ code: string }, CodeVerifie];
  retirer: [Rien, Rien];
}

/** `titulaire` : la personne tient ce groupe ; `aucun` : elle n'a rien à y supprimer. */
export type RoleSuppression = 'titulaire' | 'membre' | 'aucun';

export interface CandidatReprise {
  uid: string;
  nom: string;
  role: string;
}

export interface GroupeSuivant extends GroupePrincipal {
  groupeNom: string;
  roleNom: string;
}

/** Le groupe où la personne continue ; avec un jeton, sans se reconnecter. */
export interface SuiteDuCompte extends GroupePrincipal {
  code?: string;
  jeton?: string;
  role: Role;
}

export interface ReponseSuppression {
  role?: string;
  suite?: SuiteDuCompte | null;
  /** Il ne reste aucun groupe à la personne. */
  compteFerme?: boolean;
}

export interface ActionsCompteSuppression {
  etat: Lecture<
    { groupeId?: string },
    {
      role?: RoleSuppression;
      candidats?: CandidatReprise[];
      principal?: boolean;
      suites?: GroupeSuivant[];
    }
  >;
  supprimer: [
    { groupeId?: string; mdp: string; motif: string; cible?: string; suite?: GroupePrincipal },
    ReponseSuppression,
  ];
}
