import { Component, input, output } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { Vignette } from '@commun/kit/vignette';
import { formatMontant } from '@commun/regles/argent/montants';
import type { CarteEvenement } from '@commun/regles/evenements/resume-evenement';

/** Les événements sur téléphone ; la page les compte, et ouvre celui qu'on touche. */
@Component({
  selector: 'w-cartes-evenements',
  imports: [Icone, Vignette],
  templateUrl: './cartes-evenements.html',
  styleUrl: './cartes-evenements.css',
})
export class CartesEvenements {
  readonly cartes = input.required<readonly CarteEvenement[]>();
  readonly vue = input<'avenir' | 'passes'>('avenir');
  /** L'id de l'événement touché. */
  readonly ouvrir = output<string>();

  protected readonly montant = formatMontant;
}
