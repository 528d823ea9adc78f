import {
  DestroyRef,
  Directive,
  ElementRef,
  afterNextRender,
  effect,
  inject,
  input,
  model,
  output,
} from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { chiffresDeSomme as chiffres, formatNombre } from '@commun/regles/argent/montants';

/** Le temps que le volet soit en place. */
const ARRIVEE_MS = 260;

/**
 * Le champ d'une somme : seuls ses chiffres comptent, et ils se groupent pendant la saisie.
 *
 *   <div class="w-somme">
 *     <label for="dp_mt">Montant</label>
 *     <span><input id="dp_mt" wMontant="arrivee" [formField]="f.montant" /><span>FCFA</span></span>
 *   </div>
 */
@Directive({
  selector: 'input[wMontant]',
  host: {
    inputmode: 'numeric',
    autocomplete: 'off',
    placeholder: '0',
    '(input)': 'saisir()',
    '(blur)': 'touch.emit()',
  },
})
export class Montant implements FormValueControl<number> {
  /** « arrivee » : à la souris, on tape la somme sans avoir à viser le champ. */
  readonly wMontant = input<'' | 'arrivee'>('');
  /** Au-delà, les chiffres tapés ne comptent plus. */
  readonly chiffresMax = input(12);
  readonly value = model(0);
  readonly touch = output<void>();

  private readonly champ = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  constructor() {
    this.ecrire(0);
    effect(() => {
      const montant = this.value();
      if (Number(chiffres(this.champ.value)) !== montant) this.ecrire(montant);
    });
    let minuteur: ReturnType<typeof setTimeout> | undefined;
    inject(DestroyRef).onDestroy(() => clearTimeout(minuteur));
    afterNextRender(() => {
      if (this.wMontant() !== 'arrivee') return;
      if (!matchMedia('(min-width: 768px) and (pointer: fine)').matches) return;
      minuteur = setTimeout(() => {
        // Quelqu'un de plus rapide tape déjà ailleurs.
        if (document.activeElement?.matches('input, select, textarea')) return;
        this.champ.focus({ preventScroll: true });
      }, ARRIVEE_MS);
    });
  }

  protected saisir(): void {
    const { value: tape, selectionEnd } = this.champ;
    let aDroite = chiffres(tape.slice(selectionEnd ?? tape.length)).length;
    const montant = Number(chiffres(tape).slice(0, this.chiffresMax()));
    this.ecrire(montant);
    // Le curseur garde à sa droite les mêmes chiffres, malgré les espaces ajoutés.
    const ecrit = this.champ.value;
    let place = ecrit.length;
    while (aDroite > 0 && place > 0) if (/\d/.test(ecrit.charAt(--place))) aDroite--;
    this.champ.setSelectionRange(place, place);
    this.value.set(montant);
  }

  private ecrire(montant: number): void {
    this.champ.value = montant ? formatNombre(montant) : '';
    this.champ.style.setProperty('--n', String(Math.max(1, this.champ.value.length)));
  }
}
