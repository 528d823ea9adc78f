import { Component, inject } from '@angular/core';
import { ElementManquant } from '../partage/element-manquant';
import { PrecedentFleche } from './precedent-fleche';
import { Sons } from './sons/sons';
import { TirerActualiser } from './tirer-actualiser';
import { VoletSons } from './volet-sons';

/** Ce qui répond au doigt par-dessus tous les écrans. Le premier s'en passe : son code vient après lui. */
@Component({
  selector: 'w-accompagnement',
  imports: [ElementManquant, PrecedentFleche, TirerActualiser, VoletSons],
  template: `
    <w-precedent-fleche />
    @defer (when son.voletOuvert()) {
      @if (son.voletOuvert()) {
        <w-volet-sons />
      }
    } @error {
      @if (son.voletOuvert()) {
        <w-element-manquant (ferme)="son.fermer()" />
      }
    }
    <w-tirer-actualiser />
  `,
})
export class Accompagnement {
  protected readonly son = inject(Sons);

  constructor() {
    this.son.brancher();
  }
}
