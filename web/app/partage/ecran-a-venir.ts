import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ActivatedRoute, RouterOutlet } from '@angular/router';

/** Tient la place d'un écran qui n'est pas encore construit. */
@Component({
  selector: 'w-ecran-a-venir',
  imports: [RouterOutlet],
  template: `
    @if (titre) {
      <main class="w-page">
        <h1 class="w-titre-page">{{ titre }}</h1>
        <p class="w-vide">Cet écran arrive bientôt.</p>
      </main>
    }
    <router-outlet />
  `,
  styles: '.w-titre-page { padding-block: var(--e5); }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EcranAVenir {
  /** Sans titre, la route est un espace : seuls ses écrans se montrent. */
  protected readonly titre = String(inject(ActivatedRoute).snapshot.title ?? '').split(' — ')[0];
}
