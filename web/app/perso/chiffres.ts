/*
 * Links a text input to a number in a signal form: typing goes through saisir() to value, and any
 * change of value comes back through ecrire(). Both directions treat vide as an empty field.
 */
import { Directive, ElementRef, effect, inject, input, model, output } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';

/**
 * Un champ qui ne garde que ses chiffres, sans les grouper ; sans eux, il vaut `vide`.
 *
 *   <input [wChiffres]="1_000_000" [formField]="f.stock" />
 */
@Directive({
  selector: 'input[wChiffres]',
  host: {
    inputmode: 'numeric',
    autocomplete: 'off',
    '(input)': 'saisir()',
    '(blur)': 'touch.emit()',
  },
})
export class Chiffres implements FormValueControl<number | null> {
  /** Le plus grand nombre permis. */
  readonly wChiffres = input.required<number>();
  readonly vide = input<number | null>(null);
  readonly value = model<number | null>(null);
  readonly touch = output<void>();

  private readonly champ = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  constructor() {
    effect(() => this.ecrire());
  }

  protected saisir(): void {
    const max = this.wChiffres();
    // With a maximum of 28, « 305 » is cut to « 30 », then lowered to 28.
    const chiffres = this.champ.value.replace(/\D/g, '').slice(0, String(max).length);
    this.value.set(chiffres ? Math.min(Number(chiffres), max) : this.vide());
    // The effect alone is not enough: typing a letter leaves value unchanged, so nothing would
    // rerun to erase it.
    this.ecrire();
  }

  private ecrire(): void {
    const nombre = this.value();
    const texte = nombre === this.vide() ? '' : String(nombre ?? '');
    if (this.champ.value !== texte) this.champ.value = texte;
  }
}
