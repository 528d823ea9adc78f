/*
 * Displays the expenses of a period as a table, with the total in its footer. List, period, styles
 * and events come from `LignesDepenses`, as for the phone list, so both obey the same signals. An
 * admin touches a reason to emit `armer`; the row matching `arme()` then shows its delete button
 * in the last cell, and that button emits `supprimer`. The row matching `retire()` fades and
 * slides aside, but leaves the table only once `liste()` no longer holds it. Rows are tracked by
 * id, so an expense keeps its row when the list changes.
 */
import { Component } from '@angular/core';
import { Cascade } from '@commun/kit/directives/cascade';
import { Icone } from '@commun/kit/icone';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { FocusArme } from '../../partage/focus-arme';
import { LignesDepenses } from './lignes-depenses';

/** Les dépenses d'une période, dès 768 px. */
@Component({
  selector: 'w-depenses-tableau',
  imports: [Cascade, FocusArme, Icone],
  template: `
    <div class="w-carte">
      <div class="w-cadre-tableau">
        <table class="w-tableau">
          <thead>
            <tr>
              <th scope="col">Date</th>
              <th scope="col">Événement / motif</th>
              <th scope="col" class="w-montant">Montant</th>
              <th scope="col">Catégorie</th>
            </tr>
          </thead>
          <tbody wCascade>
            @for (d of liste(); track d.id) {
              <tr [class.arme]="d.id === arme()" [class.retire]="d.id === retire()">
                <td>{{ date(d.date) }}</td>
                <td class="motif">
                  @if (admin()) {
                    <button
                      type="button"
                      class="w-etendu"
                      title="Cliquer pour pouvoir supprimer cette dépense"
                      [attr.aria-pressed]="d.id === arme()"
                      (click)="armer.emit(d.id)"
                    >
                      {{ d.evenement }}
                    </button>
                  } @else {
                    {{ d.evenement }}
                  }
                </td>
                <td class="w-montant w-sort">−{{ nombre(d.montant) }} <small>FCFA</small></td>
                <td class="cat">
                  <span>
                    <span
                      class="ti"
                      [style.--fond]="style(d.categorie).fond"
                      [style.--encre]="style(d.categorie).texte"
                    >
                      <w-icone [nom]="style(d.categorie).icone" [taille]="16" />
                    </span>
                    {{ d.categorie || 'Autre' }}
                  </span>
                  @if (admin() && d.id === arme()) {
                    <button
                      type="button"
                      class="w-rond rouge"
                      [attr.aria-label]="'Supprimer la dépense ' + d.evenement"
                      wFocusArme
                      (click)="supprimer.emit(d.id)"
                    >
                      <w-icone nom="close" [taille]="16" />
                    </button>
                  }
                </td>
              </tr>
            }
          </tbody>
          <tfoot>
            <tr>
              <th scope="row" colspan="2">Total dépenses · {{ periode() }}</th>
              <td class="w-montant w-sort">−{{ nombre(total()) }} <small>FCFA</small></td>
              <td></td>
            </tr>
          </tfoot>
        </table>
      </div>
    </div>
  `,
  styles: `
    .w-carte {
      padding-block: 0;
    }
    .w-carte > .w-cadre-tableau {
      margin-block: 0;
    }
    tbody tr {
      height: 60px;
    }
    :is(th, td):not(:first-child, :last-child) {
      padding-inline: 12px;
    }
    td {
      white-space: nowrap;
    }
    .motif {
      width: 100%;
      white-space: normal;
      font-weight: 600;
    }
    .w-etendu {
      text-align: left;
    }
    .w-tableau .w-montant {
      font-weight: 650;
    }
    .cat {
      min-width: 232px;
    }
    .cat > span {
      display: flex;
      align-items: center;
      gap: 10px;
    }
    .cat .ti {
      width: 32px;
      height: 32px;
      border-radius: 10px;
    }
    .cat > .rouge {
      position: absolute;
      right: 10px;
      top: calc(50% - 22px);
    }
    .retire {
      opacity: 0;
      translate: 40px;
      transition:
        opacity 0.26s,
        translate 0.26s;
    }
  `,
})
export class DepensesTableau extends LignesDepenses {
  /**
   * Gives the template access to the imported function, since a template reads only members of its
   * class. There, `date(d.date)` calls this field with the row's own date; the two share a name
   * but not a role. The table shows the date in figures, where the phone list writes the day and
   * the month's name.
   */
  protected readonly date = dateEnChiffres;
}
