/*
 * Draws a ledger: a list of entries, a day's total and a monthly table. Only the bissap entry is
 * alive, and the vente signal carries its whole deletion. Touching its name calls armer, which
 * shows or hides the bin; the bin sets 'retire', and the end of a transition on the row sets
 * 'partie', which takes the row out of the list.
 */
import { Component, signal } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * The amounts are typed text, so a change to one must be carried to its total by hand. The day's
 * total counts the two lasting rows, 10 000 − 1 250 000 = −1 240 000, and leaves out the row that
 * can be deleted. In the table, 573 000 + 708 500 gives the same 1 281 500 as 1 505 000 − 223 500.
 */
@Component({
  selector: 'g-cahier',
  imports: [Icone],
  template: `
    <div class="large">
      <ul class="w-liste">
        <li class="w-ligne">
          <span class="w-avatar">AN</span>
          <div><b>Awa Ndiaye</b><small>Mars 2026 · Wave</small></div>
          <b class="w-montant w-entre">+10 000 <small>FCFA</small></b>
        </li>
        <li class="w-ligne">
          <span class="ti rouge"><w-icone nom="trending-down" /></span>
          <div>
            <b>Location de bâches et de chaises pour la journée de solidarité</b
            ><small>Dépense · 8 mars 2026</small>
          </div>
          <b class="w-montant w-sort">−1 250 000 <small>FCFA</small></b>
        </li>
        @if (vente() !== 'partie') {
          <li class="w-ligne" [class]="vente()" (transitionend)="vente.set('partie')">
            <span class="ti"><w-icone nom="sac" /></span>
            <div>
              <b>
                <button type="button" class="w-etendu w-sans-halo" (click)="armer()">
                  Vente de bissap
                </button>
              </b>
              <small>{{ vente() ? 'Prête à être supprimée' : 'Touchez pour supprimer' }}</small>
            </div>
            <b class="w-montant w-entre">+86 500 <small>FCFA</small></b>
            @if (vente()) {
              <button
                type="button"
                class="w-rond w-sort"
                aria-label="Supprimer l’entrée Vente de bissap"
                (click)="vente.set('retire')"
              >
                <w-icone nom="trash" [taille]="20" />
              </button>
            }
          </li>
        }
      </ul>
    </div>
    <div class="w-total large">
      <span>Total du jour</span><span class="w-montant w-sort">−1 240 000 FCFA</span>
    </div>
    <div class="w-cadre-tableau w-deborde large">
      <table class="w-tableau">
        <thead>
          <tr>
            <th>Mois</th>
            <th class="w-montant">Entrées</th>
            <th class="w-montant">Dépenses</th>
            <th class="w-montant">Solde</th>
          </tr>
        </thead>
        <tbody>
          <tr>
            <th>Février</th>
            <td class="w-montant">700 000</td>
            <td class="w-montant w-sort">−127 000</td>
            <td class="w-montant"><b>573 000</b></td>
          </tr>
          <tr>
            <th>Mars</th>
            <td class="w-montant">805 000</td>
            <td class="w-montant w-sort">−96 500</td>
            <td class="w-montant"><b>708 500</b></td>
          </tr>
        </tbody>
        <tfoot>
          <tr>
            <th>Total</th>
            <td class="w-montant">1 505 000</td>
            <td class="w-montant w-sort">−223 500</td>
            <td class="w-montant">1 281 500</td>
          </tr>
        </tfoot>
      </table>
    </div>
  `,
})
export class Cahier {
  /**
   * The signal below starts at 'arme', so the sheet opens with the bin already visible and the
   * first touch on the name puts it away.
   */
  static readonly titre = 'Le cahier';
  static readonly aide =
    'Des lignes d’un bord à l’autre, les montants à droite, un double trait au-dessus du total.';

  /** La classe de la ligne qu'on supprime en deux touches. */
  protected readonly vente = signal<'' | 'arme' | 'retire' | 'partie'>('arme');

  protected armer(): void {
    // Any non-empty state goes back to '', so a touch during 'retire' also calls the deletion off.
    // 'partie' cannot come through here, as the button has left with its row; the row returns only
    // when the component is created again.
    this.vente.update((etat) => (etat ? '' : 'arme'));
  }
}
