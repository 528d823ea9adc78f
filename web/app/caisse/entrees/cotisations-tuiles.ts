/*
 * Displays the summary tiles above the journal of receipts. The figures arrive already computed as
 * inputs, and the template only formats them. A wide screen shows a bar and two further tiles; a
 * narrow one keeps the first tile and replaces the bar with a ring.
 */
import { Component, input } from '@angular/core';
import { Barre } from '@commun/kit/directives/barre';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import type { ChiffresTuiles } from '@commun/regles/argent/journal-entrees';
import { formatNombre } from '@commun/regles/argent/montants';
import { pluriel } from '@commun/regles/textes/pluriel';

/** Ce que le groupe a encaissé, et ce qu'il en attendait. */
@Component({
  selector: 'w-cotisations-tuiles',
  host: { class: 'w-rangs' },
  imports: [Barre],
  template: `
    <section class="w-carte w-carte-nuit">
      <b>Total encaissement ·&nbsp;{{ periode() }}</b>
      <p class="w-gros">{{ nombre(entrees().totalAn) }} <small>FCFA</small></p>
      @if (large()) {
        <div class="w-jauge"><i [wBarre]="taux()"></i></div>
      }
      <p class="w-discret">
        Cotisations : {{ nombre(collecte()) }} sur {{ nombre(attendu()) }} FCFA attendus
        @if (large()) {
          <b>{{ taux() }} %</b>
        }
      </p>
      @if (!large()) {
        <span
          class="anneau"
          role="img"
          [style.--fait]="taux()"
          [attr.aria-label]="taux() + ' % des cotisations attendues'"
        >
          {{ taux() }} %
        </span>
      }
    </section>
    @if (large()) {
      <section class="w-chiffre">
        <b>Entrées · {{ entrees().periode }}</b>
        <span class="w-gros">{{ nombre(entrees().totalMois) }} <small>FCFA</small></span>
        <small>{{ compte(entrees().nbMois, 'entrée') }}</small>
      </section>
      <section class="w-chiffre">
        <b>Premier poste {{ an() ?? '· toutes les années' }}</b>
        <span class="w-gros">{{ entrees().poste }}</span>
        <small>
          @if (entrees().mtPoste) {
            {{ nombre(entrees().mtPoste) }} FCFA · {{ entrees().partPoste }} % des entrées
          } @else {
            Aucune entrée
          }
        </small>
      </section>
    }
  `,
  styleUrl: './cotisations-tuiles.css',
})
export class CotisationsTuiles {
  /** « 2026 », ou « toutes les années ». */
  readonly periode = input.required<string>();
  /**
   * collecte, attendu and taux are shown side by side without being compared here, so the caller
   * must take the three from the same calculation and the same year.
   */
  readonly collecte = input.required<number>();
  readonly attendu = input.required<number>();
  /** En pour cent. */
  readonly taux = input.required<number>();
  /** `null` : toutes les années. */
  readonly an = input.required<number | null>();
  /**
   * Mixes two spans: totalAn goes under the label from the periode input, while totalMois and
   * nbMois go under the periode it carries itself. When mtPoste is 0, the third tile says "Aucune
   * entrée" instead of an amount and a share.
   */
  readonly entrees = input.required<ChiffresTuiles>();

  /**
   * Also decides what exists in the page: on a narrow screen the last two tiles are not created,
   * rather than hidden by style.
   */
  protected readonly large = ecranLarge();
  protected readonly nombre = formatNombre;
  protected readonly compte = pluriel;
}
