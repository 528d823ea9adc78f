/*
 * Draws a round arrow at the left edge from the state held by NavigationRetour. While fleche()
 * gives a value, its p drives the opacity, the sideways shift and the final colours, and its y
 * sets the height.
 */
import { Component, inject } from '@angular/core';
import { IconeDepart } from '@commun/kit/icone-depart';
import { NavigationRetour } from './navigation-retour';

/** La flèche qui suit le doigt glissé depuis le bord gauche. */
@Component({
  selector: 'w-precedent-fleche',
  imports: [IconeDepart],
  template: `
    @if (navigation.fleche(); as f) {
      <i
        aria-hidden="true"
        [class.prete]="f.p >= 1"
        [style.top.px]="f.y"
        [style.opacity]="0.35 + 0.65 * f.p"
        [style.transform]="'translate(' + (56 * f.p - 44) + 'px, -50%)'"
      >
        <w-icone nom="chevron-left" [taille]="22" />
      </i>
    }
  `,
  styles: `
    i {
      position: fixed;
      left: 0;
      z-index: var(--z-retour);
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      border-radius: 50%;
      background: var(--gold-pale);
      color: var(--or-encre);
      box-shadow: var(--ombre-haute);
      pointer-events: none;
    }
    .prete {
      background: var(--gold);
      color: var(--btn-or-encre);
    }
  `,
})
export class PrecedentFleche {
  /**
   * Protected, not private, because the template reads it. At p = 0 the 44px disc sits at -44px,
   * just off screen; at p = 1 it rests at 12px, fully opaque.
   */
  protected readonly navigation = inject(NavigationRetour);
}
