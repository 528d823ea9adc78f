/*
 * Shows the phone field empty, wrong and locked, then the country code picker alone. Two signals
 * hold the editable number and the picked code; leaving the second field runs the check on its
 * current number.
 */
import { Component, signal } from '@angular/core';
import { Tel } from '@commun/kit/champ-tel';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import { Indicatif } from '@commun/kit/indicatif';
import { erreurTelephone } from '@commun/regles/personnes/telephone';

@Component({
  selector: 'g-telephone',
  imports: [Indicatif, Tel],
  template: `
    <div class="w-champ demi">
      <label for="tel-vide">Téléphone</label><w-tel ident="tel-vide" />
    </div>
    <div class="w-champ demi">
      <label for="tel-faux">Numéro du trésorier</label>
      <w-tel ident="tel-faux" [(valeur)]="numero" (quitte)="verifier()" />
    </div>
    <div class="w-champ demi">
      <label for="tel-lu">Numéro du groupe</label>
      <w-tel ident="tel-lu" valeur="+33 6 12 34 56 78" desactive />
    </div>
    <div class="demi rang">
      Seul : <w-indicatif [ind]="ind()" (choisi)="ind.set($event)" />
      <w-indicatif ind="1" desactive />
    </div>
  `,
})
export class Telephone {
  static readonly titre = 'Téléphone';
  static readonly aide = 'Le pays se choisit, ou se reconnaît à un numéro tapé avec « + ».';

  /**
   * Seven digits follow +221 where a Senegalese number has nine, so the field opens on an
   * incomplete number.
   */
  protected readonly numero = signal('+221 70 000 28');
  protected readonly ind = signal('225');

  protected verifier(): void {
    // A falsy result marks nothing. The id given below is the ident of the same w-tel.
    const erreur = erreurTelephone(this.numero(), '221');
    if (erreur) marquerChampFaux('tel-faux', erreur);
  }
}
