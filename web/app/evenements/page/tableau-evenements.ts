/*
 * Backs the events table: rows arrive ready-made from the parent, a string goes back through
 * ouvrir, and no state is kept here.
 */
import { Component, input, output } from '@angular/core';
import { Cascade } from '@commun/kit/directives/cascade';
import { Icone } from '@commun/kit/icone';
import { Vignette } from '@commun/kit/vignette';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import type { LigneEvenement } from '@commun/regles/evenements/resume-evenement';

/** Les événements dès 768 px ; à l'étroit près du calendrier, la somme demandée s'efface. */
@Component({
  selector: 'w-tableau-evenements',
  imports: [Cascade, Icone, Vignette],
  templateUrl: './tableau-evenements.html',
  styleUrl: './tableau-evenements.css',
})
export class TableauEvenements {
  readonly lignes = input.required<readonly LigneEvenement[]>();
  readonly ouvrir = output<string>();

  protected readonly nombre = formatNombre;
  /**
   * Unwraps the event from its row, so that the template can pass the row itself and get the
   * amount as lireMontant reads it.
   */
  protected readonly demande = ({ e }: LigneEvenement) => lireMontant(e.montant);
}
