/*
 * Offers the payment methods as a group of radio tiles and reports the one picked. Labels are
 * derived from the list of method codes, and the arrow-key directive is applied to the host
 * itself. No selection is stored here: the parent receives choisi and must pass the new value back
 * through valeur, otherwise the tiles keep showing the old choice.
 */
import { Component, computed, input, output } from '@angular/core';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { LogoMode } from '@commun/kit/logo-mode';
import { libelleMoyen } from '@commun/regles/argent/moyens-paiement';

/** Comment un membre veut payer en ligne. Le choix appartient à l'écran. */
@Component({
  selector: 'w-choix-moyen',
  imports: [Choix, LogoMode],
  template: `
    @for (m of tuiles(); track m.moyen) {
      <button [wChoix]="m.moyen" [choisi]="valeur()" (choisiChange)="choisi.emit($event)">
        <w-logo-mode aria-hidden="true" [mode]="m.lib" />
        <span>
          {{ m.lib }} <small>{{ m.sous }}</small>
        </span>
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(auto-fit, minmax(min(270px, 100%), 1fr));
      gap: var(--e2);
    }
    button {
      display: flex;
      align-items: center;
      gap: var(--e3);
      min-height: 60px;
      padding: 6px 12px;
      border: 1.5px solid var(--bord-fort);
      border-radius: var(--r-champ);
      background: var(--carte);
      font-weight: 600;
      line-height: 1.3;
      text-align: left;
    }
    [aria-checked='true'] {
      border-color: var(--accent-dark);
      background: var(--accent-pale);
      box-shadow: inset 0 0 0 1px var(--accent-dark);
    }
    w-logo-mode {
      flex: none;
      width: 92px;
    }
    small {
      display: block;
      color: var(--muted);
      font-size: var(--t-aide);
      font-weight: 400;
    }
    button:last-child:nth-child(odd) {
      grid-column: 1 / -1;
    }
  `,
  hostDirectives: [Fleches],
  host: { role: 'radiogroup', 'aria-label': 'Moyen de paiement' },
})
export class ChoixMoyen {
  /** Ceux du groupe : « wave-lien », « carte »… */
  readonly moyens = input.required<readonly string[]>();
  /**
   * Compared with each tile's code, not its label; a value matching no code leaves every tile
   * unselected.
   */
  readonly valeur = input('');
  readonly choisi = output<string>();

  /**
   * Joins each code to the label and subtitle from libelleMoyen, in the order received. The code
   * also serves as the tracking key, so it should appear once in the list.
   */
  protected readonly tuiles = computed(() =>
    this.moyens().map((moyen) => ({ moyen, ...libelleMoyen(moyen) })),
  );
}
