/*
 * Shows the tasks it is given as links, each with an icon, a badge, a title and a detail. It
 * computes nothing: the parent decides what to list and where each link leads. The task's genre
 * becomes a class on the link and sets the --teinte colour that the badge inherits, and from 768px
 * it also gives the row a pale background. A new genre therefore needs its own style rules here.
 */
import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icone } from '@commun/kit/icone';
import type { TacheAccueil } from './taches-accueil';

/** Le coup d'œil de l'arrivée ; la cloche garde la liste entière. */
@Component({
  selector: 'w-a-faire',
  imports: [Icone, RouterLink],
  template: `
    <h2 class="w-section">À faire</h2>
    <ul class="w-liste">
      @for (t of taches(); track t.titre) {
        <li>
          <a [class]="'w-ligne ' + t.genre" [routerLink]="t.lien" [queryParams]="t.q">
            <span
              class="ti sous-768"
              [class.rouge]="t.genre === 'retard'"
              [class.or]="t.genre === 'demande'"
            >
              <w-icone [nom]="t.icone" />
            </span>
            <span class="pastille des-768" aria-hidden="true">{{ t.pastille }}</span>
            <div>
              <b>{{ t.titre }}</b>
              <small>{{ t.detail }}</small>
            </div>
            <w-icone nom="chevron-right" />
          </a>
        </li>
      }
    </ul>
  `,
  styles: `
    :host {
      display: block;
    }
    h2 {
      min-height: 44px;
      margin: 4px 0 var(--e2);
    }
    .pastille {
      display: grid;
      place-items: center;
      flex: none;
      min-width: 32px;
      height: 32px;
      padding-inline: 6px;
      border-radius: var(--r-pilule);
      background: var(--teinte);
      color: #ffffff;
      font-weight: 700;
    }
    .info {
      --teinte: var(--ok);
    }
    .retard {
      --teinte: var(--red);
    }
    .demande {
      --teinte: var(--orange);
    }
    @media (min-width: 768px) {
      .info {
        background: var(--ok-pale);
      }
      .retard {
        background: var(--red-pale);
      }
      .demande {
        background: var(--orange-pale);
      }
    }
  `,
})
export class AFaire {
  /**
   * Rows are tracked by titre, so titles must differ within one list. A title that holds a number,
   * such as "Relancer 1 membre en retard", gives a new row when that number changes.
   */
  readonly taches = input.required<readonly TacheAccueil[]>();
}
