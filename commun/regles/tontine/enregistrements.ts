// Les fiches des tontines. Seul le serveur les écrit, par la fonction « tontine ».

export type ModeTontine = 'tirage' | 'affectation';
export type UniteDuree = 'jours' | 'semaines' | 'mois' | 'annees';

export interface DureeTontine {
  n: number;
  unite: UniteDuree;
}

export interface VersementTontine {
  id: string;
  membreId: string;
  montant: number;
  /** Jour du versement, AAAA-MM-JJ. */
  date?: string;
  mode?: string;
  /** Qui l'a reçu. */
  par?: string;
  parNom?: string;
  /** Le paiement en ligne qui l'a apporté. */
  paiementId?: string;
}

export interface RemiseTontine {
  montant: number;
  /** Millisecondes ; les fiches anciennes gardent un jour AAAA-MM-JJ. */
  le?: number | string;
  mode?: string;
  par?: string;
  parNom?: string;
}

/** Tour d'un mois : un bénéficiaire y reçoit la cagnotte. */
export interface TourTontine {
  /** AAAA-MM. */
  mois: string;
  /** Vide tant que personne n'est désigné. */
  membreId?: string;
  membreNom?: string;
  /** « remis » une fois la cagnotte remise. */
  statut?: string;
  remis?: RemiseTontine | null;
  /** Posé quand la réception est confirmée. */
  recu?: ReceptionTontine | boolean | null;
  versements?: VersementTontine[];
  /** `par` vaut « wonsara » quand le serveur a tiré de lui-même. */
  tirage?: { le?: number | string; par?: string; parNom?: string } | null;
  affecte?: { le?: number | string; par?: string; parNom?: string } | null;
  /** Quand le tirage du jour a été annoncé aux participants, en millisecondes. */
  annonceLe?: number | null;
}

export interface ReceptionTontine {
  /** Millisecondes. */
  le: number;
  par: string;
  parNom: string;
  /** Une preuve a été jointe. */
  preuve?: boolean;
}

/** Demande d'ajouter des participants à un cycle commencé. */
export interface DemandeAjout {
  statut: 'vote' | 'acceptee' | 'refusee';
  votants?: string[];
  votes?: Record<string, 'oui' | 'non'>;
  /** Fin du vote, en millisecondes. */
  expireMs?: number;
  nouveaux?: string[];
  noms?: Record<string, string>;
  par?: string;
  parNom?: string;
}

export interface CycleHistorique {
  cycle: number;
  /** AAAA-MM. */
  debut: string;
  fin: string;
  /** Nombre de tours. */
  nb: number;
  /** Remis aux bénéficiaires. */
  total: number;
  /** Versé par les participants. */
  verse?: number;
  tours?: {
    mois: string;
    membreId?: string;
    nom?: string;
    montant: number;
    le?: number | string;
  }[];
}

/** Une tontine, ses listes complétées par `tontineComplete`. */
export interface Tontine {
  id: string;
  groupeId?: string;
  /** Quand elle a été créée, en millisecondes : elle a pu commencer bien avant. */
  creeMs?: number;
  nom?: string;
  /** « tontine » : ses participants y versent ; sinon les cotisations mensuelles l'alimentent. */
  source?: string;
  cycle?: number;
  mode?: ModeTontine;
  /** Mois du premier tour du cycle, AAAA-MM. */
  debut?: string;
  /** Part de chacun à chaque tour. */
  montant?: number;
  montants: Record<string, number>;
  participants: string[];
  noms: Record<string, string>;
  /** Mois à partir duquel un participant ajouté en cours de cycle doit sa part. */
  arrivees?: Record<string, string>;
  /** Dernier jour pour verser, 1 à 28 ; toute autre valeur : 5. */
  jourLimite?: number;
  duree?: DureeTontine | null;
  /** Ses participants ne changent plus. */
  verrouillee?: boolean;
  demande?: DemandeAjout | null;
  tours: TourTontine[];
  historique: CycleHistorique[];
}

type Listes = 'montants' | 'participants' | 'noms' | 'tours' | 'historique';
export type TontineStockee = Omit<Tontine, Listes> & Partial<Pick<Tontine, Listes>>;

/** Copie d'une fiche où les listes absentes sont vides. */
export function tontineComplete<T extends TontineStockee>(fiche: T): T & Tontine {
  return {
    ...fiche,
    participants: fiche.participants ?? [],
    noms: fiche.noms ?? {},
    montants: fiche.montants ?? {},
    tours: fiche.tours ?? [],
    historique: fiche.historique ?? [],
  };
}
