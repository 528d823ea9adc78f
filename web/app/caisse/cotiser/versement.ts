import type { Cotisation, Groupe, Membre } from '@commun/regles/enregistrements';

/** Ce qu'on écrit d'un mois ou d'une carte payés ; le serveur ajoute le reste. */
export type FicheCotisation = Omit<Cotisation, 'id' | 'createdAt' | 'cle'>;

export interface LignePayee {
  id: string;
  p: Membre;
  fiche: FicheCotisation;
}

export const idsDe = (lignes: readonly LignePayee[]): string[] => lignes.map(({ id }) => id);

/** Un paiement tel qu'il était quand on l'a lancé : rien de ce qui bouge ensuite ne le change. */
export interface Versement {
  /** Le membre qui remet l'argent, pour lui et pour ses liés. */
  payeur: Membre;
  date: string;
  tresorier: string;
  /** Le groupe ouvert, avec les textes de ses messages. */
  groupe: Groupe | null;
  /** Celui du payeur : il numérote les reçus. */
  groupeDuRecu: string;
  avecRecu: boolean;
  /** Préparé par le guide : le journal le dit. */
  parTuvo: boolean;
}

/** Le reçu qui vient d'être créé. */
export interface RecuCree {
  id: string;
  numero: number;
  total: number;
  mode: string;
  destinataire: Membre;
  creeMs: number;
  lignes: {
    cotisationId: string;
    membreId: string;
    nom: string;
    mois?: string;
    nature: string;
    date?: string;
    montant: number;
  }[];
}
