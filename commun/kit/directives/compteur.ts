import { DestroyRef, Directive, ElementRef, effect, inject, input, untracked } from '@angular/core';
import { formatNombre } from '@commun/regles/argent/montants';
import { progresser, sansAnimation } from './mouvement';

const DUREE_MS = 950;

// D'une visite à l'autre, un compteur repart du dernier nombre montré sous sa clé.
const derniers = new Map<string, number>();

/** Écrit un nombre, et compte jusqu'à lui la première fois qu'il se montre. */
@Directive({ selector: '[wCompteur]' })
export class Compteur {
  readonly wCompteur = input.required<number>();
  readonly wCompteurCle = input('');
  readonly wCompteurFormat = input<(valeur: number) => string>(formatNombre);

  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private montre = false;
  private arreter?: () => void;

  constructor() {
    effect(() => {
      const valeur = Number(this.wCompteur()) || 0;
      this.wCompteurFormat(); // une devise qui change réécrit le nombre
      untracked(() => this.poser(valeur));
    });
    inject(DestroyRef).onDestroy(() => this.arreter?.());
  }

  private poser(valeur: number): void {
    const cle = this.wCompteurCle();
    const connu = cle ? derniers.get(cle) : undefined;
    const depart = connu ?? 0;
    const anime = !this.montre && depart !== valeur && !sansAnimation();
    // Un zéro peut n'être qu'une donnée en route : la vraie valeur garde son animation.
    this.montre ||= valeur !== 0 || connu !== undefined;

    this.arreter?.();
    if (cle) derniers.set(cle, valeur);
    this.ecrire(anime ? depart : valeur);
    if (!anime) return;
    this.arreter = progresser(DUREE_MS, (avance) =>
      this.ecrire(Math.round(depart + (valeur - depart) * avance)),
    );
  }

  private ecrire(valeur: number): void {
    this.element.textContent = this.wCompteurFormat()(valeur);
  }
}
