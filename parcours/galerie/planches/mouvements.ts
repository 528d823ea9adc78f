/*
 * Gathers the kit's moving parts on one page: a counted sum, a bar, a drawn line, a cascading
 * list, a slideshow and a form error. The template drives them through directives, except the
 * slideshow and the line, which the class creates and the template reads as signals.
 */
import { Component, signal } from '@angular/core';
import { Barre } from '@commun/kit/directives/barre';
import { Cascade } from '@commun/kit/directives/cascade';
import { Compteur } from '@commun/kit/directives/compteur';
import { Diaporama } from '@commun/kit/directives/diaporama';
import { marquerErreurs } from '@commun/kit/directives/erreurs-champ';
import { progressionAnimee } from '@commun/kit/directives/mouvement';

/**
 * trait() is joined with ' 1' to make a two-axis scale: at 0.5 the rectangle has half its width
 * and its full height. The Vérifier button has no type, so it submits the form, and preventDefault
 * keeps the browser from leaving the page.
 */
@Component({
  selector: 'g-mouvements',
  imports: [Barre, Cascade, Compteur],
  template: `
    <div class="w-carte demi">
      <b class="w-gros" [wCompteur]="486500"></b>
      <div class="w-jauge" style="margin: 12px 0"><i [wBarre]="70"></i></div>
      <svg viewBox="0 0 100 20" aria-hidden="true">
        <rect width="100" height="20" fill="var(--ok)" [style.scale]="trait() + ' 1'" />
      </svg>
    </div>
    <ul class="w-liste demi" wCascade>
      @for (nom of noms; track nom) {
        <li class="w-ligne">
          <div>
            <b>{{ nom }}</b>
          </div>
        </li>
      }
    </ul>
    <div class="w-carte demi rang">
      <button type="button" class="w-btn" (click)="diaporama.aller(-1)">Avant</button>
      <span>{{ noms[diaporama.index()] }}</span>
      <button type="button" class="w-btn" (click)="diaporama.aller(1)">Après</button>
    </div>
    <form class="demi" (submit)="$event.preventDefault(); verifier()">
      <label class="w-champ"
        ><span>Montant versé</span><input id="g-montant" inputmode="numeric"
      /></label>
      <button class="w-btn w-btn-nuit" style="margin-top: 12px">Vérifier</button>
    </form>
  `,
})
export class Mouvements {
  static readonly titre = 'Mouvement et erreurs';
  static readonly aide = 'Court, une fois, et jamais quand les animations sont coupées.';

  protected readonly noms = ['Awa Ndiaye', 'Ibrahima Sène', 'Khady Gueye'];
  /**
   * The 3 is the length of noms, which the template indexes with diaporama.index(); change the two
   * together.
   */
  protected readonly diaporama = new Diaporama(signal(3));
  protected readonly trait = progressionAnimee(850);

  protected verifier(): void {
    // The id must match the input in the template. The typed value is not read, so the message
    // comes at each submit.
    marquerErreurs([{ id: 'g-montant', message: 'Indiquez le montant versé.' }]);
  }
}
