/*
 * Draws one button per commission member and emits that member's id when it is touched, leaving
 * the parent to open the record. Names, initials, role labels and facts come ready-made in the
 * entries, so nothing is computed or sorted here beyond the choice of facts and the admin mark.
 * The role only picks the colour of the label: green for responsable, orange for adjoint, plain
 * otherwise.
 */
import { Component, booleanAttribute, input, output } from '@angular/core';
import { Faits } from '@commun/kit/faits';
import type { EntreeCommission } from '@commun/regles/personnes/lignes-commissions';

/** Les membres d'une commission, chacun avec son rôle ; on y ouvre sa fiche. */
@Component({
  selector: 'w-membres-commission',
  imports: [Faits],
  template: `
    <ul class="w-liste">
      @for (e of entrees(); track e.m.id) {
        <li>
          <button
            type="button"
            class="w-ligne"
            [title]="'Ouvrir la fiche de ' + e.nom"
            (click)="ouvrir.emit(e.m.id)"
          >
            <span class="w-avatar" aria-hidden="true">{{ e.ini }}</span>
            <div>
              <b>{{ e.nom }}{{ detail() && e.m.profil === 'admin' ? ' · admin' : '' }}</b>
              <small [wFaits]="detail() ? e.meta : e.ident"></small>
            </div>
            <span
              class="w-etiquette"
              [class.vert]="e.role === 'responsable'"
              [class.orange]="e.role === 'adjoint'"
              >{{ e.libRole }}</span
            >
          </button>
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
    }
    .w-liste {
      margin-inline: calc(var(--retrait, var(--marge)) * -1);
      border-inline: 0;
      border-radius: 0;
    }
    .w-ligne {
      padding-inline: var(--retrait, var(--marge));
      text-align: left;
    }
  `,
})
export class MembresCommission {
  /**
   * Shown in the order received. Rows are tracked by member id, so an id should appear once in a
   * given list.
   */
  readonly entrees = input.required<readonly EntreeCommission[]>();
  /** Avec le téléphone, et la marque des administrateurs. */
  readonly detail = input(false, { transform: booleanAttribute });
  /** L'id du membre touché. */
  readonly ouvrir = output<string>();
}
