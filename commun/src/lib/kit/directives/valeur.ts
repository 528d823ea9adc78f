import { Directive, ElementRef, effect, inject, input } from '@angular/core';

/** Tient un champ à jour sans récrire ce que la personne y tape : le curseur reste à sa place. */
@Directive({ selector: 'input[wValeur], textarea[wValeur]' })
export class Valeur {
  readonly wValeur = input<string | null>('');

  constructor() {
    const champ = inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef);
    effect(() => {
      const texte = this.wValeur() ?? '';
      if (champ.nativeElement.value !== texte) champ.nativeElement.value = texte;
    });
  }
}
