/*
 * Draws the button that takes the member to the events page, with the event's id and `cotiser` in
 * the query: for an id 'abc', `/m/evenements?evt=abc&cotiser=1`. Nothing is paid here.
 */
import { Component, inject, input } from '@angular/core';
import { Router } from '@angular/router';
import { Icone } from '@commun/kit/icone';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import type { EvenementAccueil } from './evenement-membre';

/** Ouvre l'événement sur son paiement en ligne. */
@Component({
  selector: 'w-bouton-cotiser',
  imports: [Icone],
  template: `
    @let v = evenement();
    <button
      type="button"
      class="w-ajout nuit"
      title="Cotiser pour cet événement"
      [attr.aria-label]="v.libCotiser"
      [disabled]="e.lectureSeule()"
      (click)="cotiser(v.e.id)"
    >
      <w-icone nom="coins" />
      <span class="w-ajout-plus"><w-icone nom="plus" [taille]="12" /></span>
    </button>
  `,
})
export class BoutonCotiser {
  protected readonly e = inject(EspaceMembre);
  private readonly routeur = inject(Router);
  readonly evenement = input.required<EvenementAccueil>();

  protected cotiser(evt: string): void {
    // Repeats the test that disables the button, so a call made by another path does not navigate
    // in read-only mode either.
    if (this.e.lectureSeule()) return;
    void this.routeur.navigate(['/m/evenements'], { queryParams: { evt, cotiser: 1 } });
  }
}
