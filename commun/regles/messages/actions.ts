// Ce que l'application demande au serveur pour joindre les personnes hors d'elle.
import type { Lecture } from '../genres-actions.ts';

export interface ActionsWhatsapp {
  /** `pret` : le serveur peut envoyer lui-même. */
  etat: Lecture<{ groupeId?: string }, { pret?: boolean; utilises?: number; quota?: number }>;
  acces: [{ uid: string }, { ok?: boolean; message?: string }];
  'etat-acces': Lecture<
    { uid: string },
    { dernier?: { statut: string; le: unknown; message?: string } | null }
  >;
}

/** Des avis déjà écrits, à signaler sur les téléphones. */
export interface ActionsNotifierRappel {
  '': [
    {
      groupeId: string | null;
      envois: { membreId: string; rappelId: string; titre: string; corps: string }[];
    },
    { notifies?: number; echecs?: number },
  ];
}
