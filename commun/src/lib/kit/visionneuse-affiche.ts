import { Injectable, signal } from '@angular/core';

export interface AfficheOuverte {
  image: string;
  nom: string;
}

/** L'affiche montrée en plein écran ; `null` quand il n'y en a pas. */
@Injectable({ providedIn: 'root' })
export class VisionneuseAffiche {
  readonly ouverte = signal<AfficheOuverte | null>(null);

  ouvrir(image: string, nom?: string | null): void {
    this.ouverte.set({ image, nom: nom ?? '' });
  }
}
