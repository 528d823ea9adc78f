/*
 * Shows the products with their sales for the month, the regular clients, and a note on money
 * taken out of the till. Products and totals are computed from the shared operations and the
 * profile for the given year and month, while the clients come from the profile alone and stay the
 * same from month to month. The component only reads: it emits no event and saves nothing. On a
 * product line, the margin appears once there are sales, and the stock when it is not `null`.
 */
import { Component, computed, inject, input } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Icone } from '@commun/kit/icone';
import { MOIS } from '@commun/regles/mois/mois';
import { parProduit, totauxBusiness } from '@commun/regles/perso/bilan-business';
import { DonneesPerso } from '../donnees-perso';
import { initialesClient } from './clients';

/** Un produit qui va manquer. */
const STOCK_BAS = 3;

/** Ce qui se vend le mieux ce mois-ci, ce qu'il en reste, et les clients réguliers. */
@Component({
  selector: 'w-produits-clients',
  imports: [Icone],
  template: `
    <section class="w-carte" data-tuvo="produits">
      <h2>Produits · {{ nomMois() }}</h2>
      @if (d.business()?.produits?.length) {
        <ul class="w-liste">
          @for (p of produits(); track p.id; let rang = $index) {
            <li class="w-ligne">
              <span class="rang" [class.premier]="!rang && p.ventes">{{ rang + 1 }}</span>
              <div>
                <b>{{ p.nom }}</b>
                <small class="w-fil" style="display: flex">
                  <span>{{ p.quantite }} {{ p.quantite > 1 ? 'vendus' : 'vendu' }}</span>
                  @if (p.ventes) {
                    <span><i>·</i>marge {{ p.taux }} %</span>
                  }
                  @if (p.stock !== null) {
                    <span
                      ><i>·</i
                      ><span [class.bas]="p.stock <= stockBas"
                        >stock {{ d.nb(p.stock) }}</span
                      ></span
                    >
                  }
                </small>
              </div>
              <b class="w-montant"
                >{{ d.nb(p.ventes) }} <small>{{ d.devise() }}</small></b
              >
            </li>
          }
        </ul>
      } @else {
        <p class="w-discret">Aucun produit. « Modifier mon business » pour en ajouter.</p>
      }
      @if (r().ventes) {
        <p class="marge">
          Marge du mois (ventes − prix de revient des produits) : <b>{{ d.fmt(r().marge) }}</b>
        </p>
      }
    </section>
    @if (clients().length) {
      <section class="w-carte">
        <h2>Clients · {{ clients().length }}</h2>
        <ul class="w-liste">
          @for (c of clients(); track c.id) {
            <li class="w-ligne">
              <span class="w-avatar" aria-hidden="true">{{ initiales(c.nom) }}</span>
              <div>
                <b>{{ c.nom }}</b>
                @if (c.tel) {
                  <small>{{ c.tel }}</small>
                }
              </div>
            </li>
          }
        </ul>
      </section>
    }
    <div class="w-note">
      <w-icone nom="wallet" [taille]="20" />
      <div>
        Ce que vous retirez pour vous (« Verser dans mes finances ») sort de cette caisse et entre
        dans « Mes finances » : il ne compte pas comme une charge.
      </div>
    </div>
  `,
  styles: `
    .rang {
      display: grid;
      place-items: center;
      flex: none;
      width: 32px;
      height: 32px;
      border-radius: 50%;
      background: var(--gris-pale);
      color: var(--gris);
      font: 700 16px/1 var(--titre);
    }
    .premier {
      background: var(--gold-pale);
      color: var(--or-encre);
    }
    .bas {
      color: var(--red);
      font-weight: 600;
    }
    .marge {
      padding-top: 14px;
      font-size: 15px;
    }
    .marge b {
      white-space: nowrap;
    }
  `,
})
export class ProduitsClients {
  readonly an = input.required<number>();
  /**
   * Counts from 0, as it serves as the index into `MOIS`: 2 gives March.
   */
  readonly mois = input.required<number>();

  protected readonly d = inject(DonneesPerso);
  /**
   * Shared by the product list and the totals, so both work from the same operations.
   */
  private readonly operations = computed(() => dejaLa(this.d.operations()));
  protected readonly nomMois = computed(() => MOIS[this.mois()]);
  /**
   * The template numbers the rows in the order received here. The first is highlighted only if it
   * has sales, so a month without any puts no product forward.
   */
  protected readonly produits = computed(() =>
    parProduit(this.operations(), this.d.business(), this.an(), this.mois()),
  );
  /**
   * The template uses `ventes` and `marge` from it; the margin line is hidden while sales are
   * zero.
   */
  protected readonly r = computed(() =>
    totauxBusiness(this.operations(), this.d.business(), this.an(), this.mois()),
  );
  /**
   * Without a profile the list is empty, and the template then drops the whole card instead of
   * showing a title with 0.
   */
  protected readonly clients = computed(() => this.d.business()?.clients ?? []);

  /**
   * "Khady Gueye" gives "KG", a single word such as "Awa" gives "A", and an empty name gives an
   * empty text.
   */
  protected readonly initiales = initialesClient;
  /**
   * Templates see the members of the class, not the constants of the module, hence this field. The
   * limit is inclusive: a stock of 3 is shown in red, a stock of 4 is not.
   */
  protected readonly stockBas = STOCK_BAS;
}
