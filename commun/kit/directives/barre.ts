/*
 * Grows a bar from 0% to its percentage the first time that is above zero, then writes later
 * values directly. An effect follows the input; the final length is written first and the
 * animation laid over it, so the bar is right even when nothing animates.
 */
import { Directive, ElementRef, effect, inject, input, untracked } from '@angular/core';
import { COURBE_ENTREE, sansAnimation } from './mouvement';

const DUREE_MS = 900;
const DELAI_MS = 120;

/** Une barre qui pousse jusqu'à son pourcentage, la première fois qu'il dépasse zéro. */
@Directive({ selector: '[wBarre]' })
export class Barre {
  readonly wBarre = input.required<number>();
  /** Propriété de style qui porte la longueur. */
  readonly wBarreAxe = input('width');

  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private montree = false;
  private animation?: Animation;

  constructor() {
    this.element.style.transition = 'none';
    effect(() => {
      // NaN becomes 0 and 130 becomes 100.
      const part = Math.min(100, Math.max(0, Number(this.wBarre()) || 0));
      untracked(() => this.poser(part));
    });
  }

  private poser(part: number): void {
    const axe = this.wBarreAxe();
    const anime =
      !this.montree && part > 0 && !sansAnimation() && typeof this.element.animate === 'function';
    this.montree ||= part > 0;
    this.animation?.cancel();
    this.element.style.setProperty(axe, `${part}%`);
    if (!anime) return;
    // With only a starting keyframe, the animation ends on the style just set.
    this.animation = this.element.animate([{ [axe]: '0%', offset: 0 }], {
      duration: DUREE_MS,
      delay: DELAI_MS,
      easing: COURBE_ENTREE,
      fill: 'backwards',
    });
  }
}
