/*
 * Lays out four totals taken from the shared `FicheMembre`. Unlike the summary block, it keeps its
 * labels in place from the start and puts « … » where a figure is not known yet, so the grid does
 * not appear late. The test bears on the situation itself, not on each figure: a real zero is
 * shown as 0, and zero late months stay without the highlight.
 */
import { Component, inject } from '@angular/core';
import { formatMontant } from '@commun/regles/argent/montants';
import { pluriel } from '@commun/regles/textes/pluriel';
import { FicheMembre } from './fiche-membre';

/** Ce que le membre a versé, et ce qu'il doit. */
@Component({
  selector: 'w-fiche-situation',
  template: `
    @let s = f.situation();
    <dl>
      <div>
        <dt>Total cotisé depuis l'inscription</dt>
        <dd>{{ s ? formatMontant(s.total) : '…' }}</dd>
      </div>
      <div>
        <dt>Paiements</dt>
        <dd>{{ s ? s.paiements : '…' }}</dd>
      </div>
      <div>
        <dt>Mois en retard ({{ f.libAn() }})</dt>
        <dd [class.w-sort]="!!s?.retard">
          {{ s ? s.retard : '…' }}
        </dd>
      </div>
      <div>
        <dt>Événements</dt>
        <dd>{{ s ? pluriel(s.parts, 'participation') : '…' }}</dd>
      </div>
    </dl>
  `,
  styles: `
    dl {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: var(--e4) var(--e3);
    }
    div {
      display: flex;
      flex-direction: column;
      justify-content: space-between;
      gap: 2px;
    }
    dt {
      color: var(--muted);
      font-size: var(--t-aide);
      line-height: 1.3;
    }
    dd {
      font: 700 19px/1.2 var(--titre);
    }
  `,
})
export class FicheSituation {
  protected readonly f = inject(FicheMembre);
  /**
   * Both formatters are held as fields because the template can call only what the component
   * exposes.
   */
  protected readonly formatMontant = formatMontant;
  protected readonly pluriel = pluriel;
}
