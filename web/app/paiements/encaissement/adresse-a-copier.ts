/*
 * Shows an address with a button that copies it and reports the outcome in a dialogue message. The
 * address comes in as an input and may be absent. Inside the class, the bare copier is the
 * imported helper, while this.copier would be the method the button calls.
 */
import { Component, inject, input } from '@angular/core';
import { copier } from '@commun/kit/copier';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';

/** Une adresse du serveur, à porter chez un fournisseur de paiement. */
@Component({
  selector: 'w-adresse-a-copier',
  imports: [Icone],
  template: `
    <code>{{ adresse() }}</code>
    <button type="button" class="lien-btn" (click)="copier()">
      <w-icone nom="copy" [taille]="18" /> Copier
    </button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--e2);
      min-height: 48px;
      padding-left: 14px;
      border-radius: var(--r-champ);
      background: var(--gris-pale);
    }
    code {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
      font-size: 14px;
      line-height: 1.35;
    }
  `,
})
export class AdresseACopier {
  private readonly dialogues = inject(Dialogues);
  readonly adresse = input<string>();

  protected async copier(): Promise<void> {
    const adresse = this.adresse();
    // Browsers expose the clipboard in secure contexts alone; without it, or without an address,
    // the click does nothing.
    if (!adresse || !('clipboard' in navigator)) return;
    if (await copier(adresse)) this.dialogues.dire('Adresse copiée');
    else this.dialogues.dire("Copie impossible : sélectionnez l'adresse", true);
  }
}
