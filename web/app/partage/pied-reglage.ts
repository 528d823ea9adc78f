/*
 * Shows the outcome of a save beside the button that asks for it. It saves nothing itself: the
 * parent supplies the state and the lock, and receives the click as an event.
 */
import { Component, input, output } from '@angular/core';

/** Le pied d'un panneau de réglages : ce qu'a donné l'enregistrement, et le bouton qui le demande. */
@Component({
  selector: 'w-pied-reglage',
  template: `
    <span role="status" [class.erreur]="etat()?.erreur">{{ etat()?.texte }}</span>
    <button type="button" class="w-btn" [disabled]="bloque()" (click)="enregistrer.emit()">
      <ng-content />
    </button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--e3);
      margin-top: var(--e5);
    }
    span {
      flex: 1 1 160px;
      color: var(--ok);
      font-size: 14px;
      font-weight: 600;
      line-height: 1.3;
    }
    .erreur {
      color: var(--red);
    }

    @media (max-width: 767px) {
      .w-btn {
        flex: 1 1 100%;
      }
    }
  `,
})
export class PiedReglage {
  /**
   * Null empties the text but leaves the status element in place, so a later message is a change
   * that screen readers can announce.
   */
  readonly etat = input.required<{ texte: string; erreur?: boolean } | null>();
  readonly bloque = input(false);
  readonly enregistrer = output<void>();
}
