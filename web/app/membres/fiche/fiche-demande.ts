/*
 * Shows the monthly amount a member asks for, the old figure struck out beside the new one, for as
 * long as `demande()` holds a request. Reject and validate both go through `f.traiter`, with false
 * or true, and appear when `peutTraiter()` allows it; someone without that right still reads the
 * request. Nothing is kept here, so the section goes away when the shared signal empties.
 */
import { Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { formatMontant } from '@commun/regles/argent/montants';
import { FicheMembre } from './fiche-membre';

/** Le membre demande un autre montant mensuel. */
@Component({
  selector: 'w-fiche-demande',
  imports: [Icone],
  template: `
    @if (f.demande(); as demande) {
      <section class="w-note orange">
        <span class="w-avatar or" aria-hidden="true">D</span>
        <div>
          <h3>Demande de modification</h3>
          <p>
            Cotisation mensuelle :
            <s>{{ formatMontant(demande.ancien) }}</s>
            <span aria-hidden="true">&ngsp;→&ngsp;</span>
            <b>{{ formatMontant(demande.montant) }}</b>
          </p>
          <small
            >Demandée par {{ f.nom() }}{{ f.dateDemande() && ' le ' + f.dateDemande() }}.</small
          >
          @if (f.peutTraiter()) {
            <div class="w-gestes">
              <button type="button" class="w-btn" (click)="f.traiter(false)">
                <w-icone nom="ban" [taille]="18" />
                Rejeter
              </button>
              <button type="button" class="w-btn w-btn-nuit" (click)="f.traiter(true)">
                <w-icone nom="coche" [taille]="18" />
                Valider
              </button>
            </div>
          }
        </div>
      </section>
    }
  `,
  styles: `
    .w-note {
      align-items: start;
    }
    h3 {
      color: inherit;
      font-size: 17px;
    }
    b,
    s {
      white-space: nowrap;
    }
    .w-gestes {
      margin-top: var(--e3);
    }
  `,
})
export class FicheDemande {
  /**
   * The instance provided by the surrounding panel, shared with its other blocks; a decision taken
   * here is seen by them too.
   */
  protected readonly f = inject(FicheMembre);
  protected readonly formatMontant = formatMontant;
}
