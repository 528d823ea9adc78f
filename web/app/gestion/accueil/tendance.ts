/*
 * Shows a monthly trend as a small coloured label, using figures already computed elsewhere; the
 * host element adds no box to the layout.
 */
import { Component, input } from '@angular/core';
import type { Tendance as Chiffres } from '@commun/regles/argent/tableau-de-bord';

/** Un mois comparé au précédent. */
@Component({
  selector: 'w-tendance',
  template: `
    @if (de(); as t) {
      <span
        [class]="'w-etiquette ' + t.sens + ' ' + t.bon"
        [class.vert]="t.bon === 'bon'"
        [class.rouge]="t.bon === 'mauvais'"
        [title]="t.titre"
        >{{ t.fleche }} {{ t.texte }} <small>vs {{ t.vs }}</small></span
      >
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    small {
      font-weight: 500;
    }
  `,
})
export class Tendance {
  /**
   * Required yet nullable: a parent has to bind it, and null renders nothing.
   */
  readonly de = input.required<Chiffres | null>();
}
