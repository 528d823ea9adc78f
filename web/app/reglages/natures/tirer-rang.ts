import { DestroyRef, inject, signal } from '@angular/core';
import { decalageGlisser, indexCible } from '@commun/regles/argent/natures';

/** À cette distance du haut ou du bas de la fenêtre, la page défile. */
const BORD = 70;
/** Pixels de trop près du bord pour un pixel de défilement par image. */
const LENTEUR = 6;

interface Tirage {
  id: string;
  /** Sa place au départ, et celle qu'il prendrait. */
  de: number;
  vers: number;
  /** De combien de pixels il suit le doigt. */
  dy: number;
  /** Hauteur d'un rang. */
  h: number;
}

/**
 * Un rang qu'on tire par sa poignée ; les autres s'écartent, et rien ne se range avant qu'on le lâche :
 *
 *   <li [style.translate]="tirer.decalage(id, i)"><button (pointerdown)="tirer.saisir($event, id, i, hauteur)">
 */
export class TirerRang {
  private readonly _tirage = signal<Tirage | null>(null);
  readonly tirage = this._tirage.asReadonly();

  private readonly nombre: () => number;
  private readonly ranger: (id: string, vers: number) => void;
  private fin: AbortController | null = null;
  private doigt = 0;
  private depart = 0;

  constructor(nombre: () => number, ranger: (id: string, vers: number) => void) {
    this.nombre = nombre;
    this.ranger = ranger;
    inject(DestroyRef).onDestroy(() => this.lacher(false));
  }

  saisir(evenement: PointerEvent, id: string, de: number, h: number): void {
    if (this._tirage() || evenement.button !== 0) return;
    evenement.preventDefault();
    const poignee = evenement.currentTarget as HTMLElement;
    const { pointerId } = evenement;
    this.doigt = evenement.clientY;
    this.depart = this.doigt + scrollY;
    this._tirage.set({ id, de, vers: de, dy: 0, h });
    this.fin = new AbortController();
    const { signal } = this.fin;
    const suivre = (nom: 'pointermove' | 'pointerup' | 'pointercancel', faire: () => void) =>
      poignee.addEventListener(
        nom,
        (e) => {
          if (e.pointerId !== pointerId) return;
          this.doigt = e.clientY;
          faire();
        },
        { signal },
      );
    suivre('pointermove', () => this.maj());
    suivre('pointerup', () => this.lacher(true));
    suivre('pointercancel', () => this.lacher(false));
    // La capture se rend d'elle-même quand le doigt se lève.
    poignee.setPointerCapture(pointerId);
    this.defiler(signal);
  }

  /** De combien le rang `place` se dessine plus bas. */
  decalage(id: string, place: number): string | null {
    const t = this._tirage();
    if (!t) return null;
    return `0 ${id === t.id ? t.dy : decalageGlisser(place, t.de, t.vers) * t.h}px`;
  }

  private maj(): void {
    const t = this._tirage();
    if (!t) return;
    const n = this.nombre();
    const ecart = this.doigt + scrollY - this.depart;
    const dy = Math.min(Math.max(ecart, -t.de * t.h), (n - 1 - t.de) * t.h);
    const vers = indexCible(t.de, dy, t.h, n);
    if (dy !== t.dy || vers !== t.vers) this._tirage.set({ ...t, dy, vers });
  }

  /** Une fois par image, tant que le rang est tenu. */
  private defiler(signal: AbortSignal): void {
    requestAnimationFrame(() => {
      if (signal.aborted) return;
      const haut = BORD - this.doigt;
      const bas = this.doigt - (innerHeight - BORD);
      const pas = haut > 0 ? -Math.ceil(haut / LENTEUR) : Math.ceil(Math.max(bas, 0) / LENTEUR);
      if (pas) {
        scrollBy({ top: pas, behavior: 'instant' });
        this.maj();
      }
      this.defiler(signal);
    });
  }

  private lacher(garder: boolean): void {
    const t = this._tirage();
    this.fin?.abort();
    this.fin = null;
    this._tirage.set(null);
    if (t && garder && t.vers !== t.de) this.ranger(t.id, t.vers);
  }
}
