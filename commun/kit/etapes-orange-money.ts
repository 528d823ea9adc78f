import { Component, computed, input } from '@angular/core';
import { formatNombre } from '@commun/regles/argent/montants';
import { copier } from './copier';
import { Icone } from './icone';

/** Ce que le membre fait lui-même quand le groupe reçoit Orange Money sur son numéro. */
@Component({
  selector: 'w-instructions-om',
  imports: [Icone],
  templateUrl: './etapes-orange-money.html',
  styleUrl: './etapes-orange-money.css',
})
export class InstructionsOm {
  readonly montant = input.required<number>();
  /** Comme le groupe l'a écrit. */
  readonly numero = input.required<string>();
  readonly titulaire = input('');
  /** Page de paiement Orange Money, quand il y en a une. */
  readonly url = input<string | null>();

  protected readonly android = /android/i.test(navigator.userAgent);
  protected readonly fcfa = formatNombre;
  private readonly chiffres = computed(() => this.numero().replace(/[^\d+]/g, ''));

  protected async copier(): Promise<void> {
    // Refusé par l'appareil : le numéro reste affiché, à recopier.
    await copier(this.chiffres());
  }
}
