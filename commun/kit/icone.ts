import { Component } from '@angular/core';
import type { NomIcone } from '@commun/regles/application/noms-icones';
import { DessinIcone, MODELE_ICONE } from './dessin-icone';
import { ICONES } from './icones';

/** Pictogramme de la couleur du texte qui l'entoure ; son nom accessible vient du bouton qui le porte. */
@Component({
  selector: 'w-icone',
  template: MODELE_ICONE,
})
export class Icone extends DessinIcone<NomIcone> {
  protected override balisage(nom: NomIcone): string {
    return Object.hasOwn(ICONES, nom) ? ICONES[nom] : ICONES.dashboard;
  }
}
