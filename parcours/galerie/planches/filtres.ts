/*
 * Shows filter chips, then labels that are only read. The year chips work: they all bind the same
 * signal, an, through the wChoix directive. The second group is fixed.
 */
import { Component, signal } from '@angular/core';
import { Choix } from '@commun/kit/directives/choix';

/**
 * In the fixed group the on class and aria-pressed are written by hand and must agree. Its counts
 * do too: 130 up to date and 18 late make 148.
 */
@Component({
  selector: 'g-filtres',
  imports: [Choix],
  template: `
    <div class="w-chips large" role="group" aria-label="Année">
      @for (annee of annees; track annee) {
        <button class="w-chip" [wChoix]="annee" [(choisi)]="an">{{ annee }}</button>
      }
    </div>
    <div class="w-chips large">
      <button type="button" class="w-chip on" aria-pressed="true">Tous <b>148</b></button
      ><button type="button" class="w-chip" aria-pressed="false">À jour <b>130</b></button
      ><button type="button" class="w-chip rouge" aria-pressed="false">En retard <b>18</b></button
      ><button type="button" class="w-chip or" aria-pressed="false">Carte payée <b>96</b></button>
    </div>
    <span class="w-etiquette vert">À jour</span> <span class="w-etiquette or">À cotiser</span>
    <span class="w-etiquette orange">En attente</span>
    <span class="w-etiquette rouge">En retard</span>
    <span class="w-etiquette violet">Événement</span> <span class="w-etiquette bleu">Nouveau</span>
    <span class="w-etiquette gris">Membre</span>
  `,
})
export class Filtres {
  static readonly titre = 'Filtres et étiquettes';
  static readonly aide = 'La pilule se touche, l’étiquette se lit.';

  protected readonly annees = [2026, 2025, 2024];
  /**
   * Must start with one of annees, or no chip would match it at opening.
   */
  protected readonly an = signal(2026);
}
