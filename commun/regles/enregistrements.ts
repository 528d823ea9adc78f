// Les fiches que plusieurs thèmes partagent. Ce fichier n'importe que des types.
// Elles viennent d'un magasin sans schéma : tout champ peut manquer.
import type { NomIcone } from './application/noms-icones.ts';
import type { Horodatage } from './documents.ts';

export type Role = 'admin' | 'tresorier' | 'superviseur' | 'membre';

/** Accord du membre pour recevoir des messages WhatsApp. */
export interface AccordWhatsapp {
  accord: boolean;
  /** Millisecondes. */
  le: number;
  source: string;
}

export interface DemandeMontant {
  montant: number;
  ancien?: number;
  le?: unknown;
}

/** Un numéro ou une adresse proposés par un responsable : la personne doit les confirmer. */
export interface ContactEnAttente {
  /** Aussi le jeton de la confirmation. */
  id?: string;
  email?: string;
  tel?: string;
  indicatif?: string;
  parNom?: string;
  parRole?: string;
  /** Millisecondes, ici et dessous. */
  leMs?: number;
  expireMs?: number;
}

export interface Membre {
  id: string;
  groupeId?: string;
  prenom?: string;
  nom?: string;
  matricule?: string;
  identifiant?: string;
  adminId?: string;
  emailAuth?: string;
  email?: string;
  /** Chiffres nationaux, groupés pour l'affichage. */
  tel?: string;
  indicatif?: string;
  profil?: string;
  /** Toujours vide : le logo du groupe en tient lieu. */
  photo?: null;
  /** Montant mensuel ; 0 ou absent : pas de montant fixe. */
  montant?: number;
  /** Montants par groupe, sur les fiches des responsables. */
  montants?: Record<string, number>;
  demandeMontant?: DemandeMontant | null;
  /** Ids des personnes pour qui le membre paie. */
  lies?: string[];
  commissions?: { commissionId: string; role?: string }[];
  /** Forme ancienne de `commissions`. */
  commissionId?: string;
  roleCommission?: string;
  supprime?: boolean;
  /** AAAA-MM-JJ. */
  supprimeLe?: string;
  suppressionCompte?: unknown;
  actif?: boolean;
  quitte?: boolean;
  desactiveLe?: unknown;
  /** Année d'entrée, ou nombre d'années. */
  anciennete?: number | string;
  inactifJours?: number;
  whatsapp?: AccordWhatsapp | null;
  /** Inscrit par le lien du groupe, il attend d'être accepté. */
  adhesionAttente?: { le?: unknown } | null;
  /** Désactivé, il demande à revenir. */
  demandeReactivation?: { le?: unknown } | null;
  emailAttente?: ContactEnAttente | null;
  telAttente?: ContactEnAttente | null;
  mdpMajLe?: number;
  mdpProvisoire?: boolean;
  /** Le numéro complet ou l'adresse par où il entre depuis sa nomination : l'administrateur l'a confirmé. */
  contactConfirme?: string;
  /** L'autre, tel qu'il était alors : il ne retrouve pas son mot de passe. */
  contactEcarte?: string;
  /** Fiche d'un responsable (collection `admins`). */
  admin?: boolean;
  /** Compte qui possède ses groupes, et s'il en est le propriétaire (fiche d'un responsable). */
  clientUid?: string;
  proprietaire?: boolean;
  /** Champs que l'import a ajoutés. */
  champs?: Record<string, unknown>;
}

export interface Cotisation {
  id: string;
  groupeId?: string;
  membreId?: string;
  /** Jour du versement, AAAA-MM-JJ : il place la cotisation dans son exercice. */
  date?: string;
  montant?: number;
  /** Nom français du mois, ou « Carte de membre ». */
  mois?: string;
  nature?: string;
  /** Mode de paiement. */
  type?: string;
  tresorier?: string;
  tresorierId?: string;
  createdAt?: Horodatage | null;
  cle?: string;
  /** Le reçu où le serveur l'a portée. */
  recuId?: string;
  recuNumero?: number;
}

