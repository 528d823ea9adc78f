import { Component } from '@angular/core';

@Component({
  selector: 'g-filtres',
  template: `
    <div class="w-chips large">
      <button type="button" class="w-chip on" aria-pressed="true">Tous <b>148</b></button
      ><button type="button" class="w-chip" aria-pressed="false">À jour <b>130</b></button
      ><button type="button" class="w-chip rouge" aria-pressed="false">En retard <b>18</b></button
      ><button type="button" class="w-chip or" aria-pressed="false">Carte payée <b>96</b></button>
    </div>
    <span class="w-etiquette vert">À jour</span> <span class="w-etiquette or">À cotiser</span>
    <span class="w-etiquette orange">En attente</span>
    <span class="w-etiquette rouge">En retard</span>
    <span class="w-etiquette violet">Événement</span> <span class="w-etiquette bleu">Nouveau</span>
    <span class="w-etiquette gris">Membre</span>
  `,
})
export class Filtres {
  static readonly titre = 'Filtres et étiquettes';
  static readonly aide = 'La pilule se touche, l’étiquette se lit.';
}
