/*
 * Renders one of three closing messages and a sign-in button, keeping no state of its own. The
 * `premierChoix` signal of the ChangementMdp received from the parent is tested before
 * `activation`, so a saved first choice wins even when both are true. The button passes its click
 * to `seConnecter()` on that same object, which therefore decides how the sign-in happens.
 */
import { Component, input } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { HaloOr } from '../plateforme/halo';
import type { ChangementMdp } from './changement-mdp';
import { PREMIER_CHOIX } from './premier-choix';

/** La fin d'un changement de mot de passe, quand la personne doit encore se connecter elle-même. */
@Component({
  selector: 'w-mdp-change',
  imports: [HaloOr, Icone],
  template: `
    <div class="ac-fin">
      <span class="ac-fin-ic"><w-icone nom="check-circle" [taille]="40" /></span>
      @if (changement().premierChoix()) {
        <h1>Premier choix enregistré</h1>
        <p>{{ premierChoix }}</p>
      } @else if (activation()) {
        <h1>Mot de passe créé</h1>
        <p>Votre espace est prêt. Connectez-vous avec votre mot de passe.</p>
      } @else {
        <h1>Mot de passe changé</h1>
        <p>
          Vos autres appareils ont été déconnectés. Connectez-vous avec votre nouveau mot de passe.
        </p>
      }
    </div>
    <div class="ac-bas">
      <button
        type="button"
        class="w-btn w-btn-or w-btn-plein"
        wHaloOr
        (click)="changement().seConnecter()"
      >
        Se connecter
      </button>
    </div>
  `,
  styles: ':host { display: contents; }',
})
export class MdpChange {
  protected readonly premierChoix = PREMIER_CHOIX;
  /**
   * The parent's own instance, not a copy: its signal must be the one that the change itself
   * updated.
   */
  readonly changement = input.required<ChangementMdp>();
  /** C'était le premier mot de passe du compte. */
  readonly activation = input(false);
}
