/*
 * Lays out accounts and facts in definition lists, then a balance card with a gauge and two short
 * summaries. The figures are typed text with no computation behind them.
 */
import { Component } from '@angular/core';

/**
 * The samples add up, and must still do so after an edit. In the first card 12 450 000 − 1 250 000
 * leaves 11 200 000. In the dark card 700 000 + 105 000 − 318 500 gives the 486 500 shown above
 * the gauge. A list's last div takes w-total when it closes the account; the middle list is made
 * of facts, so its total is not a sum of the lines before it.
 */
@Component({
  selector: 'g-comptes',
  template: `
    <dl class="w-carte w-compte demi">
      <div>
        <dt>Entrées <small>24 versements</small></dt>
        <dd class="w-entre">+12 450 000</dd>
      </div>
      <div>
        <dt>Dépenses</dt>
        <dd class="w-sort">−1 250 000</dd>
      </div>
      <div class="w-total">
        <dt>Reste</dt>
        <dd>11 200 000 FCFA</dd>
      </div>
    </dl>
    <dl class="w-carte w-infos demi">
      <div>
        <dt>Membre</dt>
        <dd>Cheikh Ahmadou Bamba Mbacké Fall</dd>
      </div>
      <div>
        <dt>Téléphone</dt>
        <dd>77 000 41 26</dd>
      </div>
      <div class="w-total">
        <dt>Total versé</dt>
        <dd>15 000 FCFA</dd>
      </div>
    </dl>
    <div class="w-carte w-carte-nuit demi">
      <b>Solde</b>
      <span class="w-gros" style="margin: 10px 0 14px">486 500 <small>FCFA</small></span>
      <div class="w-jauge" style="margin-bottom: 14px"><i style="width: 70%"></i></div>
      <dl class="w-chiffres">
        <div>
          <dt>Cotisations</dt>
          <dd>700 000</dd>
        </div>
        <div>
          <dt>Événements</dt>
          <dd>105 000</dd>
        </div>
        <div>
          <dt>Dépenses</dt>
          <dd>−318 500</dd>
        </div>
      </dl>
    </div>
    <div class="demi" style="display: grid; gap: 16px">
      <p class="w-chiffre">
        <b>Prêts en cours</b> <span class="w-gros">1 250 000 <small>FCFA</small></span>
        <small>4 membres remboursent</small>
      </p>
      <p class="w-fil w-discret">
        <span>5 000 FCFA par mois</span><span><i>·</i>depuis le 12 mars 2026</span
        ><span><i>·</i>reste 3 échéances</span>
      </p>
    </div>
  `,
})
export class Comptes {
  static readonly titre = 'Comptes et faits';
  static readonly aide =
    'Un compte s’additionne jusqu’au double trait. Des faits se lisent ligne à ligne.';
}
