import { Component, computed, input } from '@angular/core';
import { morceauxTexte } from '@commun/regles/application/textes-app';

/** Un texte dont les passages entre doubles astérisques sont en gras. */
@Component({
  selector: 'w-txt',
  template: `@for (m of morceaux(); track $index) {
    @if (m.gras) {
      <b>{{ m.t }}</b>
    } @else {
      <span>{{ m.t }}</span>
    }
  }`,
  styles: ':host { display: contents }',
})
export class Txt {
  readonly t = input('');
  protected readonly morceaux = computed(() => morceauxTexte(this.t()));
}
