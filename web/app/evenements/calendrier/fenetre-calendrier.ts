/*
 * Shows the events calendar in a centred sheet and hands the events and the right to create
 * straight through to it. A touch there becomes query parameters: evt for an event, or creer=1
 * with date for a day. It only emits fermer; the page that holds it has to take it away.
 */
import { Component, booleanAttribute, inject, input, output } from '@angular/core';
import { type Params, Router } from '@angular/router';
import { Volet } from '@commun/kit/volet';
import type { Evenement } from '@commun/regles/enregistrements';
import { CalendrierEvenements } from './calendrier-evenements';

/** Le calendrier par-dessus une page ; ce qu'on y touche mène à la page des événements. */
@Component({
  selector: 'w-fenetre-calendrier',
  imports: [CalendrierEvenements, Volet],
  template: `
    <w-volet titre="Calendrier des événements" centre (ferme)="fermer.emit()">
      <w-calendrier-evenements
        class="nu"
        [evenements]="evenements()"
        [peutCreer]="peutCreer()"
        (ouvrir)="aller({ evt: $event })"
        (creer)="aller({ creer: 1, date: $event })"
      />
    </w-volet>
  `,
})
export class FenetreCalendrier {
  private readonly router = inject(Router);

  readonly evenements = input.required<readonly Evenement[]>();
  readonly peutCreer = input(false, { transform: booleanAttribute });

  readonly fermer = output<void>();

  protected aller(queryParams: Params): void {
    this.fermer.emit();
    // The navigation is not awaited, so its outcome is not observed here.
    void this.router.navigate(['/g/evenements'], { queryParams });
  }
}
