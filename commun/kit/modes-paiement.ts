/*
 * Lays payment modes out as a two-column radio group and emits the clicked one without storing it:
 * the checked button changes only when the parent passes a new valeur. The list goes through
 * ordre, which by default moves modes with a receipt to the end and keeps the given order inside
 * both groups. With an odd count the last button spans both columns: of three, the third has index
 * 2, which is even and last.
 */
import { Component, booleanAttribute, computed, input, output } from '@angular/core';
import { modeAvecRecu } from '@commun/regles/argent/moyens-paiement';
import { Fleches } from './directives/fleches';
import { LogoMode } from './logo-mode';

/** Comment un versement enregistré par un responsable a été payé. Le choix appartient à l'écran. */
@Component({
  selector: 'w-choix-mode',
  imports: [LogoMode],
  template: `
    @for (mode of ordre(); track mode) {
      <button
        type="button"
        role="radio"
        [title]="mode"
        [attr.aria-label]="recu(mode) ? mode + ', reçu à confirmer' : mode"
        [attr.aria-checked]="mode === valeur()"
        [class.seule]="$last && $even"
        (click)="choisi.emit(mode)"
      >
        <w-logo-mode [mode]="mode" />
        @if (recu(mode)) {
          <small>reçu à confirmer</small>
        }
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 10px;
    }
    button {
      display: grid;
      place-content: center;
      justify-items: center;
      height: 56px;
      min-width: 0;
      padding: 0 8px;
      border: 1.5px solid var(--bord-fort);
      border-radius: var(--r-champ);
      background-color: var(--carte);
      font-weight: 600;
    }
    [aria-checked='true'] {
      border-color: var(--accent-dark);
      background-color: var(--accent-pale);
      box-shadow: inset 0 0 0 1px var(--accent-dark);
    }
    .seule {
      grid-column: 1 / -1;
    }
    small {
      color: var(--muted);
      font-size: var(--t-note);
      font-weight: 500;
    }
  `,
  hostDirectives: [Fleches],
  host: { role: 'radiogroup', 'aria-label': 'Mode de paiement' },
})
export class ChoixMode {
  /**
   * Each string is track key, label and emitted value at once, so a duplicate would show two
   * checked buttons.
   */
  readonly modes = input.required<readonly string[]>();
  /**
   * Compared strictly with each mode; a value missing from the list leaves every button unchecked.
   */
  readonly valeur = input('');
  /** Aucun de ces versements ne donnera de reçu. */
  readonly sansRecu = input(false, { transform: booleanAttribute });
  /** Les modes restent dans l'ordre donné. */
  readonly dansLOrdre = input(false, { transform: booleanAttribute });
  /**
   * Fires on a click on the checked mode too.
   */
  readonly choisi = output<string>();

  // Un versement sans trace ailleurs demande un pas de plus au membre : il vient après.
  protected readonly ordre = computed(() =>
    this.dansLOrdre()
      ? this.modes()
      : [
          ...this.modes().filter((mode) => !modeAvecRecu(mode)),
          ...this.modes().filter(modeAvecRecu),
        ],
  );

  /**
   * Feeds both the visible note and the aria-label, so they agree; sansRecu silences them without
   * changing the order.
   */
  protected recu(mode: string): boolean {
    return !this.sansRecu() && modeAvecRecu(mode);
  }
}
