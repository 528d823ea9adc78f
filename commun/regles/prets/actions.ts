// Ce que l'application demande à la fonction « pret » du serveur, et ce qu'elle en lit.
import type { Lecture, Rien } from '../genres-actions.ts';
import type { DemandePret } from './conditions.ts';
import type { SimulationPret } from './enregistrements.ts';

interface DuPret {
  pretId: string;
}

interface Remboursement extends DuPret {
  montant: number;
  /** AAAA-MM-JJ. */
  date: string;
  mode: string;
}

/** Par action : ce qui s'envoie, ce qui revient. */
export interface ActionsPret {
  simuler: Lecture<DemandePret & { groupeId: string }, { simulation: SimulationPret }>;
  demander: [DemandePret & { groupeId: string }, { simulation: SimulationPret }];
  /** `mode` : comment l'argent est remis ; `motif` : celui d'un refus. */
  decider: [DuPret & { decision: 'accorder' | 'refuser'; mode: string; motif: string }, Rien];
  rembourser: [Remboursement, Rien];
  'annuler-remboursement': [DuPret & { remboursementId: string }, Rien];
  annuler: [DuPret, Rien];
}

export type ActionPret = keyof ActionsPret;
