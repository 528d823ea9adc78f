import { Component, computed, input } from '@angular/core';

/**
 * Une ligne de faits séparés par des points, « Cotisation · Mars · Wave ». Quand elle passe à la
 * ligne, le point qui s'y trouve s'efface. Un contenu se pose devant le premier fait :
 *
 *   <small [wFaits]="detail(l)"></small>
 *
 * Avec une mise en forme dedans, écrire les faits soi-même dans un `w-fil`.
 */
@Component({
  selector: '[wFaits]',
  template: `<span><ng-content />{{ faits()[0] }}</span>
    @for (fait of faits().slice(1); track $index) {
      <span><i> · </i>{{ fait }}</span>
    }`,
  // Un écran peut déjà poser ses <small> en bloc : le début des lignes y serait coupé.
  host: { class: 'w-fil', '[style.display]': '"flex"' },
})
export class Faits {
  readonly wFaits = input.required<string>();
  protected readonly faits = computed(() => this.wFaits().split(/\s·\s/).filter(Boolean));
}
