/*
 * Shows a three-way tab bar, a switch on and off, and two entrance effects, all fixed.
 */
import { Component } from '@angular/core';

/**
 * --i counts from zero: with --n at 3, --i: 1 stands for the second tab, the one with
 * aria-selected="true". Change both together.
 */
@Component({
  selector: 'g-choix',
  template: `
    <div class="w-pilules demi" style="--n: 3; --i: 1" role="tablist">
      <button type="button" role="tab" aria-selected="false">Envoyer</button
      ><button type="button" role="tab" aria-selected="true">Automatique</button
      ><button type="button" role="tab" aria-selected="false">Envoyés</button>
    </div>
    <span class="w-interrupteur on" role="img" aria-label="Activé"></span>
    <span class="w-interrupteur" role="img" aria-label="Désactivé"></span>
    <p class="w-entree-g">Vient de la gauche</p>
    <p class="w-entree-d">Vient de la droite</p>
  `,
})
export class Choix {
  static readonly titre = 'Choix et interrupteurs';
  static readonly aide = 'Deux à quatre vues d’un même sujet. Au-delà : des filtres.';
}
