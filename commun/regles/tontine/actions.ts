// Ce que l'application demande à la fonction « tontine » du serveur, et ce qu'elle en lit.
import type { Rien } from '../genres-actions.ts';
import type { DureeTontine, ModeTontine } from './enregistrements.ts';

interface Cycle {
  nom: string;
  mode: ModeTontine;
  debut: string;
  participants: string[];
}

interface Reglages {
  montant: number;
  jourLimite: number;
  duree: DureeTontine;
}

interface DeTontine {
  tontineId: string;
}

interface DuMois extends DeTontine {
  /** AAAA-MM. */
  mois: string;
}

/** Ce qu'un membre verse pour un mois. */
export interface LotVersement {
  mois: string;
  montant: number;
}

/** Ce qu'un responsable reçoit d'un membre, pour un mois ou pour plusieurs. */
export type SaisieVersement = DeTontine & { membreId: string; mode: string } & (
    LotVersement | { lot: LotVersement[] }
  );

/** Deux tours, et qui les tient quand la personne les échange ; vide : personne. */
export interface EchangeTours {
  moisA: string;
  moisB: string;
  membreA: string;
  membreB: string;
}

/** Par action : ce qui s'envoie, ce qui revient. */
export interface ActionsTontine {
  creer: [Cycle & Reglages, { tontineId: string }];
  /** Sans réglages quand les cotisations du groupe alimentent la tontine. */
  modifier: [DeTontine & Cycle & Partial<Reglages>, Rien];
  'demander-ajout': [DeTontine & { nouveaux: string[] }, { statut: string }];
  'appliquer-ajout': [DeTontine & { nouveaux: string[] }, Rien];
  voter: [DeTontine & { choix: 'oui' | 'non' }, { statut: string }];
  tirer: [DuMois, { membreNom: string }];
  affecter: [DuMois & { membreId: string }, Rien];
  retirer: [DuMois, Rien];
  echanger: [DeTontine & EchangeTours, Rien];
  verser: [SaisieVersement, Rien];
  'annuler-versement': [DuMois & { versementId: string }, Rien];
  remettre: [DuMois & { mode: string; montant: number }, { montant: number }];
  'annuler-remise': [DuMois, Rien];
  /** `preuve` : une image, en adresse « data: ». */
  recu: [DuMois & { preuve?: string }, Rien];
  'nouveau-cycle': [DeTontine, Rien];
  supprimer: [DeTontine, Rien];
}

export type ActionTontine = keyof ActionsTontine;
