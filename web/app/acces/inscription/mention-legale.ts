/*
 * Displays the legal notice under which a group is created, with links to the terms of use and the
 * privacy policy; both open in a new tab, so the sign-up page and what was typed in it stay in
 * place.
 */
import { Component } from '@angular/core';
import { SITE_PUBLIC } from '@commun/regles/produit';

/** Ce que la personne accepte en créant son groupe. */
@Component({
  selector: 'w-mention-legale',
  template: `En créant votre groupe, vous acceptez les
    <a [href]="site + '/conditions'" target="_blank" rel="noopener">conditions d'utilisation</a>
    et la
    <a [href]="site + '/confidentialite'" target="_blank" rel="noopener"
      >politique de confidentialité</a
    >.`,
  styles: `
    :host {
      display: block;
      color: var(--ac-aide);
      font-size: var(--t-note);
      text-align: center;
      text-wrap: balance;
    }
    a {
      color: var(--ac-lib);
      position: relative;
      text-decoration: underline;
      white-space: nowrap;
    }
    /* 44 px sous le doigt, vers le haut puis vers le bas : l'un est souvent sous l'autre. */
    a::after {
      content: '';
      position: absolute;
      inset: -26px -4px -3px;
    }
    a + a::after {
      inset-block: -3px -26px;
    }
  `,
})
export class MentionLegale {
  /**
   * A template reads only members of its class, so the imported constant is exposed here for both
   * links to build on.
   */
  protected readonly site = SITE_PUBLIC;
}
