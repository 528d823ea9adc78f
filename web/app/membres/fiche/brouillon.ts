import type { Membre } from '@commun/regles/enregistrements';
import {
  LIBELLES_PROFIL,
  type Profil,
  type RoleCommission,
} from '@commun/regles/personnes/membres';
import { INDICATIF_DEFAUT } from '@commun/regles/personnes/telephone';

export interface PlaceCommission {
  commissionId: string;
  role: RoleCommission;
}

/** Un nouveau membre, tant qu'il n'est pas créé. */
export interface Brouillon {
  /** Colonnes du groupe, par leur id. */
  champs: Readonly<Record<string, string>>;
  /** Le nom entier. */
  prenom: string;
  nom: string;
  mat: string;
  /** Le matricule a été tapé : le prochain libre ne le remplace plus. */
  matManuel: boolean;
  tel: string;
  ind: string;
  montant: string;
  /** Année d'entrée. */
  anc: string;
  profil: Profil;
  commissions: readonly PlaceCommission[];
  lies: readonly string[];
  /** Il accepte les messages WhatsApp. */
  wa: boolean;
  email: string;
}

export const BROUILLON_VIDE: Brouillon = {
  champs: {},
  prenom: '',
  nom: '',
  mat: '',
  matManuel: false,
  tel: '',
  ind: INDICATIF_DEFAUT,
  montant: '',
  anc: '',
  profil: 'membre',
  commissions: [],
  lies: [],
  wa: false,
  email: '',
};

/** Le membre qui vient d'être créé, et de quoi lui donner son accès. */
export interface MembreCree {
  uid: string;
  nom: string;
  /** Numéro ou adresse avec quoi il se connecte ; vide sans l'un ni l'autre. */
  identifiant: string;
  parTel: boolean;
  /** Mot de passe de départ ; vide pour un responsable, qui n'entre pas avec lui. */
  mdp: string;
  /** Chiffres du numéro WhatsApp, indicatif compris. */
  num: string;
  /** Le même, à montrer. */
  tel: string;
  /** Ce qu'a donné l'envoi de l'accès, s'il y en a eu un. */
  wa: { ok: boolean; message: string } | null;
  /** Pourquoi le lien personnel n'a pas pu être fait. */
  lienKo?: string;
}

/** Ce que le serveur reçoit d'un nouveau membre. */
export type FicheNouvelle = Omit<Membre, 'id'> & { groupeId: string; emailAuth: string };

const choix = (...profils: Profil[]) => profils.map((id) => ({ id, nom: LIBELLES_PROFIL[id] }));

export const PROFILS_FICHE = choix('membre', 'tresorier', 'superviseur');
/** Ceux que propose l'administrateur principal. */
export const PROFILS_FICHE_ADMIN = choix('membre', 'tresorier', 'superviseur', 'admin');
