/*
 * Displays the expenses of a period as a phone list, ending with their total. State and events
 * come from `LignesDepenses`; this class adds only the short date. For an admin, touching a name
 * emits `armer`; the row whose id equals `arme()` then swaps its icon for a delete button, which
 * emits `supprimer`. Nothing is deleted here: the parent acts on these events.
 */
import { Component } from '@angular/core';
import { Cascade } from '@commun/kit/directives/cascade';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { MOIS_MINUSCULES } from '@commun/regles/mois/mois';
import { FocusArme } from '../../partage/focus-arme';
import { LignesDepenses } from './lignes-depenses';

/** Les dépenses d'une période, sur téléphone. */
@Component({
  selector: 'w-depenses-liste',
  imports: [Faits, Cascade, FocusArme, Icone],
  template: `
    <ul class="w-liste" wCascade>
      @for (d of liste(); track d.id) {
        <li
          class="w-ligne w-arret"
          [class.arme]="d.id === arme()"
          [class.retire]="d.id === retire()"
        >
          @if (d.id !== arme()) {
            <span
              class="ti"
              [style.--fond]="style(d.categorie).fond"
              [style.--encre]="style(d.categorie).texte"
            >
              <w-icone [nom]="style(d.categorie).icone" />
            </span>
          }
          <div>
            <b>
              @if (admin()) {
                <button
                  type="button"
                  class="w-etendu"
                  [attr.aria-pressed]="d.id === arme()"
                  (click)="armer.emit(d.id)"
                >
                  {{ d.evenement }}
                </button>
              } @else {
                {{ d.evenement }}
              }
            </b>
            <small [wFaits]="(d.categorie || 'Autre') + ' · ' + jour(d.date)"></small>
          </div>
          <b class="w-montant w-sort">−{{ nombre(d.montant) }} <small>FCFA</small></b>
          @if (admin() && d.id === arme()) {
            <button
              type="button"
              class="w-rond rouge"
              aria-label="Supprimer la dépense"
              wFocusArme
              (click)="supprimer.emit(d.id)"
            >
              <w-icone nom="close" [taille]="16" />
            </button>
          }
        </li>
      }
      <li class="w-ligne somme">
        <div>Total dépenses · {{ periode() }}</div>
        <span class="w-montant w-sort">−{{ nombre(total()) }} <small>FCFA</small></span>
      </li>
    </ul>
  `,
  styles: `
    .w-etendu {
      text-align: left;
    }
    .rouge {
      margin-right: -8px;
    }
    .somme {
      min-height: 0;
      border-top: 4px double var(--text);
      font-weight: 700;
    }
  `,
})
export class DepensesListe extends LignesDepenses {
  /**
   * Day and month without the year. A date that cannot be read comes back as received, and a
   * missing one gives an empty text.
   */
  protected jour(date = ''): string {
    // Anchored at the start only, so a time after the date does no harm. `2025-10-08` gives `10`
    // and `08`; without a match, the empty array leaves both undefined.
    const [, mois, jour] = /^\d{4}-(\d{2})-(\d{2})/.exec(date) ?? [];
    // `10` reads index 9. An undefined month becomes `NaN` and `00` becomes -1: neither finds a
    // name.
    const nom = MOIS_MINUSCULES[Number(mois) - 1];
    // `Number` drops the leading zero: `08` is shown as 8.
    return nom ? `${Number(jour)} ${nom}` : date;
  }
}
