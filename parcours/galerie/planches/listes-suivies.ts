/*
 * Puts w-suivi through five situations without a server. The liste helper builds a stand-alone
 * Suivie from documents and a refusal, and the template draws one card for each.
 */
import { Component, signal } from '@angular/core';
import { ErreurApi } from '@commun/donnees/erreur-api';
import type { Suivie } from '@commun/donnees/listes-suivies';
import { Suivi } from '@commun/kit/suivi';

/**
 * Without docs the signal holds undefined, which is not the same as []: the first means nothing
 * has arrived, the second an empty list.
 */
const liste = (docs?: unknown[], refus?: string): Suivie => ({
  docs: signal(docs),
  erreur: signal(refus ? new ErreurApi('permission-denied', refus) : null),
  // Does nothing, so a retry leaves the card in its state.
  reessayer: () => undefined,
});

@Component({
  selector: 'g-listes-suivies',
  imports: [Suivi],
  template: `
    @for (etat of etats; track $index) {
      <div class="w-carte demi">
        <w-suivi [liste]="etat" vide="Aucune dépense" aide="Notez ici ce que le groupe paie.">
          <button siVide type="button" class="w-btn">Ajouter une dépense</button>
          <div class="w-liste">
            <div class="w-ligne">
              <div><b>Location de chaises</b><small>12 mars</small></div>
              <span class="w-montant">25 000 <small>FCFA</small></span>
            </div>
          </div>
        </w-suivi>
      </div>
    }
  `,
})
export class ListesSuivies {
  static readonly titre = 'Liste suivie';
  static readonly aide =
    'Pas encore arrivée, refusée, vide, remplie, puis coupée en cours de route.';

  /**
   * The template never reads the documents, so a single {} is enough to make a list count as
   * filled.
   */
  protected readonly etats = [
    liste(),
    liste([], 'Vous n’avez pas accès à cette liste.'),
    liste([]),
    liste([{}]),
    liste([{}], 'Vous n’avez plus accès à cette liste.'),
  ];
}
