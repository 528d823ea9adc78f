/*
 * Shows a button with a count and a sentence while at least one request is waiting, and nothing at
 * zero. The component keeps no state of its own: the number and the action on click both come from
 * the `Attente` injected through `MDP_OUBLIES`, whose root default counts zero and so keeps the
 * banner hidden.
 */
import { Component, computed, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { texteMdpOublies } from '@commun/regles/acces/demandes-mdp';
import { MDP_OUBLIES } from './attentes';

/** Annonce, sous le titre de chaque page, les membres qui ont oublié leur mot de passe. */
@Component({
  selector: 'w-bandeau-dem-mdp',
  imports: [Icone],
  template: `
    @if (demandes.nb()) {
      <button type="button" aria-haspopup="dialog" (click)="demandes.ouvrir()">
        <w-icone nom="key" [taille]="20" />
        <span class="w-pastille-nb" aria-hidden="true">{{ demandes.nb() }}</span>
        <span class="texte">{{ texte() }}</span>
        <b>Voir<w-icone nom="chevron-right" [taille]="16" /></b>
      </button>
    }
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: var(--e2);
      width: calc(100% - 2 * var(--marge-page, var(--marge)));
      min-height: 52px;
      margin: 0 var(--marge-page, var(--marge)) var(--e4);
      padding: var(--e2) var(--e4);
      border-radius: var(--r-pilule);
      background-color: var(--gold-pale);
      color: var(--or-encre);
      font-size: 15px;
      line-height: 1.25;
      text-align: left;
    }
    .texte {
      flex: 1;
    }
    b {
      display: flex;
      align-items: center;
    }
  `,
})
export class BandeauDemMdp {
  protected readonly demandes = inject(MDP_OUBLIES);
  protected readonly texte = computed(() => texteMdpOublies(this.demandes.nb()));
}
