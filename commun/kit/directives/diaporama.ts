import { DestroyRef, ElementRef, computed, inject, signal } from '@angular/core';
import { INTERVALLE_DIAPORAMA, indiceCirculaire } from '@commun/regles/messages/boite';
import { sansAnimation } from './mouvement';

/**
 * La place d'un carrousel qui avance seul, sauf sous la souris, sous le clavier et sans animations. À
 * construire pendant la création du composant : il démarre aussitôt et s'arrête avec lui.
 */
export class Diaporama {
  private readonly nombre: () => number;
  private readonly enPause: () => boolean;
  private readonly carte = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly indice = signal(0);
  private readonly _sens = signal<1 | -1>(1);
  private minuteur: ReturnType<typeof setInterval> | undefined;

  /** Sens du dernier passage : d'où arrive la nouvelle carte. */
  readonly sens = this._sens.asReadonly();
  readonly index = computed(() => Math.max(0, Math.min(this.indice(), this.nombre() - 1)));

  constructor(nombre: () => number, enPause: () => boolean = () => false) {
    this.nombre = nombre;
    this.enPause = enPause;
    this.demarrer();
    inject(DestroyRef).onDestroy(() => this.arreter());
  }

  aller(pas: number): void {
    this.avancer(pas);
    this.demarrer();
  }

  demarrer(): void {
    this.arreter();
    this.minuteur = setInterval(() => {
      if (this.nombre() < 2 || this.enPause() || document.visibilityState !== 'visible') return;
      if (!sansAnimation() && !this.visee()) this.avancer(1);
    }, INTERVALLE_DIAPORAMA);
  }

  arreter(): void {
    clearInterval(this.minuteur);
  }

  /** La personne va peut-être toucher ce qu'elle lit : un bouton ne change pas sous elle. */
  private visee(): boolean {
    // Après un doigt, la carte reste « survolée ».
    const souris = matchMedia('(hover: hover)').matches && this.carte.matches(':hover');
    return souris || this.carte.querySelector(':focus-visible') !== null;
  }

  private avancer(pas: number): void {
    this._sens.set(pas < 0 ? -1 : 1);
    this.indice.set(indiceCirculaire(this.index(), pas, this.nombre()));
  }
}
