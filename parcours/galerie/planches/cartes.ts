/*
 * Shows three cards with fixed content: a plain one, one that opens and a dark one holding an
 * amount.
 */
import { Component } from '@angular/core';

/**
 * The card that opens is an anchor, and its href is what makes it a link the keyboard can reach;
 * without one it would be skipped.
 */
@Component({
  selector: 'g-cartes',
  template: `
    <div class="w-carte demi">
      <h3>Carte simple</h3>
      <p class="w-discret">Un filet, pas d’ombre.</p>
    </div>
    <a class="w-carte w-ombre w-levable demi" href="#"
      ><h3>Carte qui s’ouvre</h3>
      <p class="w-discret">Une ombre, et elle se lève à la souris.</p></a
    >
    <div class="w-carte w-carte-nuit demi">
      <b>Caisse actuelle</b
      ><span class="w-gros" style="margin-top:12px">486 500 <small>FCFA</small></span>
      <p class="w-discret">au 12 mars 2026</p>
    </div>
  `,
})
export class Cartes {
  static readonly titre = 'Cartes';
  static readonly aide = 'La carte isole un sujet. La calebasse ne contient que de l’argent.';
}
