import { ChangeDetectionStrategy, Component, input } from '@angular/core';

/** Tient la place d'un panneau qui n'est pas encore construit. */
@Component({
  selector: 'w-panneau-a-venir',
  template: `
    <h2 class="des-768">{{ titre() }}</h2>
    <p class="w-discret">Ce réglage arrive bientôt.</p>
  `,
  host: { class: 'w-carte' },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PanneauAVenir {
  readonly titre = input.required<string>();
}
