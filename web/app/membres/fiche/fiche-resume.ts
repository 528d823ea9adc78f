/*
 * Displays the member's identity and a yearly summary, both read from the `FicheMembre` shared by
 * the sheet's blocks. Initials, name and details appear at once, while the three figures wait
 * until `situation()` has a value. The avatar turns red as soon as the number of late months is
 * above zero; an absent situation leaves it plain. The event label takes its plural from two
 * upwards: 0 and 1 give « événement », 2 gives « événements ».
 */
import { Component, inject } from '@angular/core';
import { formatNombre } from '@commun/regles/argent/montants';
import { FicheMembre } from './fiche-membre';

/** Qui est ce membre, et son année en trois chiffres. */
@Component({
  selector: 'w-fiche-resume',
  template: `
    <div class="qui">
      <span class="w-avatar" [class.rouge]="f.situation()?.retard">
        {{ f.initiales() }}
      </span>
      <div>
        <b>{{ f.nom() }}</b>
        <small class="w-discret">{{ f.meta() }}</small>
      </div>
    </div>
    @if (f.situation(); as s) {
      <ul>
        <li>
          <b class="w-entre">{{ s.nbMois }}/12</b>
          <small>mois payés</small>
        </li>
        <li>
          <b>{{ formatNombre(s.anV) }}</b>
          <small>FCFA versés en {{ f.libAn() }}</small>
        </li>
        <li>
          <b class="or">{{ s.parts }}</b>
          <small>événement{{ s.parts > 1 ? 's' : '' }}</small>
        </li>
      </ul>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
    }
    .qui {
      display: flex;
      align-items: center;
      gap: var(--e3);

      > div {
        min-width: 0;
      }
      b,
      small {
        display: block;
        line-height: 1.3;
      }
    }
    ul {
      display: grid;
      grid-template-columns: auto minmax(0, 1fr) auto;
      gap: var(--e3);
      text-align: center;
    }
    li b {
      display: block;
      font: 700 20px/1.2 var(--titre);
      white-space: nowrap;
    }
    li small {
      display: block;
      color: var(--muted);
      font-size: 13px;
      line-height: 1.25;
    }
    .or {
      color: var(--or-encre);
    }
  `,
})
export class FicheResume {
  protected readonly f = inject(FicheMembre);
  /**
   * A template sees only the members of its component, not the imports of the module, hence this
   * field. Without it, `formatNombre(s.anV)` would not compile.
   */
  protected readonly formatNombre = formatNombre;
}
