/*
 * Shows the month's spending with its trend, the number of expenses and the total for the year, as
 * one link to `/g/depenses`. The figures come ready from the single `stats` input; the class adds
 * the short month name and the trend.
 */
import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Compteur } from '@commun/kit/directives/compteur';
import { formatNombre } from '@commun/regles/argent/montants';
import { type StatsMois, tendanceMois } from '@commun/regles/argent/tableau-de-bord';
import { MOIS_COURTS } from '@commun/regles/mois/mois';
import { pluriel } from '@commun/regles/textes/pluriel';
import { Tendance } from './tendance';

/** Ce qui est sorti ce mois-ci. */
@Component({
  selector: 'w-carte-depenses-mois',
  imports: [Compteur, RouterLink, Tendance],
  template: `
    <a class="w-carte" routerLink="/g/depenses" title="Voir les dépenses">
      <span class="tete">Dépenses - {{ court() }} <w-tendance [de]="tendance()" /></span>
      <span class="w-gros w-sort">
        <span [wCompteur]="stats().depMois" wCompteurCle="g-dep-mois"></span>&ngsp;<small
          >FCFA</small
        >
      </span>
      <p>{{ pluriel(stats().nbDepMois, 'dépense') }} ce mois-ci</p>
      <p>
        Total {{ stats().annee }} : <b>{{ nombre(stats().depAnnee) }}</b>
        <span class="des-768"> FCFA</span>
      </p>
    </a>
  `,
  styleUrl: './carte-mois.css',
})
export class CarteDepensesMois {
  /**
   * Required and with no unknown state, so the parent must have the figures before it renders this
   * card.
   */
  readonly stats = input.required<StatsMois>();

  protected readonly nombre = formatNombre;
  protected readonly pluriel = pluriel;
  protected readonly court = computed(() => MOIS_COURTS[this.stats().mois]);
  /**
   * The final `true` is specific to spending: the contributions card calls `tendanceMois` without
   * it, so the two calls are not interchangeable.
   */
  protected readonly tendance = computed(() => {
    const { depMois, depPrec, moisPrec } = this.stats();
    return tendanceMois(depMois, depPrec, moisPrec, true);
  });
}
