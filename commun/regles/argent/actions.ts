// Ce que l'application demande aux fonctions du serveur qui touchent à l'argent, et ce qu'elle en lit.
import type { Lecture, Rien } from '../genres-actions.ts';
import type { PaiementEnLigne } from '../enregistrements.ts';

interface DuPaiement {
  paiementId: string;
}

/** Où payer ; sans `attente`, toute l'application va à `url`. */
export interface PaiementOuvert {
  attente?: boolean;
  paiementId?: string;
  url?: string;
  montant?: number;
  wave?: { titulaire?: string; numero?: string };
  om?: { titulaire?: string; numero?: string };
}

/** Les paiements en ligne d'un membre ; le serveur calcule les montants. */
export interface ActionsPaiement {
  cotisation: [{ groupeId: string; annee: number; mois: string[]; moyen: string }, PaiementOuvert];
  evenement: [
    { groupeId: string; evenementId: string; montant: number; moyen: string },
    PaiementOuvert,
  ];
  /** `mois` : AAAA-MM. */
  tontine: [{ groupeId: string; tontineId: string; mois: string[]; moyen: string }, PaiementOuvert];
  /** `image` : une adresse « data: » ; `jeton` : pour qui n'a pas de session. */
  preuve: [DuPaiement & { image: string; jeton?: string }, { le?: number | null }];
  capturer: [DuPaiement & { commande: string }, Rien];
  /** La réponse de l'ouverture, rendue au payeur tant que le paiement attend. */
  reprendre: Lecture<DuPaiement, PaiementOuvert>;
  /** Un paiement par lien que le membre dit n'avoir pas fait ; une preuve jointe l'empêche. */
  retirer: [DuPaiement, Rien];
}

/** Un don qu'un responsable a noté à la main, pendant qu'un paiement en ligne attendait. */
export interface DonNote {
  id: string;
  montant: number;
  /** AAAA-MM-JJ. */
  date: string;
  mode: string;
  parNom: string;
}

/** Ce que le responsable sait des dons notés : `don` est l'argent de ce paiement, `autres` ne le sont pas. */
export interface DonsReconnus {
  don?: string;
  autres?: string[];
}

/** Les paiements que les responsables vérifient. */
export interface ActionsPaiementGroupe {
  vu: [{ paiementIds: string[] }, { ok?: boolean; n?: number }];
  /** Rend `memeArgent`, sans rien décider, tant que `autres` ne dit pas ce qu'est chaque don. */
  valider: [
    DuPaiement & { motif: string } & DonsReconnus,
    { message?: string; memeArgent?: DonNote },
  ];
  refuser: [DuPaiement & { motif: string }, { message?: string }];
  /** L'argent qui manquait aux comptes (`ecart`) est rendu, ou enregistré à la main. */
  regler: [DuPaiement, Rien];
}

export interface ActionsRecu {
  creer: [
    { groupeId: string; membreId: string; cotisationIds: string[] },
    { id: string; numero: number; total: number },
  ];
  /** `parNom` : qui a décidé, la même décision ayant pu être prise avant. */
  decider: [{ recuId: string; decision: 'annule' | 'maintenu' }, { parNom: string }];
  repondre: [{ recuId: string; reponse: 'confirme' | 'conteste'; motif: string }, Rien];
}

export interface CompteWave {
  lien: string;
  numero: string;
  titulaire: string;
  plafond: number;
  actif: boolean;
}

export interface CompteOm {
  actif: boolean;
  numero: string;
  titulaire: string;
  lien: string;
}

/** Un compte marchand : ses clés sont-elles au serveur, et pour de vrai paiements ? */
export interface FournisseurRegle {
  configure: boolean;
  /** Ce qui reste lisible de la clé. */
  cle: string;
  env: string;
}

export interface ComptesMarchands {
  paytech: FournisseurRegle;
  paypal: FournisseurRegle & { webhook?: boolean };
}

/** Les comptes qui encaissent ; aucune clé ne revient du serveur. */
export interface ActionsGroupeSecrets {
  lire: Lecture<
    { groupeId: string },
    Partial<ComptesMarchands> & {
      paiementEnLigne?: PaiementEnLigne | null;
      waves?: (CompteWave & { id: string })[];
      wavesRecus?: Record<string, number>;
      om?: CompteOm | null;
      ipn?: string;
      webhookPaypal?: string;
      autorises?: Partial<Record<'wave' | 'om' | 'paytech' | 'paypal', boolean>>;
    }
  >;
  /** Une clé vide garde celle du serveur ; les clés d'un compte ne se gardent qu'au complet. */
  enregistrer: [
    {
      groupeId: string;
      actif: boolean;
      moyens: string[];
      waves: CompteWave[];
      virement: NonNullable<PaiementEnLigne['virement']>;
      om: CompteOm | null;
      paytech?: { apiKey: string; apiSecret: string; env: string };
      paypal?: { clientId: string; secret: string; env: string; webhookId: string };
      mdp?: string;
    },
    { actif: boolean; moyens: string[] } & Partial<ComptesMarchands>,
  ];
  tester: Lecture<
    { groupeId: string; fournisseur: 'paytech' | 'paypal'; cles: Record<string, string> },
    { ok: boolean; message?: string; erreur?: string }
  >;
}
