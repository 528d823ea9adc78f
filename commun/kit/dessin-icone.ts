import { Directive, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';

// Un dessin tient dans son cadre : le couper quand même coûte à chaque image d'une longue liste.
export const MODELE_ICONE = `<svg
    viewBox="0 0 24 24"
    overflow="visible"
    width="100%"
    height="100%"
    fill="none"
    stroke="currentColor"
    stroke-linecap="round"
    stroke-linejoin="round"
    [attr.stroke-width]="trait()"
    [innerHTML]="dessin()"
  ></svg>`;

/** Ce que partagent les pictogrammes, quelle que soit la table de leurs dessins. */
@Directive({
  host: {
    'aria-hidden': 'true',
    '[style.display]': '"inline-flex"',
    '[style.flex]': '"none"',
    '[style.width.px]': 'taille()',
    '[style.height.px]': 'taille()',
  },
})
export abstract class DessinIcone<N extends string> {
  private readonly assainisseur = inject(DomSanitizer);

  readonly nom = input.required<N>();
  readonly taille = input(22);
  readonly trait = input(2);

  // Le nom vient souvent d'une fiche : il ne sert que de clé, le balisage vient toujours de la table.
  protected readonly dessin = computed(() =>
    this.assainisseur.bypassSecurityTrustHtml(this.balisage(this.nom())),
  );

  protected abstract balisage(nom: N): string;
}
