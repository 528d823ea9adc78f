import { Injectable, signal } from '@angular/core';

/** Les messages déjà déposés dans les boites, et combien il y en a. */
export interface Avancee {
  deposes: number;
  total: number;
}

/**
 * La notification qui part de chaque groupe. La page qui l'a lancée a pu se fermer : celle qui revient la
 * retrouve, et n'en lance pas une seconde.
 */
@Injectable({ providedIn: 'root' })
export class NotificationsEnCours {
  private readonly parGroupe = signal<ReadonlyMap<string, Avancee>>(new Map());

  /** Où en est celle de ce groupe ; rien quand aucune ne part. */
  du(groupeId: string | null): Avancee | undefined {
    return this.parGroupe().get(groupeId ?? '');
  }

  async suivre(groupeId: string, travail: (noter: (a: Avancee) => void) => Promise<void>) {
    const noter = (avancee: Avancee | null) =>
      this.parGroupe.update((avant) => {
        const autres = [...avant].filter(([id]) => id !== groupeId);
        return new Map(avancee ? [...autres, [groupeId, avancee]] : autres);
      });
    noter({ deposes: 0, total: 0 });
    try {
      await travail(noter);
    } finally {
      noter(null);
    }
  }
}
