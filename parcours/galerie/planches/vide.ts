/*
 * Shows an empty state, with a sentence and a button that say what to do next, and beside it a
 * loading block; both are fixed markup without state.
 */
import { Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';

@Component({
  selector: 'g-vide',
  imports: [Icone],
  template: `
    <div class="w-carte w-vide demi">
      <b>Aucun événement à venir</b
      ><span>Annoncez le prochain : vos membres pourront y cotiser.</span
      ><button type="button" class="w-btn">
        <w-icone nom="plus" [taille]="20" /> Créer un événement
      </button>
    </div>
    <div class="w-carte demi"><div class="w-chargement">Chargement…</div></div>
  `,
})
export class Vide {
  static readonly titre = 'Vide et chargement';
  static readonly aide = 'Le vide dit quoi faire. Le chargement n’apparaît qu’après 0,3 s.';
}
