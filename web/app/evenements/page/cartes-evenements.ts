import { Component, input, output } from '@angular/core';
import { formatMontant } from '@commun/regles/argent/montants';
import type { CarteEvenement } from '@commun/regles/evenements/resume-evenement';
import { JourAffiche } from '../jour-affiche';

/** Les événements sur téléphone ; la page les compte, et ouvre celui qu'on touche. */
@Component({
  selector: 'w-cartes-evenements',
  imports: [JourAffiche],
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
