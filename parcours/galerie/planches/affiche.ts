/*
 * Opens a poster from a button: the click hands an image path and a text to the injected
 * VisionneuseAffiche, while w-affiche stands beside the button in the template.
 */
import { Component, inject } from '@angular/core';
import { Affiche, VisionneuseAffiche } from '@commun/kit/visionneuse-affiche';

@Component({
  selector: 'g-affiche',
  imports: [Affiche],
  template: `
    <button type="button" class="w-btn" (click)="ouvrir()">Voir l’affiche</button>
    <w-affiche />
  `,
})
export class AfficheEvenement {
  static readonly titre = 'Affiche';
  static readonly aide = 'En plein écran, au-dessus de tout. Un toucher la referme.';

  private readonly visionneuse = inject(VisionneuseAffiche);

  protected ouvrir(): void {
    this.visionneuse.ouvrir('icons/apercu-1200x630.png', 'Magal');
  }
}
