/*
 * Shows a notice while `demandeMdp()` holds a request, with the text prepared by `FicheMembre`.
 * The button changes no password itself: it sets the shared `mdpOuvert` signal, and the rest of
 * the panel reacts to it.
 */
import { Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { FicheMembre } from './fiche-membre';

/** Le membre a oublié son mot de passe, et attend un responsable. */
@Component({
  selector: 'w-fiche-demande-mdp',
  imports: [Icone],
  template: `
    @if (f.demandeMdp()) {
      <div class="w-note or" role="status">
        <w-icone nom="key" />
        <div>
          <b>Nouveau mot de passe demandé</b>
          <p>{{ f.texteDemandeMdp() }}</p>
          <button type="button" class="w-btn" (click)="f.mdpOuvert.set(true)">
            Modifier le mot de passe
          </button>
        </div>
      </div>
    }
  `,
  styles: `
    .w-note {
      align-items: start;
    }
    .w-btn {
      margin-top: var(--e3);
    }
  `,
})
export class FicheDemandeMdp {
  protected readonly f = inject(FicheMembre);
}
