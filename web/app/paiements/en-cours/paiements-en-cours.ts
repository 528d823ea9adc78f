import { Component, inject, input, output } from '@angular/core';
import type { Paiement } from '@commun/regles/enregistrements';
import { PaiementEnCours, type SelonPaiement } from './paiement-en-cours';
import { PaiementsSuivis } from './paiements-suivis';

/**
 * Les paiements par lien du membre, partout où il doit de l'argent :
 *
 *   <w-paiements-en-cours
 *     [pour]="pour" [payable]="payable" (payer)="ouvrirForm()" />
 */
@Component({
  selector: 'w-paiements-en-cours',
  imports: [PaiementEnCours],
  template: `
    @for (id of suivis.ids(); track id) {
      <w-paiement-en-cours
        [id]="id"
        [pour]="pour()"
        [debut]="debut()"
        [payable]="payable()"
        [clos]="clos()"
        [versee]="versee()"
        (payer)="payer.emit($event)"
      />
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e3);
      margin-bottom: var(--e4);
    }
    :host:not(:has(> :not([hidden]))) {
      display: none;
    }
  `,
})
export class PaiementsEnCours {
  /** Ceux que montre cet écran. */
  readonly pour = input.required<SelonPaiement>();
  /** Premier mois de l'exercice du groupe. */
  readonly debut = input(0);
  /** Refusé, peut-il se payer de nouveau d'ici ? */
  readonly payable = input.required<SelonPaiement>();
  /** Ce qu'il règle est passé : il se prouve encore, et ne se paie plus. */
  readonly clos = input<SelonPaiement>(() => false);
  /** Ce qu'il règle l'est déjà : le payer serait donner en plus. */
  readonly versee = input<SelonPaiement>(() => false);
  /** Refusé, le membre veut payer de nouveau. */
  readonly payer = output<Paiement>();

  protected readonly suivis = inject(PaiementsSuivis);
}
