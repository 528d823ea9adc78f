import {
  Directive,
  ElementRef,
  booleanAttribute,
  effect,
  inject,
  input,
  output,
} from '@angular/core';

/**
 * Lie un champ de texte à un signal, sans récrire ce que la personne y tape : le curseur reste à sa place.
 *
 *   <input type="search" [(wValeur)]="recherche" />
 *
 * Avec `saisieGardee`, une valeur venue d'ailleurs pendant la frappe ne la remplace pas : pour un champ
 * d'une fiche que d'autres corrigent aussi.
 */
@Directive({
  selector: 'input[wValeur], textarea[wValeur]',
  host: { '(input)': 'taper()', '(change)': 'frappe = false', '(blur)': 'frappe = false' },
})
export class Valeur {
  readonly wValeur = input<string | null>('');
  readonly wValeurChange = output<string>();
  readonly saisieGardee = input(false, { transform: booleanAttribute });
  protected readonly champ =
    inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;
  protected frappe = false;

  constructor() {
    effect(() => {
      const texte = this.wValeur() ?? '';
      const garder = this.saisieGardee() && this.frappe && document.activeElement === this.champ;
      if (this.champ.value !== texte && !garder) this.champ.value = texte;
    });
  }

  protected taper(): void {
    this.frappe = true;
    this.wValeurChange.emit(this.champ.value);
  }
}
