/*
 * Draws a small gold card marked CM and says in words which year's membership card is paid. The
 * drawing is hidden from screen readers, so the host element carries the role, the label and the
 * tooltip, both fed by one computed text.
 */
import { Component, computed, input } from '@angular/core';
import { dateJuste } from '@commun/regles/mois/heure-juste';

/** La carte de membre de l'année est payée. */
@Component({
  selector: 'w-carte-cm',
  template: `
    <svg viewBox="0 0 46 28" aria-hidden="true">
      <rect class="carte" x="1" y="1" width="44" height="26" rx="4.5" stroke-width="1.2" />
      <circle cx="11.5" cy="11.6" r="3.8" />
      <path d="M5.1 22.4C5.1 18.9 8 17 11.5 17s6.4 1.9 6.4 5.4Z" />
      <text x="31.5" y="17.6" text-anchor="middle">CM</text>
    </svg>
  `,
  styles: `
    :host {
      display: inline-block;
      width: 30px;
      height: 18px;
      vertical-align: middle;
    }
    svg {
      display: block;
      width: 100%;
      height: 100%;
      fill: var(--btn-or-encre);
    }
    .carte {
      fill: var(--btn-or);
      stroke: var(--btn-or-bord);
    }
    text {
      font: 900 11px var(--texte);
    }
    @media (min-width: 1025px) {
      :host {
        width: 38px;
        height: 23px;
      }
    }
  `,
  host: { role: 'img', '[attr.aria-label]': 'libelle()', '[title]': 'libelle()' },
})
export class CarteCm {
  /**
   * The default year is read once, when the component is created; a badge left on screen over New
   * Year keeps the old one unless the parent binds a year.
   */
  readonly annee = input<number | string>(dateJuste().getFullYear());
  protected readonly libelle = computed(() => `Carte de membre ${this.annee()} payée`);
}
