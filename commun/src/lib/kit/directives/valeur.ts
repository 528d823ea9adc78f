import { Directive, ElementRef, effect, inject, input, output } from '@angular/core';

/**
 * Lie un champ de texte à un signal, sans récrire ce que la personne y tape : le curseur reste à sa place.
 *
 *   <input type="search" [(wValeur)]="recherche" />
 */
@Directive({
  selector: 'input[wValeur], textarea[wValeur]',
  host: { '(input)': 'wValeurChange.emit(champ.value)' },
})
export class Valeur {
  readonly wValeur = input<string | null>('');
  readonly wValeurChange = output<string>();
  protected readonly champ =
    inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;

  constructor() {
    effect(() => {
      const texte = this.wValeur() ?? '';
      if (this.champ.value !== texte) this.champ.value = texte;
    });
  }
}
