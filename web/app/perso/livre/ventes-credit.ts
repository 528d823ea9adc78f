/*
 * Shows the sales clients still owe, grouped by client, and lets the user mark one as paid. The
 * operations pass through `dejaLa` once, and that single signal feeds both the groups and the
 * total in the heading. A tap hands the write to `ecriture`, whose progress state disables the
 * buttons while it runs, as read-only mode does. When nobody owes anything the template renders no
 * element, so the `:host:empty` style removes the component from the layout.
 */
import { Component, computed, inject } from '@angular/core';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { dateIso } from '@commun/regles/mois/mois';
import { creditsParClient, valeurBusiness } from '@commun/regles/perso/bilan-business';
import { type OperationBusiness, libelleOperation } from '@commun/regles/perso/operations';
import { positif } from '@commun/regles/perso/valeurs';
import { pluriel } from '@commun/regles/textes/pluriel';
import { DonneesPerso } from '../donnees-perso';
import { initialesClient, jourCourt } from './clients';
import { EcritureLivre } from './ecriture-livre';

/** Ce que les clients doivent encore, quel que soit le mois montré. */
@Component({
  selector: 'w-ventes-credit',
  imports: [Faits, Icone, TempsDeVoir],
  template: `
    @if (credits().length) {
      <h2 class="w-section">Ventes à crédit · {{ d.fmt(total()) }}</h2>
      <ul class="w-liste">
        @for (c of credits(); track c.cle; let rang = $index) {
          <li>
            <div class="w-ligne">
              <span class="w-avatar or" aria-hidden="true">{{ initiales(c.clientNom) }}</span>
              <div>
                <b>{{ c.clientNom }}</b>
                <small [wFaits]="compte(c.nb, 'vente') + ' · depuis le ' + jour(c.depuis)"></small>
              </div>
              <b class="w-montant"
                >{{ d.nb(c.montant) }} <small>{{ d.devise() }}</small></b
              >
            </div>
            @for (vente of c.ventes; track vente.id) {
              @let nom = libelle(vente, d.business());
              @let somme = d.fmt(montant(vente.montant));
              <div class="vente">
                <span>
                  {{ nom }} · {{ jour(vente.date) }} <b>{{ somme }}</b>
                </span>
                <button
                  type="button"
                  class="w-btn"
                  [wTempsDeVoir]="rang + '-' + $index"
                  [attr.aria-label]="'Payée : ' + nom + ', ' + somme"
                  [disabled]="d.lectureSeule() || ecriture.enCours()"
                  (click)="payee(vente)"
                >
                  <w-icone nom="coche" [taille]="18" /> Payée
                </button>
              </div>
            }
          </li>
        }
      </ul>
    }
  `,
  styles: `
    :host:empty {
      display: none;
    }
    .w-section {
      margin: 8px 0 12px;
    }
    li + li {
      border-top: 1px solid var(--bord);
    }
    .vente {
      display: flex;
      align-items: center;
      gap: var(--e3);
      padding: 4px 16px 4px 72px;
      font-size: 15px;
      line-height: 1.3;
    }
    .vente:last-child {
      padding-bottom: 12px;
    }
    .vente > span {
      flex: 1;
      min-width: 0;
    }
    .vente b {
      display: block;
      font-weight: 600;
      white-space: nowrap;
    }
    .vente .w-btn {
      gap: 4px;
      padding: 0 14px 0 10px;
      font-size: 14px;
    }
  `,
})
export class VentesCredit {
  protected readonly d = inject(DonneesPerso);
  /**
   * One instance serves the whole list, so a write in progress on one sale disables the "Payée"
   * button of all the others too.
   */
  protected readonly ecriture = new EcritureLivre();

  private readonly operations = computed(() => dejaLa(this.d.operations()));
  protected readonly credits = computed(() => creditsParClient(this.operations()));
  /**
   * The heading does not add up the rows of `credits`: it takes `creances` from `valeurBusiness`,
   * fed with the same operations. Changing which sales count as owed therefore concerns two
   * functions, or the total and the list will disagree.
   */
  protected readonly total = computed(
    () => valeurBusiness(this.d.business(), this.operations()).creances,
  );

  /**
   * A template reaches members of its class, not imports, so these plain functions are held as
   * fields.
   */
  protected readonly initiales = initialesClient;
  protected readonly jour = jourCourt;
  protected readonly libelle = libelleOperation;
  protected readonly montant = positif;
  protected readonly compte = pluriel;

  /**
   * Touches no local state: the row and the total follow `d.operations()`.
   */
  protected payee(vente: OperationBusiness): void {
    // The day is read when the write runs, so the payment carries that day and not the date of the
    // sale.
    const payer = () => this.d.marquerPayee(vente, dateIso());
    void this.ecriture.faire(payer, 'Vente marquée payée');
  }
}
