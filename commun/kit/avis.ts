import { Injectable, signal } from '@angular/core';

export type TypeAvis = 'info' | 'succes' | 'erreur';

/** Une phrase courte en bas de l'écran. */
export interface Avis {
  texte: string;
  type: TypeAvis;
  /** Change à chaque avis : deux fois la même phrase font deux avis. */
  n: number;
}

export interface OptionsAvis {
  type?: TypeAvis;
  /** En millisecondes ; une longue phrase reste de toute façon le temps d'être lue. */
  duree?: number;
}

const LECTURE_MS_PAR_LETTRE = 60;

/** L'avis à l'écran : un seul à la fois, le dernier remplace celui d'avant. */
@Injectable({ providedIn: 'root' })
export class AvisCourant {
  private readonly _avis = signal<Avis | null>(null);
  readonly avis = this._avis.asReadonly();
  private minuterie: ReturnType<typeof setTimeout> | undefined;

  /** Un nombre seul vaut la durée. */
  montrer(texte: string, options: number | OptionsAvis = {}): void {
    const { type = 'info', duree = type === 'info' ? 2_000 : 3_000 }: OptionsAvis =
      typeof options === 'number' ? { duree: options } : options;
    clearTimeout(this.minuterie);
    this._avis.update((avant) => ({ texte, type, n: (avant?.n ?? 0) + 1 }));
    const lecture = texte.length * LECTURE_MS_PAR_LETTRE;
    this.minuterie = setTimeout(() => this._avis.set(null), Math.max(duree, lecture));
  }

  succes(texte: string, duree?: number): void {
    this.montrer(texte, { type: 'succes', duree });
  }

  erreur(texte: string, duree?: number): void {
    this.montrer(texte, { type: 'erreur', duree });
  }
}
