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
  host: { '(input)': 'taper()', '(change)': 'quitter()', '(blur)': 'quitter()' },
})
export class Valeur {
  readonly wValeur = input<string | null>('');
  readonly wValeurChange = output<string>();
  readonly saisieGardee = input(false, { transform: booleanAttribute });
  protected readonly champ =
    inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;
  private frappe = false;
  /** Ce que le champ montrait avant la frappe. */
  private montre = '';

  constructor() {
    effect(() => {
      const texte = this.wValeur() ?? '';
      const garder = this.saisieGardee() && this.frappe && document.activeElement === this.champ;
      if (garder) return;
      this.montre = texte;
      if (this.champ.value !== texte) this.champ.value = texte;
    });
  }

  protected quitter(): void {
    // Tapé, puis remis comme avant : la valeur venue entre-temps est la bonne.
    if (this.saisieGardee() && this.frappe && this.champ.value === this.montre)
      this.champ.value = this.wValeur() ?? '';
    this.frappe = false;
  }

  protected taper(): void {
    this.frappe = true;
    this.wValeurChange.emit(this.champ.value);
  }
}
