import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/** L'en-tête des pages de gestion ; leurs boutons portent l'attribut `action`. */
@Component({
  selector: 'w-entete-gestion',
  imports: [Icone],
  template: `
    @if (retourLibelle(); as libelle) {
      <button type="button" class="w-btn" (click)="retour.emit()">
        <w-icone nom="chevron-left" />{{ libelle }}
      </button>
    }
    <div class="ligne">
      <h1 class="w-titre-page">{{ titre() }}</h1>
      <ng-content select="[action]" />
    </div>
    @if (sousTitre()) {
      <p class="w-discret">{{ sousTitre() }}</p>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e2);
      padding-block: var(--e5);
    }
    .ligne {
      display: flex;
      align-items: center;
      gap: var(--e2);
    }
    h1 {
      flex: 1;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EnteteGestion {
  readonly titre = input('');
  readonly sousTitre = input('');
  /** Avec lui, un bouton de retour, que la page suit par `retour`. */
  readonly retourLibelle = input<string | null>(null);
  readonly retour = output();
}
