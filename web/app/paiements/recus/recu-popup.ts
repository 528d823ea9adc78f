import { Component, inject } from '@angular/core';
import { Modale } from '@commun/kit/modale';
import { SourceRecus } from '../../partage/recus-suivis';
import { RecusAConfirmer } from './recus-a-confirmer';

/**
 * Couvre l'écran tant que des reçus attendent la réponse de la personne : ni croix, ni Échap, ni
 * retour. Les deux espaces la montent ; elle lit le `SourceRecus` de leur coquille.
 */
@Component({
  selector: 'w-recu-popup',
  imports: [Modale, RecusAConfirmer],
  template: `
    @if (recus().length; as n) {
      <div class="w-fond-flou">
        <!-- Sans « quitter », la couche retient Échap et le retour de l'appareil. -->
        <div role="alertdialog" aria-label="Paiement à confirmer" wModale>
          <h2>
            {{
              n > 1 ? n + ' paiements attendent votre réponse' : 'Un paiement attend votre réponse'
            }}
          </h2>
          <w-recus-a-confirmer />
        </div>
      </div>
    }
  `,
  styles: `
    .w-fond-flou {
      z-index: var(--z-recus);
      place-items: start center;
      overflow-y: auto;
      overscroll-behavior: contain;
    }
    .w-fond-flou > div {
      display: grid;
      gap: var(--e4);
      width: min(460px, 100%);
      margin-block: auto;
      outline: 0;
    }
    h2 {
      color: #fff;
      text-align: center;
      text-wrap: balance;
    }
  `,
})
export class RecuPopup {
  protected readonly recus = inject(SourceRecus).recusAConfirmer;
}
