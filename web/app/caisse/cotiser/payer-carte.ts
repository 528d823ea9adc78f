/*
 * Shows the card price on a button that hands over to the shared entry state through `ouvrirCM`.
 * The button is disabled while entry is blocked, a save is running or the card form is already
 * open.
 */
import { Component, inject } from '@angular/core';
import { formatMontant } from '@commun/regles/argent/montants';
import { SaisieCotisations } from './saisie-cotisations';

/** Ouvre le paiement de la carte de membre, tant qu'une carte manque à la famille. */
@Component({
  selector: 'w-payer-carte',
  template: `
    @if (c.peutCM()) {
      <button
        type="button"
        class="w-btn"
        [disabled]="c.bloque() || c.envoi() || c.mode() === 'cm'"
        (click)="c.ouvrirCM()"
      >
        Payer · {{ formatMontant(c.cotisant.prixCM()) }}
        <small>{{ c.cotisant.carte() ? 'Cartes des liés' : 'Carte membre' }}</small>
      </button>
    }
  `,
  styles: `
    button {
      flex-direction: column;
      gap: 0;
      padding-inline: 10px;
      font-size: var(--t-note);
    }
    small {
      color: var(--muted);
      font-size: 12px;
      font-weight: 500;
    }
  `,
})
export class PayerCarte {
  /**
   * Has no provider of its own: it must sit under one, such as the contributions tab, to share its
   * mode and sending state.
   */
  protected readonly c = inject(SaisieCotisations);
  protected readonly formatMontant = formatMontant;
}
