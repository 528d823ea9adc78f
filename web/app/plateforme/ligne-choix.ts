/*
 * Draws one numbered radio row with a name, a description and, when taken, a check icon, followed
 * by the content the parent projects. The row keeps no choice itself: a tap emits choisir, and the
 * mark moves only when the parent changes pris.
 */
import { Component, input, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/** Une réponse parmi d'autres, dans un `radiogroup` : elle se prend d'un toucher sur toute la ligne. */
@Component({
  selector: 'w-ligne-choix',
  imports: [Icone],
  host: { class: 'w-ligne' },
  template: `
    <span class="numero">{{ numero() }}</span>
    <div>
      <b>
        <button
          type="button"
          role="radio"
          class="w-etendu w-sans-halo"
          [attr.aria-checked]="pris()"
          (click)="choisir.emit()"
        >
          {{ choix().nom }}
        </button>
      </b>
      <small>{{ choix().desc }}</small>
    </div>
    @if (pris()) {
      <w-icone class="pris" nom="check-circle" />
    }
    <ng-content />
  `,
  styles: `
    .numero {
      flex: none;
      width: 20px;
      color: var(--muted);
      font-size: var(--t-aide);
      text-align: center;
    }
    .pris {
      color: var(--ok);
    }
  `,
})
export class LigneChoix {
  readonly numero = input.required<number>();
  readonly choix = input.required<{ nom: string; desc: string }>();
  readonly pris = input(false);
  /**
   * Carries no value and fires again on a row already taken, so the parent must know which row it
   * listens to.
   */
  readonly choisir = output<void>();
}
