/*
 * Shows month boxes and progress gauges from fixed markup, with no state and no handlers. The
 * boxes appear once on a light ground and once inside a dark card, so that a change to their
 * colours can be judged on both.
 */
import { Component } from '@angular/core';

/**
 * Boxes that merely tell a state are div or span; the two that can be chosen are buttons, and
 * aria-pressed is what separates chosen from free. The 100% gauge carries no colour class, so it
 * shows the default tint.
 */
@Component({
  selector: 'g-mois',
  template: `
    <div class="w-mois large" style="--colonnes: 4">
      <div class="w-case paye">Jan<small>✓ 5 000</small></div>
      <div class="w-case retard">Fév<small>En retard</small></div>
      <div class="w-case partiel">Mar<small>Partiel</small></div>
      <div class="w-case a-payer courant">Avr<small>Avant le 5</small></div>
      <div class="w-case verif">Mai<small>En vérification</small></div>
      <div class="w-case futur">Juin<small>À venir</small></div>
      <button type="button" class="w-case" aria-pressed="false">Juil<small>à choisir</small></button
      ><button type="button" class="w-case" aria-pressed="true">Août<small>choisi</small></button>
    </div>
    <div class="w-carte w-carte-nuit demi">
      <div class="w-mois" style="--colonnes: 4">
        <span class="w-case paye">Jan</span><span class="w-case retard">Fév</span
        ><span class="w-case partiel">Mar</span><span class="w-case futur">Avr</span>
      </div>
    </div>
    <div class="demi" style="display:grid;gap:14px">
      <div class="w-jauge"><i class="rouge" style="width:15%"></i></div>
      <div class="w-jauge"><i class="orange" style="width:40%"></i></div>
      <div class="w-jauge"><i class="jaune" style="width:70%"></i></div>
      <div class="w-jauge"><i style="width:100%"></i></div>
    </div>
  `,
})
export class Mois {
  static readonly titre = 'Les mois';
  static readonly aide =
    'Douze petites calebasses. Vert : payé. Rouge : en retard. Or : à payer maintenant.';
}
