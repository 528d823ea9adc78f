import { Component } from '@angular/core';
import { DessinIcone, MODELE_ICONE } from './dessin-icone';
import { ICONES_DEPART } from './icones-depart';

/**
 * Le même pictogramme, pour ce que l'application montre avant tout écran et pour la page de
 * connexion : elle démarre avec ces quelques dessins, la grande table arrive avec l'écran.
 */
@Component({
  selector: 'w-icone',
  template: MODELE_ICONE,
})
export class IconeDepart extends DessinIcone<keyof typeof ICONES_DEPART> {
  protected override balisage(nom: keyof typeof ICONES_DEPART): string {
    return ICONES_DEPART[nom];
  }
}
