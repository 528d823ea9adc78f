/*
 * Lists a tontine's finished cycles, each with its dates, number of turns and total. A cycle that
 * kept its turns gets a button; pressing it stores that cycle's number in one signal, and the list
 * of who received what unfolds beneath. As there is only one such signal, opening a cycle folds
 * the previous one. A cycle without turns stays plain text. All the figures come from the tontine
 * received as input, and nothing is written back to it.
 */
import { Component, computed, input, signal } from '@angular/core';
import { formatNombre } from '@commun/regles/argent/montants';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { moisAbrege, moisEnClair } from '@commun/regles/tontine/mois-tontine';
import { pluriel } from '@commun/regles/textes/pluriel';
import { Icone } from '@commun/kit/icone';

/** Les cycles terminés, du dernier au premier, et qui y a reçu la cagnotte. */
@Component({
  selector: 'w-historique-tontine',
  imports: [Icone],
  template: `
    <h3>Cycles terminés</h3>
    <div class="w-liste">
      @for (c of cycles(); track c.cycle) {
        @let deplie = cycleOuvert() === c.cycle;
        <div class="w-ligne">
          <div>
            @if (c.tours?.length) {
              <button
                type="button"
                class="w-etendu"
                [attr.aria-expanded]="deplie"
                (click)="cycleOuvert.set(deplie ? null : c.cycle)"
              >
                <b>Cycle {{ c.cycle }}</b>
              </button>
            } @else {
              <b>Cycle {{ c.cycle }}</b>
            }
            <small>
              {{ clair(c.debut) }} → {{ clair(c.fin) }} · {{ pluriel(c.nb, 'tour') }}
              @if (c.tours?.length) {
                <w-icone nom="chevron-down" [taille]="16" />
              }
            </small>
          </div>
          <span class="w-montant">{{ nombre(c.total) }} FCFA</span>
        </div>
        @if (deplie) {
          <ul>
            @for (tour of c.tours; track tour.mois) {
              <li>
                <span class="w-discret">{{ abrege(tour.mois) }}</span>
                <span>{{ tour.nom || 'Membre' }}</span>
                <span class="w-montant">{{ nombre(tour.montant) }}</span>
              </li>
            }
          </ul>
        }
      }
    </div>
  `,
  styleUrl: './sections.css',
  styles: `
    ul {
      padding: 0 var(--marge) var(--e3);
      background: var(--bg);
    }
    li {
      display: flex;
      gap: var(--e3);
      padding: var(--e2) 0;
      font-size: 15px;
    }
    li + li {
      border-top: 1px solid var(--bord);
    }
    li > :first-child {
      flex: none;
      width: 62px;
    }
    li > :nth-child(2) {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class HistoriqueTontine {
  readonly t = input.required<Tontine>();

  /**
   * reverse() works in place, so the list is copied first: reversing `historique` itself would
   * alter the tontine shared with the parent.
   */
  protected readonly cycles = computed(() => [...this.t().historique].reverse());
  /**
   * Number of the unfolded cycle, null when all are folded. With 2 open, a click on 3 sets 3 and a
   * second click on 3 sets null, so two cycles must not share a number.
   */
  protected readonly cycleOuvert = signal<number | null>(null);
  protected readonly nombre = formatNombre;
  protected readonly clair = moisEnClair;
  protected readonly abrege = moisAbrege;
  protected readonly pluriel = pluriel;
}
