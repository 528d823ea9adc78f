// Ce qu'une phrase peut demander à l'assistant.

export interface Versement {
  quoi: 'cotisation' | 'carte';
  /** « Awa a payé avril ? », « Awa n'a pas payé avril » : la réponse est dans les comptes. */
  question: boolean;
  /** « N'a pas payé » */
  nie?: boolean;
  /** Le nom du membre, son matricule ou son numéro. */
  nom: string;
  mois: string[];
  /** « Trois mois », sans dire lesquels. */
  nombre: number;
  /** L'année dite après le mois ou la carte ; sinon, celle d'aujourd'hui. */
  annee: number | null;
  /** 0 : son montant habituel. */
  montant: number;
  /** Cette somme est celle de chaque mois. */
  parMois: boolean;
  /** Vide : la phrase ne le dit pas. */
  mode: string;
  /** « Awa a donné 2 000 » : ses mois, ou un don. Sans le mois, rien ne le dit. */
  donne: boolean;
  /** « Awa 5 000 avril » : un nom, un mois, une somme, et pas de verbe. */
  sansVerbe: boolean;
}

export interface Depense {
  quoi: 'depense';
  montant: number;
  motif: string;
  categorie: string;
  date: string;
  /** « J'ai payé le gamou » : une dépense, ou sa part d'un événement du groupe. */
  paye: boolean;
}

/** Où en est quelqu'un de ses cotisations, et ce qu'il doit. */
export interface Situation {
  quoi: 'a-jour';
  /** Vide : la personne qui parle. */
  nom: string;
}

/** Qui a payé ce mois, ou ne l'a pas payé. */
export interface Payeurs {
  quoi: 'payeurs';
  ont: boolean;
  /** De 0 à 11 ; `null` : le mois en cours. */
  mois: number | null;
}

/** Les cotisations d'un mois, ou ses dépenses. */
export interface TotalDuMois {
  quoi: 'total' | 'total-depenses';
  /** De 0 à 11 ; `null` : le mois en cours. */
  mois: number | null;
}

export type Demande =
  | Versement
  | Depense
  | Situation
  | Payeurs
  | TotalDuMois
  /** `aJour` : ceux qui ne le sont pas. */
  | { quoi: 'retards'; aJour?: boolean }
  /** `poli` : « bonjour », « merci », « laisse tomber » ; `somme` : « transport 5 000 ». */
  | { quoi: 'aide'; poli?: boolean; somme?: boolean }
  | {
      quoi:
        | 'caisse'
        | 'ici'
        | 'comment-payer'
        | 'comment-depenser'
        | 'comment-noter'
        /** Enlever, corriger, ou parler d'une dépense déjà notée. */
        | 'defaire'
        /** De l'argent, mais quelque chose de la phrase n'est pas compris. */
        | 'flou'
        | 'flou-depense'
        | 'jour-flou'
        /** « J'ai payé transport » : une chose, ou un nom mal entendu. */
        | 'paye-quoi'
        /** « Oumou paie 3 000 par mois » */
        | 'habitude'
        /** « Trois mille » */
        | 'en-lettres';
    };