export interface Entree {
  id: string;
  groupeId?: string;
  date?: string;
  montant?: number;
  nature?: string;
  natureNom?: string;
  evenementId?: string;
  motif?: string;
  /** Qui l'a enregistrée. */
  par?: string;
  parNom?: string;
  createdAt?: Horodatage | null;
}

export interface Depense {
  id: string;
  groupeId?: string;
  date?: string;
  montant?: number;
  categorie?: string;
  /** Le motif, en toutes lettres. */
  evenement?: string;
  createdAt?: Horodatage | null;
}

export interface ContributionEvenement {
  id?: string;
  membreId?: string;
  montant?: number;
  date?: string;
  type?: string;
  tresorier?: string;
  tresorierId?: string;
  /** Le paiement en ligne qui l'a apporté. */
  paiementId?: string;
}

export interface AnnonceEvenement {
  statut?: 'prevue' | 'envoyee' | 'annulee';
  /** Heure d'envoi prévue, en millisecondes. */
  prevueMs?: number;
  envoyeeLe?: Horodatage | null;
  par?: string;
  /** L'envoi de l'appareil qui s'en est chargé : il y reconnaît le sien après une coupure. */
  envoiId?: string;
}

export interface Evenement {
  id: string;
  groupeId?: string;
  nom?: string;
  date?: string;
  dateLimite?: string;
  montant?: number;
  contributions?: ContributionEvenement[];
  annonce?: AnnonceEvenement | null;
  rappels?: unknown;
  createdAt?: Horodatage | null;
}

export interface Commission {
  id: string;
  groupeId?: string;
  nom?: string;
  createdAt?: Horodatage | null;
}

/** Nature d'une entrée d'argent ; le groupe en garde l'id, le nom, l'icône et `actif`. */
export interface NatureEntree {
  id: string;
  nom: string;
  /** Libellé des relevés. */
  releve: string;
  icone: NomIcone;
  /** Proposée dans le formulaire. */
  actif: boolean;
  /** Créée par le groupe. */
  perso: boolean;
}

export interface PaiementEnLigne {
  actif?: boolean;
  moyens?: string[];
  waves?: { lien?: string; actif?: boolean }[];
  /** Lien unique, forme ancienne de `waves`. */
  wave?: { lien?: string };
  virement?: { actif?: boolean; rib?: string; banque?: string; titulaire?: string };
  /** Le dernier changement des moyens, `le` en millisecondes. */
  dernierChangement?: { le?: unknown; par?: string; parNom?: string; nb?: number } | null;
}

export interface Groupe {
  id: string;
  /** Compte qui possède ce groupe et les autres du même responsable. */
  clientUid?: string;
  nom?: string;
  code?: string;
  /** Id du type de groupe ; absent : dahira. */
  type?: string;
  /** Premier mois de l'exercice, 1 à 11 ; toute autre valeur : janvier. */
  debutAnnee?: number;
  /** Jour limite de cotisation, 1 à 28 ; toute autre valeur : 5. */
  jourLimite?: number;
  /** Chaque mois se paie du montant que l'on veut. */
  moisLibres?: boolean;
  /** Ce que le groupe décide du guide : « suivre », « actif » ou « inactif ». */
  tuvo?: string;
  devise?: string;
  logo?: string;
  accent?: string;
  prixCarte?: number;
  naturesEntree?: unknown;
  /** Colonnes que le groupe ajoute aux fiches, lues par `colonnesExtras`. */
  colonnesMembres?: unknown;
  whatsapp?: Record<string, boolean>;
  messagesAuto?: Record<string, unknown>;
  rappelAuto?: object | null;
  rappelAutoEtat?: Record<string, { dernierEnvoi?: unknown; dernierLe?: unknown; nb?: number }>;
  heureRappels?: unknown;
  suppression?: { statut?: string; refusMotif?: string } | null;
  prets?: Record<string, unknown> | null;
  paiementEnLigne?: PaiementEnLigne | null;
  indicatif?: string;
  adhesion?: LienAdhesion | null;
  createdAt?: Horodatage | null;
}

