import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/**
 * Pose cet élément à la fin de la page. Pour le dialogue qu'ouvre le contenu d'un volet : dans le
 * volet, il resterait sous la barre d'onglets.
 *
 *   <w-confirmation wEnFinDePage [demande]="demande" (fermer)="…" />
 */
@Directive({ selector: '[wEnFinDePage]' })
export class EnFinDePage {
  constructor() {
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => document.body.append(hote));
  }
}
