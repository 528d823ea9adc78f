import { Component, input } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { Vignette } from '@commun/kit/vignette';

/**
 * Le jour d'un événement, ou son affiche dès qu'elle est là. Elle vient après le reste, et prend la même
 * place : la carte ne bouge pas. La date doit donc se lire aussi dans le texte d'à côté.
 *
 *   <w-jour-affiche mois="MARS" [jour]="14" [etat]="etat" [image]="affiche" [nom]="evenement.nom" />
 */
@Component({
  selector: 'w-jour-affiche',
  imports: [Icone, Vignette],
  template: `
    @if (image(); as image) {
      <button [wVignette]="image" [nom]="nom()">
        <img alt="" [src]="image" />
        <w-icone nom="expand" [taille]="24" />
      </button>
    } @else {
      <b [class]="'w-date ' + etat()"
        ><small>{{ mois() }}</small
        >{{ jour() }}</b
      >
    }
  `,
  styles: `
    :host {
      display: grid;
      flex: none;
      align-self: stretch;
      width: 64px;
      min-height: 64px;
    }
    .w-date {
      align-self: start;
      width: auto;
    }
    /* Posée sur une carte qui s'ouvre d'un appui, elle s'agrandit. */
    .w-vignette {
      z-index: 1;
      align-self: stretch;
      width: auto;
    }
    img {
      position: absolute;
      inset: 0;
      height: 100%;
      object-fit: cover;
    }
  `,
})
export class JourAffiche {
  readonly mois = input.required<string>();
  readonly jour = input.required<number>();
  /** Plus il est proche, plus il est plein. */
  readonly etat = input('');
  readonly image = input<string>();
  readonly nom = input<string>();
}
