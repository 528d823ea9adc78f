/*
 * Shows event dates, payment rounds in their states, and a list of payments grouped by day. Two
 * nested loops draw that list from jours: a heading for the day, then a row for each name.
 */
import { Component } from '@angular/core';

/**
 * The first row of a day gets neuf and the last gets on, so a day with a single name would carry
 * both. The initials are the first two letters of the whole name: "Awa Ndiaye" gives "AW". Names
 * serve as track keys, so keep them unique within a day.
 */
@Component({
  selector: 'g-dates',
  template: `
    <b class="w-date"><small>MARS</small>14</b>
    <b class="w-date a-venir"><small>JUIN</small>2</b>
    <b class="w-date passe"><small>JANV.</small>28</b>
    <b class="w-tour courant">Mars<small>2026</small></b>
    <b class="w-tour">Avr.<small>2026</small></b>
    <span class="w-tour petit paye">1</span> <span class="w-tour petit retard">2</span>
    <span class="w-tour petit a-payer">3</span> <span class="w-tour petit">4</span>
    <ul class="w-liste large" style="--hauteur-outils: 0px">
      @for (jour of jours; track jour.nom) {
        <li>
          <h3 class="w-jour">
            {{ jour.nom }} <span class="w-montant">{{ jour.total }} FCFA</span>
          </h3>
          <ul>
            @for (nom of jour.noms; track nom) {
              <li>
                <button type="button" class="w-ligne" [class.neuf]="$first" [class.on]="$last">
                  <span class="w-avatar vert">{{ nom.slice(0, 2).toUpperCase() }}</span>
                  <div>
                    <b>{{ nom }}</b><small>Cotisation · Wave</small>
                  </div>
                  <b class="w-montant w-entre">+5 000 <small>FCFA</small></b>
                </button>
              </li>
            }
          </ul>
        </li>
      }
    </ul>
  `,
})
export class Dates {
  static readonly titre = 'Jours et tours';
  static readonly aide =
    'Un événement a une date. Un tour ou une échéance a de l’argent : une petite calebasse.';

  protected readonly jours = [
    { nom: 'Aujourd’hui', total: '+10 000', noms: ['Awa Ndiaye', 'Khady Gueye'] },
    { nom: 'Hier', total: '+5 000', noms: ['Cheikh Ahmadou Bamba Mbacké Fall', 'Modou Diop'] },
  ];
}
