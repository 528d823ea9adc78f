/*
 * Treats the country code and the number as one field, and emits both through `garder` when the
 * focus leaves the pair. Meanwhile the digits live in the input element and the country in `ind`;
 * checking and saving are left to the parent.
 */
import {
  Component,
  ElementRef,
  computed,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { Valeur } from '@commun/kit/directives/valeur';
import { focusParti } from '@commun/kit/focus-parti';
import { Indicatif } from '@commun/kit/indicatif';
import { saisirTel } from '@commun/kit/saisir-tel';
import type { Membre } from '@commun/regles/enregistrements';
import { grouperChiffres, telEtIndicatif, telGarde } from '@commun/regles/personnes/telephone';

/** Son numéro et son pays ; `garder` dès qu'il a quitté les deux. */
@Component({
  selector: 'w-telephone-profil',
  imports: [Indicatif, Valeur],
  template: `
    <w-indicatif [ind]="ind()" [desactive]="inactif()" (choisi)="choisir($event, numero)" />
    <input
      #numero
      id="p-tel"
      type="tel"
      class="w-tel-num"
      inputmode="tel"
      enterkeyhint="done"
      autocomplete="tel-national"
      placeholder="70 123 45 67"
      [wValeur]="affiche()"
      [disabled]="inactif()"
      (input)="saisir(numero)"
      (keydown.enter)="numero.blur()"
    />
  `,
  styleUrl: '../../../../commun/kit/champ-tel.css',
  host: { '(focusout)': 'quitter($event)' },
})
export class TelephoneProfil {
  readonly membre = input.required<Membre>();
  readonly inactif = input(false);
  readonly garder = output<{ tel: string; indicatif: string }>();

  private readonly numero = viewChild.required<ElementRef<HTMLInputElement>>('numero');
  protected readonly affiche = computed(() => telGarde(this.membre()).tel);
  /**
   * Kept apart so that a new record with the same code notifies nobody: a changed first name
   * leaves `ind` alone, while 221 becoming 223 resets it.
   */
  private readonly indGarde = computed(() => telGarde(this.membre()).indicatif);
  /** Le pays choisi ou reconnu ici, que seul un autre pays sur la fiche remplace. */
  protected readonly ind = linkedSignal(() => this.indGarde());

  protected saisir(champ: HTMLInputElement): void {
    const lu = saisirTel(champ, this.ind());
    // Typing `+33 6 12` over 221 switches to 33; with no country recognised, the current one
    // stays.
    if (lu.trouve) this.ind.set(lu.ind);
  }

  protected choisir(ind: string, champ: HTMLInputElement): void {
    this.ind.set(ind);
    champ.value = grouperChiffres(champ.value, ind);
  }

  protected quitter(evenement: FocusEvent): void {
    // `focusout` also bubbles up when the focus moves between the country and the number, which
    // must not save a half-finished choice.
    if (!focusParti(evenement)) return;
    // Read from the element, because `affiche` holds the number on the record, not the one being
    // typed.
    this.garder.emit(telEtIndicatif(this.numero().nativeElement.value, this.ind()));
  }
}
