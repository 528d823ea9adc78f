// Ce que l'application demande au serveur sur les fiches et les comptes des personnes.
import type { Lecture, Rien } from '../genres-actions.ts';

interface DuMembre {
  uid: string;
  groupeId: string;
}

interface DeDemande {
  id: string;
}

/** Un numéro ou une adresse changés par un autre attendent l'accord de la personne. */
export interface ActionsCoordonnees {
  'proposer-email': [DuMembre & { email: string }, Rien];
  'proposer-tel': [DuMembre & { tel: string; indicatif: string }, Rien];
  /** Le contact que sa nomination a écarté est bien à la personne connectée. */
  reconnaitre: [Rien, Rien];
  /** L'ancien numéro n'est pas à elle : son compte se ferme, et s'ouvre de nouveau par celui-ci. */
  'reprendre-numero': [DuMembre & { tel: string; indicatif: string }, Rien];
  annuler: [DeDemande, Rien];
  confirmer: [DeDemande, Rien];
  refuser: [DeDemande, Rien];
}

export interface ActionsCompte {
  /** Donne un matricule au groupe qui n'en a pas. */
  codeGroupe: [{ groupeId: string }, { code?: string; erreur?: string }];
  reactiver: [
    { uid: string },
    {
      ok?: boolean;
      erreur?: string;
      adhesion?: boolean;
      motDePasseParDefaut?: boolean;
      /** Le serveur l'a noté lui-même, ou n'avait plus rien à faire. */
      auJournal?: boolean;
    },
  ];
  /** Un lot de comptes jamais ouverts ; à redemander tant qu'il en reste. */
  mdpDefaut: [
    { groupeId: string },
    { ok?: boolean; appliques?: number; traites?: number; reste?: number; erreur?: string },
  ];
}

export interface ActionsCarteVisite {
  jeton: Lecture<DuMembre, { jeton: string }>;
}
