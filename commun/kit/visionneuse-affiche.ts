import { Component, DestroyRef, Injectable, inject, signal } from '@angular/core';
import { Icone } from './icone';
import { jusquaLaFin } from './jusqua-la-fin';
import { Modale } from './modale';

export interface AfficheOuverte {
  image: string;
  nom: string;
  /** Ce qu'elle montre, quand ce n'est pas une affiche. */
  titre?: string;
}

/** L'affiche montrée en plein écran ; `null` quand il n'y en a pas. */
@Injectable({ providedIn: 'root' })
export class VisionneuseAffiche {
  readonly ouverte = signal<AfficheOuverte | null>(null);

  ouvrir(image: string, nom?: string | null, titre?: string): void {
    this.ouverte.set({ image, nom: nom ?? '', titre });
  }
}

/** Montre l'affiche ouverte, au-dessus de tout. Une par espace. */
@Component({
  selector: 'w-affiche',
  imports: [Icone, Modale],
  template: `
    @if (visionneuse.ouverte(); as affiche) {
      @let titre = affiche.titre ?? 'Affiche de ' + affiche.nom;
      <div class="couche" role="dialog" wModale [attr.aria-label]="titre" (quitter)="fermer()">
        <img [src]="affiche.image" [alt]="titre" />
        <button
          type="button"
          [attr.aria-label]="affiche.titre ? 'Fermer' : 'Fermer l’affiche'"
          (click)="fermer(); $event.stopPropagation()"
        >
          <w-icone nom="close" />
        </button>
      </div>
    }
  `,
  styleUrl: './visionneuse-affiche.css',
  host: { '(click)': 'fermer()' },
})
export class Affiche {
  protected readonly visionneuse = inject(VisionneuseAffiche);

  constructor() {
    // Avant tout autre : le volet dessous ne doit pas se fermer avec l'affiche.
    const surTouche = (evenement: KeyboardEvent) => {
      if (evenement.key !== 'Escape' || !this.visionneuse.ouverte()) return;
      evenement.preventDefault();
      evenement.stopImmediatePropagation();
      this.fermer();
    };
    document.addEventListener('keydown', surTouche, { capture: true, signal: jusquaLaFin() });
    // Restée ouverte, elle reparaîtrait dans l'espace suivant, peut-être celui d'une autre personne.
    inject(DestroyRef).onDestroy(() => this.fermer());
  }

  fermer(): void {
    this.visionneuse.ouverte.set(null);
  }
}
