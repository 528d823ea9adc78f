/*
 * Lists the payments flagged as discrepancies and offers one button on each to mark it settled.
 * The rows are derived from the discrepancy list held by the management state, and a click hands
 * the payment's id back to that state through one shared pending action. Nothing here edits the
 * rows: one disappears when the source list no longer contains it.
 */
import { Component, computed, inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { AvisCourant } from '@commun/kit/avis';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { jourDuPaiement } from '@commun/regles/argent/decisions-paiement';
import { formatNombre } from '@commun/regles/argent/montants';
import { libelleMoyen } from '@commun/regles/argent/moyens-paiement';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** L'argent reçu que les comptes n'ont pas : qui, combien, pourquoi, et un seul geste. */
@Component({
  selector: 'w-argent-a-rapprocher',
  imports: [Icone, TempsDeVoir],
  template: `
    <ul>
      @for (l of lignes(); track l.id) {
        <li>
          <div>
            <b
              >{{ l.nom }} <span class="w-repere">{{ l.repere }}</span></b
            >
            <span class="w-montant">{{ l.montant }} <small>FCFA</small></span>
          </div>
          <p>{{ l.raison }}</p>
          <button
            type="button"
            class="w-btn"
            [wTempsDeVoir]="$index"
            [disabled]="envoi.enCours() || bloque()"
            (click)="regler(l.id)"
          >
            <w-icone nom="check-circle" [taille]="18" /> C’est réglé
          </button>
        </li>
      }
    </ul>
  `,
  styles: `
    li {
      padding: 14px 0;
    }
    li + li {
      border-top: 1px solid var(--bord);
    }
    li:last-child {
      padding-bottom: 6px;
    }
    div {
      display: flex;
      align-items: baseline;
      justify-content: space-between;
      gap: var(--e3);
      line-height: 1.3;
    }
    b {
      min-width: 0;
      font-weight: 600;
      overflow-wrap: anywhere;
    }
    .w-montant {
      flex: none;
    }
    p {
      margin: 2px 0 10px;
      color: var(--muted);
      font-size: 14px;
      line-height: 1.4;
      text-wrap: pretty;
    }
  `,
})
export class ArgentARapprocher {
  private readonly g = inject(EspaceGestion);
  private readonly avis = inject(AvisCourant);
  /**
   * One action shared by all the rows, so while one payment is being settled the template disables
   * every button. Failures are shown as notices.
   */
  protected readonly envoi = new ActionEnCours((erreur) => this.avis.erreur(erreur));
  /**
   * The state's own signal, not a copy of its value, so the buttons follow it when it changes.
   */
  protected readonly bloque = this.g.lectureSeule;

  /**
   * Recomputed when the list changes; `track l.id` in the template keeps the elements of the rows
   * that remain.
   */
  protected readonly lignes = computed(() =>
    dejaLa(this.g.paiements.ecarts.docs()).map((paiement) => {
      const { id, membreId, membreNom, moyen = '', ecart } = paiement;
      // Empty parts are dropped before joining, so a payment with a day but no label for its means
      // gives the day alone, without a leading comma.
      const quand = [libelleMoyen(moyen).lib, jourDuPaiement(paiement)].filter(Boolean).join(', ');
      return {
        id,
        nom: membreNom || 'Membre',
        repere: this.g.repere(membreId),
        montant: formatNombre(ecart?.montant),
        raison: `${quand}. ${ecart?.raison ?? ''}`,
      };
    }),
  );

  protected regler(id: string): Promise<boolean> {
    // The call is wrapped in a function so that `envoi` starts it and can track it; the text is
    // the message handed over for a failure.
    return this.envoi.faire(() => this.g.paiements.regler(id), 'Action impossible');
  }
}
