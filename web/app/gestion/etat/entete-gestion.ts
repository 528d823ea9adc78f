import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** L'en-tête des pages de gestion. */
@Component({
  selector: 'w-entete-gestion',
  template: `
    <h1 class="w-titre-page">{{ titre() }}</h1>
    @if (sousTitre()) {
      <p class="w-discret">{{ sousTitre() }}</p>
    }
  `,
  styles: ':host { display: grid; gap: var(--e2); padding-block: var(--e5); }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EnteteGestion {
  readonly titre = input('');
  readonly sousTitre = input('');
}
