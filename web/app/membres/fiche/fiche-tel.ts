/*
 * Edits a phone number made of a country code and an input, treated as one field. Typing and
 * choosing a country go straight to `FicheMembre`; the number itself is handed over by `quitter`,
 * once focus has left the pair. Enter merely blurs the input, so it follows that same path.
 */
import { Component, ElementRef, inject, viewChild } from '@angular/core';
import { Valeur } from '@commun/kit/directives/valeur';
import { focusParti } from '@commun/kit/focus-parti';
import { Indicatif } from '@commun/kit/indicatif';
import { FicheMembre } from './fiche-membre';

/** Le numéro du membre et son pays ; il s'enregistre une fois les deux quittés. */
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
      (keydown.enter)="numero.blur()"
    />
  `,
  styleUrl: '../../../../commun/kit/champ-tel.css',
  host: { '(focusout)': 'quitter($event)' },
})
export class FicheTel {
  protected readonly f = inject(FicheMembre);
  private readonly numero = viewChild.required<ElementRef<HTMLInputElement>>('numero');

  /**
   * `focusout` bubbles, so it also fires when moving between the picker and the input;
   * `focusParti` filters those moves out.
   */
  protected quitter(evenement: FocusEvent): void {
    if (focusParti(evenement)) this.f.changerTel(this.numero().nativeElement);
  }
}
