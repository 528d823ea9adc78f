import {
  Component,
  ElementRef,
  afterNextRender,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import type { MembreCree as Cree } from './brouillon';
import { FicheMembre } from './fiche-membre';

/** Le membre est créé : de quoi lui donner son accès. */
@Component({
  selector: 'w-membre-cree',
  imports: [Icone, LogoWhatsapp],
  templateUrl: './membre-cree.html',
  styleUrl: './membre-cree.css',
})
export class MembreCree {
  protected readonly f = inject(FicheMembre);
  readonly cree = input.required<Cree>();
  /** Un autre membre à ajouter. */
  readonly autre = output<void>();
  readonly termine = output<void>();

  private readonly titre = viewChild.required<ElementRef<HTMLElement>>('titre');

  constructor() {
    // Le bouton touché est parti avec le formulaire.
    afterNextRender(() => this.titre().nativeElement.focus({ preventScroll: true }));
  }
}
