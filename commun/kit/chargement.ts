import { Component, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';

/** L'attente d'un écran ; sur une ligne lente, elle dit ce qui est déjà arrivé. */
@Component({
  selector: 'w-chargement',
  // À voix haute, seul le premier mot : chaque part couvrirait le reste.
  template: `<span
    >Chargement…
    @if (arrivee() !== null) {
      <span aria-hidden="true">{{ arrivee() }}&nbsp;%</span>
    }
  </span>`,
  host: { class: 'w-chargement', role: 'status' },
})
export class Chargement {
  protected readonly arrivee = inject(ClientDonnees).arrivee;
}
