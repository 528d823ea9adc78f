import { Injectable, signal } from '@angular/core';

/** Le verrou de l'application : ce que les autres écrans ont besoin d'en savoir. */
@Injectable({ providedIn: 'root' })
export class Verrou {
  /** L'écran de verrouillage montré, ou rien. */
  readonly ecran = signal<object | null>(null);
  /** Le choix d'un code à quatre chiffres est montré. */
  readonly choixCode = signal(false);
}
