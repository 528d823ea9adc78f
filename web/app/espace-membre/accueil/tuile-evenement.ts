/*
 * Shows one event as a small tile, from the view that `evenementAccueil` builds. Two texts are
 * derived from it: a badge for what the member has paid, and a line with the date and the days
 * left.
 */
import { Component, computed, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Barre } from '@commun/kit/directives/barre';
import { Faits } from '@commun/kit/faits';
import { formatNombre } from '@commun/regles/argent/montants';
import { jourEnToutesLettres } from '@commun/regles/mois/dates-fr';
import { JourAffiche } from '../../evenements/jour-affiche';
import { jourJMoins } from '../evenements/vue-evenement';
import { BoutonCotiser } from './bouton-cotiser';
import type { EvenementAccueil } from './evenement-membre';

/** Le prochain événement, sur un téléphone. */
@Component({
  selector: 'w-tuile-evenement',
  imports: [Barre, BoutonCotiser, Faits, JourAffiche, RouterLink],
  templateUrl: './tuile-evenement.html',
  styleUrl: './tuile-evenement.css',
})
export class TuileEvenement {
  readonly evenement = input.required<EvenementAccueil>();

  /**
   * As long as nothing is paid, the badge is a red 'À cotiser' whatever the event's status; any
   * amount above 0 brings that status back.
   */
  protected readonly badge = computed(() => {
    const { verse, statut } = this.evenement();
    return verse > 0 ? statut : { couleur: 'rouge', libelle: 'À cotiser' };
  });
  protected readonly quand = computed(() => {
    const { date, jours } = this.evenement();
    // With 3 days left, the date is followed by `jourJMoins(3)`; 0 or less gives "Aujourd'hui".
    return `${jourEnToutesLettres(date)} · ${jours > 0 ? jourJMoins(jours) : "Aujourd'hui"}`;
  });
  protected readonly nombre = formatNombre;
}
