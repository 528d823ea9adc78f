/*
 * Shows what came in this month, its trend against the month before and how many members paid.
 * Data passes through two steps: `vue` gives the regular and tontine figures one shape, then
 * `sommes` picks the pair of totals shown in large. `somme` and `tendance` both read that pair, so
 * the figure and its trend come from the same source.
 */
import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Barre } from '@commun/kit/directives/barre';
import { Compteur } from '@commun/kit/directives/compteur';
import { formatNombre } from '@commun/regles/argent/montants';
import { type StatsMois, tendanceMois } from '@commun/regles/argent/tableau-de-bord';
import { MOIS_COURTS } from '@commun/regles/mois/mois';
import type { ChiffresTontineMois } from '@commun/regles/tontine/caisse';
import { Tendance } from './tendance';

/** Tout l'argent entré pendant un mois, et pendant le précédent. */
export interface EntreesMois {
  mois: number;
  prec: number;
}

/**
 * Ce qui est entré ce mois-ci, et combien de membres ont versé. `encaisse` et `entrees` valent `null`
 * quand le groupe n'en a pas, `undefined` tant qu'on ne les connaît pas : la somme reste alors « … ».
 */
@Component({
  selector: 'w-carte-cotisations-mois',
  imports: [Barre, Compteur, RouterLink, Tendance],
  template: `
    <a
      class="w-carte"
      [routerLink]="tontine() ? '/g/tontine' : '/g/cotisations'"
      [title]="tontine() ? 'Voir les tontines' : 'Voir les entrées'"
    >
      <span class="tete">
        {{ tontine() ? 'Encaissé' : 'Entrées' }} - {{ court() }}
        <w-tendance [de]="tendance()" />
      </span>
      <span class="w-gros">
        @if (somme() === undefined) {
          …
        } @else {
          <span [wCompteur]="somme()!" wCompteurCle="g-cot-mois"></span>
        }
        {{ ' ' }}<small>FCFA</small>
      </span>
      @if (vue(); as v) {
        @if (tontine()) {
          <p>{{ v.attendu ? 'sur ' + nombre(v.attendu) + ' FCFA attendus' : ' ' }}</p>
        } @else {
          <p>
            Cotisations du mois : {{ nombre(v.totalMois) }}
            @if (v.attendu) {
              sur {{ nombre(v.attendu) }}
            }
            FCFA
          </p>
        }
        <div class="w-jauge"><i [wBarre]="v.ratio"></i></div>
        <p>
          <b>{{ v.ontCotise }}/{{ v.effectif }}</b>
          <span class="des-768"> membres</span> {{ tontine() ? 'ont versé' : 'ont cotisé' }}
          <span class="des-1600"> · Effectué {{ v.ratio }} %</span>
        </p>
      }
    </a>
  `,
  styleUrl: './carte-mois.css',
})
export class CarteCotisationsMois {
  readonly stats = input.required<StatsMois>();
  readonly encaisse = input<ChiffresTontineMois | null | undefined>(null);
  readonly entrees = input<EntreesMois | null | undefined>(null);

  protected readonly nombre = formatNombre;
  /**
   * `undefined` counts as tontine too, so the heading and the link are right while the figures are
   * still loading.
   */
  protected readonly tontine = computed(() => this.encaisse() !== null);
  protected readonly court = computed(() => MOIS_COURTS[this.stats().mois]);

  /**
   * In the tontine case, fields are renamed to those the template reads from `StatsMois`. With 3
   * of 4 paid the ratio is 75; an empty group gives 0 instead of a division by zero, and the cap
   * keeps the gauge within 100. `undefined` hides the gauge and the lines around it.
   */
  protected readonly vue = computed(() => {
    const encaisse = this.encaisse();
    if (encaisse === null) return this.stats();
    if (!encaisse) return undefined;
    const { ontVerse, effectif } = encaisse;
    const ratio = effectif ? Math.min(100, Math.round((ontVerse / effectif) * 100)) : 0;
    return { ...encaisse, totalMois: encaisse.total, ontCotise: ontVerse, ratio };
  });
  /** Ce mois-ci et le précédent, de ce que la carte montre en grand. */
  private readonly sommes = computed((): EntreesMois | undefined => {
    const entrees = this.entrees();
    // Tontine groups ignore `entrees`. For the others, `undefined` is returned here and leaves the
    // sum unknown, while `null` falls through to the contributions alone, `totalMois` and
    // `totalPrec`.
    if (!this.tontine() && entrees !== null) return entrees;
    const vue = this.vue();
    return vue && { mois: vue.totalMois, prec: vue.totalPrec };
  });
  /**
   * A real 0 stays 0: the template tests for `undefined` and not for falsiness, so a month without
   * receipts does not show as `…`.
   */
  protected readonly somme = computed(() => this.sommes()?.mois);
  protected readonly tendance = computed(() => {
    const sommes = this.sommes();
    return sommes ? tendanceMois(sommes.mois, sommes.prec, this.stats().moisPrec) : null;
  });
}
