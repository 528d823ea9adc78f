import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';

/**
 * La croix d'une ligne qui vient de s'armer : une seconde touche du clavier suffit à supprimer, le temps
 * d'avoir vu la croix.
 */
@Directive({ selector: 'button[wFocusArme]', hostDirectives: [TempsDeVoir] })
export class FocusArme {
  constructor() {
    const { nativeElement: croix } = inject<ElementRef<HTMLElement>>(ElementRef);
    let minuteur: ReturnType<typeof setTimeout> | undefined;
    afterNextRender(() => {
      minuteur = setTimeout(() => croix.focus({ preventScroll: true }), 30);
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(minuteur));
  }
}
