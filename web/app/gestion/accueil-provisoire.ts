import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { EspaceGestion } from './espace-gestion';

/** Tient la place du tableau de bord : il montre ce que l'espace de gestion sait déjà faire. */
@Component({
  selector: 'w-accueil-provisoire',
  template: `
    <main class="w-page">
      <header>
        <h1 class="w-titre-page">Accueil</h1>
        <p class="w-discret">{{ g.groupe()?.nom }}</p>
      </header>
    </main>
  `,
  styles: `
    main {
      display: grid;
      gap: var(--e5);
      padding-block: var(--e5);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AccueilProvisoire {
  protected readonly g = inject(EspaceGestion);
}
