import { Directive, ElementRef, afterNextRender, inject, input } from '@angular/core';
import { COURBE_ENTREE, sansAnimation } from './mouvement';

const NOMBRE_MAX = 14;
const DUREE_MS = 450;
const ECART_MS = 45;

/** Les enfants entrent l'un après l'autre, une fois. */
@Directive({ selector: '[wCascade]' })
export class Cascade {
  /** Sélecteur des éléments à animer ; vide, les enfants directs. */
  readonly wCascade = input('');

  constructor() {
    const hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      if (sansAnimation() || typeof hote.animate !== 'function') return;
      [...hote.querySelectorAll<HTMLElement>(this.wCascade() || ':scope > *')]
        // Ni caché, ni « contents » : l'élément occupe une place.
        .filter((element) => element.getClientRects().length > 0)
        .slice(0, NOMBRE_MAX)
        .forEach((element, rang) =>
          element.animate([{ opacity: 0, scale: 0.96, translate: '0 8px', offset: 0 }], {
            duration: DUREE_MS,
            delay: rang * ECART_MS,
            easing: COURBE_ENTREE,
            fill: 'backwards',
          }),
        );
    });
  }
}
