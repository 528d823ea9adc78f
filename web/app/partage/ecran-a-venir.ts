/*
 * Shows a waiting page under the heading of the route that opened it.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

/** Tient la place d'un écran qui n'est pas encore construit. */
@Component({
  selector: 'w-ecran-a-venir',
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">{{ titre }}</h1>
      <p class="w-vide">Cet écran arrive bientôt.</p>
    </main>
  `,
  styles: '.w-titre-page { padding-block: var(--e5); }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EcranAVenir {
  /**
   * Read once, at creation: a route title « Caisse — App » gives « Caisse », and a missing title
   * gives an empty heading.
   */
  protected readonly titre = String(inject(ActivatedRoute).snapshot.title ?? '').split(' — ')[0];
}
