import { Component, booleanAttribute, input, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/** Passer de l'un au suivant, dans une carte qui n'en montre qu'un ; rien quand il est seul. */
@Component({
  selector: 'w-passages',
  imports: [Icone],
  template: `
    @if (nombre() > 1) {
      <button
        type="button"
        class="w-rond"
        [title]="quoi() + ' précédent'"
        [attr.aria-label]="quoi() + ' précédent'"
        [disabled]="bornes() && index() === 0"
        (click)="aller.emit(-1)"
      >
        <w-icone nom="chevron-left" [taille]="18" />
      </button>
      <b>{{ index() + 1 }} / {{ nombre() }}</b>
      <button
        type="button"
        class="w-rond"
        [title]="quoi() + ' suivant'"
        [attr.aria-label]="quoi() + ' suivant'"
        [disabled]="bornes() && index() === nombre() - 1"
        (click)="aller.emit(1)"
      >
        <w-icone nom="chevron-right" [taille]="18" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      margin: -10px -10px -10px auto;
      font-size: 14px;
      white-space: nowrap;
    }
    :host:empty {
      display: none;
    }
  `,
})
export class Passages {
  readonly index = input.required<number>();
  readonly nombre = input.required<number>();
  /** « Événement », « Message »… au masculin. */
  readonly quoi = input.required<string>();
  /** On ne revient pas du dernier au premier. */
  readonly bornes = input(false, { transform: booleanAttribute });
  readonly aller = output<1 | -1>();
}
