import { Directive, computed, inject, input } from '@angular/core';
import { VisionneuseAffiche } from './visionneuse-affiche';

/**
 * L'affiche d'un événement, en petit : un appui la montre en grand.
 *
 *   <button [wVignette]="image" [nom]="evenement.nom">
 *     <img alt="" [src]="image" /><w-icone nom="expand" [taille]="24" />
 *   </button>
 */
@Directive({
  selector: 'button[wVignette]',
  host: {
    type: 'button',
    class: 'w-vignette',
    '[title]': 'libelle()',
    '[attr.aria-label]': 'libelle()',
    '(click)': 'visionneuse.ouvrir(wVignette(), nom())',
  },
})
export class Vignette {
  readonly wVignette = input.required<string>();
  readonly nom = input<string>();

  protected readonly visionneuse = inject(VisionneuseAffiche);
  protected readonly libelle = computed(
    () => `Agrandir l'affiche de ${this.nom() || "l'événement"}`,
  );
}
