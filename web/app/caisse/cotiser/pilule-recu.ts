/*
 * Renders one receipt state as a label, looking up both its colour class and its wording in shared
 * tables keyed by that state.
 */
import { Component, input } from '@angular/core';
import { COULEURS_RECU, type EtatRecu, LIBELLES_RECU } from '@commun/regles/argent/recus';

/** L'état d'un reçu : attendu, confirmé, contesté… */
@Component({
  selector: 'w-pilule-recu',
  template: `<span [class]="'w-etiquette ' + couleurs[etat()]">{{ libelles[etat()] }}</span>`,
})
export class PiluleRecu {
  readonly etat = input.required<EtatRecu>();
  protected readonly couleurs = COULEURS_RECU;
  protected readonly libelles = LIBELLES_RECU;
}
