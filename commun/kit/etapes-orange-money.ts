import { Component, computed, input } from '@angular/core';
import { copier } from './copier';
import { Icone } from './icone';

/** À qui le membre envoie lui-même la somme, quand le groupe reçoit Orange Money sur son numéro. */
@Component({
  selector: 'w-instructions-om',
  imports: [Icone],
  templateUrl: './etapes-orange-money.html',
  styleUrl: './etapes-orange-money.css',
})
export class InstructionsOm {
  /** Comme le groupe l'a écrit. */
  readonly numero = input.required<string>();
  readonly titulaire = input('');
  /** Page de paiement Orange Money, quand il y en a une. */
  readonly url = input<string | null>();

  protected readonly android = /android/i.test(navigator.userAgent);
  private readonly chiffres = computed(() => this.numero().replace(/[^\d+]/g, ''));

  protected async copier(): Promise<void> {
    // Refusé par l'appareil : le numéro reste affiché, à recopier.
    await copier(this.chiffres());
  }
}
