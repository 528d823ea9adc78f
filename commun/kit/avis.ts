import { Injectable, signal } from '@angular/core';

export type TypeAvis = 'info' | 'succes' | 'erreur';

/** Ce que l'avis propose de faire ensuite : « Prévenir les membres ». */
export interface GesteAvis {
  nom: string;
  /** L'écran d'où il vient est peut-être parti, ou le compte : à lui de le demander. */
  faire: () => void;
}

/** Une phrase courte en bas de l'écran. */
export interface Avis {
  texte: string;
  type: TypeAvis;
  geste?: GesteAvis;
  /** Change à chaque avis : deux fois la même phrase font deux avis. */
  n: number;
}

export interface OptionsAvis {
  type?: TypeAvis;
  /** En millisecondes ; une longue phrase reste de toute façon le temps d'être lue. */
  duree?: number;
  geste?: GesteAvis | undefined;
}

const LECTURE_MS_PAR_LETTRE = 60;
/** Lire l'avis, décider, puis atteindre son bouton. */
const GESTE_MS = 12_000;

/** L'avis à l'écran : un seul à la fois, le dernier remplace celui d'avant. */
@Injectable({ providedIn: 'root' })
export class AvisCourant {
  private readonly _avis = signal<Avis | null>(null);
  readonly avis = this._avis.asReadonly();
  private minuterie: ReturnType<typeof setTimeout> | undefined;

  /** Un nombre seul vaut la durée. */
  montrer(texte: string, options: number | OptionsAvis = {}): void {
    const {
      type = 'info',
      duree,
      geste,
    }: OptionsAvis = typeof options === 'number' ? { duree: options } : options;
    const n = (this._avis()?.n ?? 0) + 1;
    this._avis.set({ texte, type, n, ...(geste && { geste }) });
    const lecture = texte.length * LECTURE_MS_PAR_LETTRE + (geste ? GESTE_MS : 0);
    this.partirDans(Math.max(duree ?? (type === 'info' ? 2_000 : 3_000), lecture));
  }

  /** `options` : un nombre seul vaut la durée. */
  succes(texte: string, options?: number | Omit<OptionsAvis, 'type'>): void {
    const reste = typeof options === 'number' ? { duree: options } : options;
    this.montrer(texte, { ...reste, type: 'succes' });
  }

  erreur(texte: string, duree?: number): void {
    this.montrer(texte, { type: 'erreur', duree });
  }

  /** La personne est sur son bouton : il ne part pas sous son doigt. */
  retenir(): void {
    clearTimeout(this.minuterie);
  }

  relacher(): void {
    if (this._avis()) this.partirDans(GESTE_MS);
  }

  /** Le geste de l'avis, une seule fois. */
  agir(): void {
    const geste = this._avis()?.geste;
    this.fermer();
    geste?.faire();
  }

  fermer(): void {
    clearTimeout(this.minuterie);
    this._avis.set(null);
  }

  private partirDans(ms: number): void {
    clearTimeout(this.minuterie);
    this.minuterie = setTimeout(() => this._avis.set(null), ms);
  }
}
