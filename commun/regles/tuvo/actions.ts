// Ce que le guide demande au serveur, et ce qu'il en lit.
import type { Lecture } from '../genres-actions.ts';

/** Ce que l'assistant offre dans un groupe. Seul « vrai » l'ouvre ; ensuite, seul « faux » retire. */
export interface EtatAssistant {
  disponible?: boolean;
  /** Les questions écrites, puis parlées. */
  ecrit?: boolean;
  vocal?: boolean;
  /** Il sait préparer des saisies. */
  peutPreparer?: boolean;
}

export interface TourTuvo {
  role: 'user' | 'assistant';
  texte: string;
}

export interface ActionsTuvo {
  etat: Lecture<{ groupeId: string }, EtatAssistant>;
  demander: Lecture<
    { groupeId: string; message: string; historique: TourTuvo[]; page: string; voix?: true },
    { texte?: string; propositions?: unknown[] }
  >;
}
