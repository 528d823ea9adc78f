// Les fiches des prêts. Seul le serveur les écrit, par la fonction « pret ».

/** « total » : une fois sur le montant ; « mensuel » : pour chaque mois de la durée. */
export type ModeTaux = 'total' | 'mensuel';

/** Conditions du groupe, gardées dans son champ `prets` et lues par `reglagesPrets`. */
export interface ConditionsPrets {
  /** Absent : les prêts sont proposés. */
  actif?: boolean;
  tauxActif?: boolean;
  /** Pour cent. */
  taux?: number;
  tauxMode?: string;
  /** 0 : sans plafond. */
  montantMax?: number;
  /** En mois. */
  dureeMax?: number;
  majPar?: string;
  majLe?: number;
}

/** Conditions complètes, bornées. */
export interface ConditionsLues {
  actif: boolean;
  tauxActif: boolean;
  taux: number;
  tauxMode: ModeTaux;
  montantMax: number;
  dureeMax: number;
}

export interface EcheancePret {
  /** AAAA-MM. */
  mois: string;
  montant: number;
}

export interface SimulationPret {
  montant: number;
  duree: number;
  debut: string;
  taux: number;
  tauxMode: ModeTaux;
  interets: number;
  total: number;
  mensualite: number;
  echeancier: EcheancePret[];
  /** Mois de la dernière échéance. */
  fin: string;
}

export interface RemboursementPret {
  id: string;
  montant: number;
  /** AAAA-MM-JJ. */
  date?: string;
  mode?: string;
  par?: string;
  parNom?: string;
}

export type StatutPret = 'demande' | 'accorde' | 'solde' | 'refuse' | 'annule';

export interface Pret {
  id: string;
  groupeId?: string;
  /** L'emprunteur. */
  membreId?: string;
  membreNom?: string;
  matricule?: string;
  statut?: StatutPret;
  montant?: number;
  /** En mois. */
  duree?: number;
  /** Mois de la première échéance, AAAA-MM. */
  debut?: string;
  motif?: string;
  taux?: number;
  tauxMode?: ModeTaux;
  interets?: number;
  /** Montant et intérêts. */
  total?: number;
  mensualite?: number;
  echeancier?: EcheancePret[];
  /** Millisecondes, comme les `le`. */
  demandeMs?: number;
  decision?: { le?: number; par?: string; parNom?: string; motif?: string } | null;
  /** Comment et quand l'argent a été remis. */
  versement?: { mode?: string; le?: number } | null;
  remboursements?: RemboursementPret[];
}
