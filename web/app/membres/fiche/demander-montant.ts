/*
 * Draws the request for another amount: the pending one with its old and new figures, the
 * projected field, then one of three endings chosen by `actionDemande()`, and last the message.
 * `'annuler'` gives the cancel button, another truthy value the send or replace button, and a
 * falsy one a plain hint. It keeps no state of its own: figures and messages are read from the
 * `demande` object handed in by the parent, and the clicks go back to that object's methods.
 */
import { Component, booleanAttribute, input } from '@angular/core';
import { formatMontant } from '@commun/regles/argent/montants';
import type { DemandeMontant } from './demande-montant';

/**
 * Narrowed to what the template uses, so the parent may pass a larger object as long as it carries
 * these members.
 */
type Demande = Pick<
  DemandeMontant,
  | 'montantDemande'
  | 'demandeSoi'
  | 'actionDemande'
  | 'avisDemande'
  | 'envoiDemande'
  | 'demanderMontant'
  | 'annulerDemande'
>;

/** La demande d'un autre montant : celle qui attend, puis ce qu'on peut en faire. Le champ se place dedans. */
@Component({
  selector: 'w-demander-montant',
  template: `
    @if (demande().demandeSoi(); as attend) {
      <p>
        Demande en attente : <s>{{ formatMontant(attend.ancien) }}</s> →
        <b>{{ formatMontant(attend.montant) }}</b>, à valider par le trésorier ou l'administrateur.
      </p>
    }
    <ng-content />
    @let eteint = inactif() || demande().envoiDemande();
    @let action = demande().actionDemande();
    @if (action === 'annuler') {
      <button type="button" class="w-btn" [disabled]="eteint" (click)="demande().annulerDemande()">
        Annuler la demande
      </button>
    } @else if (action) {
      <button
        type="button"
        class="w-btn"
        [class.w-btn-or]="principal()"
        [disabled]="eteint"
        (click)="demande().demanderMontant()"
      >
        {{ action === 'envoyer' ? 'Envoyer' : 'Remplacer' }} la demande ({{
          formatMontant(demande().montantDemande())
        }})
      </button>
    } @else {
      <p class="w-discret">
        Modifiable : votre demande sera validée par le trésorier ou l'administrateur.
      </p>
    }
    @if (demande().avisDemande(); as avis) {
      <p role="status" [class]="avis.startsWith('⚠') ? 'w-sort' : 'w-entre'">{{ avis }}</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e3);
    }
    s {
      color: var(--muted);
    }
    s,
    b {
      white-space: nowrap;
    }
    .w-btn {
      padding-inline: 12px;
    }
  `,
})
export class DemanderMontant {
  readonly demande = input.required<Demande>();
  /**
   * `booleanAttribute` lets a parent write the bare attribute, without a value, for true. It is
   * joined in the template with `envoiDemande()`, so a second click cannot leave while a request
   * is being sent.
   */
  readonly inactif = input(false, { transform: booleanAttribute });
  /** C'est ce qu'on vient faire sur cet écran. */
  readonly principal = input(false, { transform: booleanAttribute });
  /**
   * A template sees class members and not imports, hence this copy.
   */
  protected readonly formatMontant = formatMontant;
}
