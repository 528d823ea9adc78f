import { Component, inject } from '@angular/core';
import { Valeur } from '@commun/kit/directives/valeur';
import { Indicatif } from '@commun/kit/indicatif';
import { FicheMembre } from './fiche-membre';

/** Le numéro du membre et son pays ; il s'enregistre en quittant le champ. */
@Component({
  selector: 'w-fiche-tel',
  imports: [Indicatif, Valeur],
  template: `
    <w-indicatif
      [ind]="f.indActuel()"
      [desactive]="!f.telModifiable()"
      (choisi)="f.choisirInd($event, numero)"
    />
    <input
      #numero
      id="fi-tel"
      type="tel"
      class="w-tel-num"
      inputmode="tel"
      enterkeyhint="done"
      autocomplete="off"
      placeholder="70 123 45 67"
      saisieGardee
      [wValeur]="f.telAff()"
      [disabled]="!f.telModifiable()"
      (input)="f.saisieTel($event)"
      (blur)="f.changerTel(numero)"
      (keydown.enter)="numero.blur()"
    />
  `,
  styleUrl: '../../../../commun/kit/champ-tel.css',
})
export class FicheTel {
  protected readonly f = inject(FicheMembre);
}
