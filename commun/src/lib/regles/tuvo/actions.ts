// Ce que le guide demande au serveur, et ce qu'il en lit.
import type { Lecture } from '../actions.ts';

export interface ActionsTuvo {
  etat: Lecture<
    { groupeId: string },
    { disponible?: boolean; ecrit?: boolean; vocal?: boolean; peutPreparer?: boolean }
  >;
  demander: Lecture<
    {
      groupeId: string;
      message: string;
      historique: { role: string; texte: string }[];
      page: string;
      voix?: true;
    },
    { texte?: string; propositions?: unknown[] }
  >;
}
