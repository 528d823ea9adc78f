/*
 * Shows a payment mode as brand images when its exact string is a key of LOGOS_MODES, and as text
 * otherwise. The mode input feeds a computed lookup; the template loops over the result, and a
 * missing entry falls to the empty branch, which draws a symbol for cash or transfer before the
 * name. The host's tile class depends on the same lookup, so a mode without an entry gets no tile
 * background.
 */
import { Component, booleanAttribute, computed, input } from '@angular/core';
import {
  LIBELLES_MOYENS,
  MODE_ESPECES,
  MODE_OM,
  MODE_VIREMENT,
  MODE_WAVE,
} from '@commun/regles/argent/moyens-paiement';
import { Icone } from './icone';

export interface ImageMode {
  /**
   * Also the track key of the template's loop, so two images of one mode need different values.
   */
  src: string;
  /**
   * Height in CSS pixels; the width stays auto, which keeps the proportions. Visa at 16 sits
   * beside Mastercard at 24.
   */
  hauteur: number;
  alt: string;
}

/**
 * Shared by two keys of the map, so both labels show the same image and alt text.
 */
const WAVE: readonly ImageMode[] = [
  { src: 'icons/moyens/wave.png?v=1', hauteur: 30, alt: MODE_WAVE },
];

/** Les marques d'un mode de paiement ; les autres modes se disent par leur nom. */
export const LOGOS_MODES: ReadonlyMap<string, readonly ImageMode[]> = new Map([
  [MODE_WAVE, WAVE],
  ['Mode paie Wave', WAVE],
  [MODE_OM, [{ src: 'icons/moyens/orange-money.svg?v=1', hauteur: 27, alt: MODE_OM }]],
  [
    LIBELLES_MOYENS.carte,
    [
      { src: 'icons/moyens/visa.svg?v=1', hauteur: 16, alt: 'Visa' },
      { src: 'icons/moyens/mastercard.svg?v=1', hauteur: 24, alt: 'Mastercard' },
    ],
  ],
  [
    LIBELLES_MOYENS.paypal,
    [{ src: 'icons/moyens/paypal.svg?v=1', hauteur: 22, alt: LIBELLES_MOYENS.paypal }],
  ],
]);

/** Un mode de paiement, par sa marque ou par son nom. */
@Component({
  selector: 'w-logo-mode',
  imports: [Icone],
  template: `
    @for (image of images(); track image.src) {
      <img
        [src]="image.src"
        [style.height.px]="image.hauteur"
        [alt]="image.alt"
        draggable="false"
      />
    } @empty {
      @switch (mode()) {
        @case (especes) {
          <svg class="billet" [class.clair]="tuile()" viewBox="0 0 24 24" aria-hidden="true">
            <rect x="2" y="6" width="20" height="12" rx="2" />
            <circle cx="12" cy="12" r="2.6" />
            <path d="M5.5 9.5h.01M18.5 14.5h.01" />
          </svg>
        }
        @case (virement) {
          <w-icone nom="landmark" [taille]="20" />
        }
      }
      <span>{{ mode() === virement ? 'Virement' : mode() }}</span>
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      gap: 8px;
      min-width: 0;
      line-height: 1.2;
    }
    :host(.tuile-logo) {
      padding: 4px 8px;
      border-radius: 9px;
      background: var(--carte);
      color: var(--text);
    }
    img {
      width: auto;
      object-fit: contain;
    }
    .billet {
      flex: none;
      width: 22px;
      height: 22px;
      fill: none;
      stroke: var(--accent);
      stroke-width: 2;
      stroke-linecap: round;
      stroke-linejoin: round;
    }
    /* Sur une surface de couleur, l'accent ne se verrait pas. */
    .clair {
      stroke: currentColor;
    }
    span {
      display: -webkit-box;
      overflow: hidden;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
  `,
  host: { '[class.tuile-logo]': 'tuile() && !!images()' },
})
export class LogoMode {
  readonly mode = input.required<string>();
  /** Pose les marques sur un fond blanc, pour une surface de couleur. */
  readonly tuile = input(false, { transform: booleanAttribute });

  /**
   * Undefined for a mode without an entry: the loop then takes its empty branch and the host
   * binding gives false.
   */
  protected readonly images = computed(() => LOGOS_MODES.get(this.mode()));
  protected readonly especes = MODE_ESPECES;
  protected readonly virement = MODE_VIREMENT;
}