/** Le lien d'invitation du groupe, écrit par le serveur ; l'adresse n'y est pas. */
export interface LienAdhesion {
  actif?: boolean;
  /** En millisecondes. */
  creeMs?: number;
  expireMs?: number;
  /** Change avec chaque nouveau lien. */
  lienId?: string;
  /** Comptes créés par ce lien, et combien il peut en créer. */
  inscrits?: number;
  plafond?: number;
}

/** Paiement en ligne, écrit par le serveur. */
export interface Paiement {
  id: string;
  type?: string;
  /** `en_attente`, puis `paye`, `refuse`, `remplace`, `annule` ou `echoue`. */
  statut?: string;
  preuve?: { le?: unknown } | null;
  groupeId?: string;
  membreId?: string;
  annee?: number;
  mois?: string[];
  /** `wave-lien` et `om-lien` se vérifient à la main. */
  fournisseur?: string;
  /** Le moyen choisi par le membre. */
  moyen?: string;
  montant?: number;
  membreNom?: string;
  evenementId?: string;
  evenementNom?: string;
  tontineId?: string;
  tontineNom?: string;
  libelle?: string;
  creeLe?: Horodatage | null;
  /** Les dons que cette personne avait déjà faits à l'événement : un autre est venu depuis. */
  donsConnus?: string[];
  /** Quand chaque responsable l'a vu, en millisecondes. */
  vuPar?: Record<string, number> | null;
  verification?: VerificationPaiement | null;
  /** L'argent reçu que les comptes n'ont pas pu prendre, jusqu'à ce qu'un responsable le dise réglé. */
  ecart?: EcartPaiement | null;
  /** L'autre paiement du membre, qui a pris ses mois. */
  remplacePar?: Pick<Paiement, 'moyen' | 'creeLe'>;
}

export interface EcartPaiement {
  montant: number;
  raison: string;
}

/** Ce qu'un responsable a décidé d'un paiement. */
export interface VerificationPaiement {
  leMs?: number;
  par?: string;
  parNom?: string;
  decision?: string;
  motif?: string;
  auto?: boolean;
  enregistreMs?: number;
  enregistreJour?: boolean;
}

/** Message de la boîte d'un membre (collection `rappels`). */
export interface MessageBoite {
  id: string;
  type?: string;
  titre?: string;
  texte?: string;
  membreId?: string;
  prenom?: string;
  groupeId?: string;
  groupeNom?: string;
  envoiId?: string | null;
  lu?: boolean;
  luLe?: unknown;
  creeLe?: Horodatage | null;
  expireLe?: Horodatage | null;
  /** La page où il mène ; elle se lit par `pageDuMessage`. */
  lien?: string | null;
  /** L'envoi joint par l'espace membre. */
  envoi?: { image?: string | null; evenementId?: string | null } | null;
  /** Le groupe où la personne vient de recevoir un compte. */
  compte?: { groupeNom?: string; code?: string } | null;
}

/** Trace d'un envoi (collection `messagesEnvoyes`). */
export interface MessageEnvoye {
  id: string;
  groupeId?: string | null;
  type?: string;
  titre?: string;
  texte?: string;
  nb?: number;
  portee?: string;
  cible?: { id?: string; nom?: string } | null;
  /** Une image accompagnait les messages. */
  image?: boolean;
  envoiId?: string | null;
  rappelIds?: readonly string[] | null;
  par?: string;
  parNom?: string;
  vuPar?: string[];
  le?: Horodatage | null;
  /** Texte ISO, quand l'heure du serveur n'est pas encore revenue. */
  leLocal?: string;
  /** AAAA-MM. */
  mois?: string;
}

/** Ligne du journal d'activité. */
export interface LigneJournal {
  id: string;
  groupeId?: string;
  type?: string;
  texte?: string;
  par?: string;
  parNom?: string;
  parRole?: string;
  cible?: { id?: string; nom?: string } | null;
  portee?: string;
  nb?: number;
  le?: Horodatage | null;
  /** Millisecondes de l'horloge de l'appareil. */
  leLocal?: number;
}
