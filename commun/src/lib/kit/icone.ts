import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import type { NomIcone } from '@commun/regles/application/noms-icones';
import { ICONES } from './icones';

/** Pictogramme de la couleur du texte qui l'entoure ; son nom accessible vient du bouton qui le porte. */
@Component({
  selector: 'w-icone',
  template: `<svg
    viewBox="0 0 24 24"
    width="100%"
    height="100%"
    fill="none"
    stroke="currentColor"
    stroke-linecap="round"
    stroke-linejoin="round"
    [attr.stroke-width]="trait()"
    [innerHTML]="dessin()"
  ></svg>`,
  host: {
    'aria-hidden': 'true',
    '[style.display]': '"inline-flex"',
    '[style.flex]': '"none"',
    '[style.width.px]': 'taille()',
    '[style.height.px]': 'taille()',
  },
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Icone {
  private readonly assainisseur = inject(DomSanitizer);

  readonly nom = input.required<NomIcone>();
  readonly taille = input(22);
  readonly trait = input(2);

  // Le nom vient souvent d'une fiche : il ne sert que de clé, le balisage vient toujours de la table.
  protected readonly dessin = computed(() => {
    const nom = this.nom();
    const dessin = Object.hasOwn(ICONES, nom) ? ICONES[nom] : ICONES.dashboard;
    return this.assainisseur.bypassSecurityTrustHtml(dessin);
  });
}
