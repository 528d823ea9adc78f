// Le vocabulaire des pages publiques, en deux feuilles sans contenu que le cadre pose en tête.
import { Component, ViewEncapsulation } from '@angular/core';

/** Titres, cartes et champs. */
@Component({
  selector: 'w-acces-styles',
  template: '',
  styleUrl: './styles-acces.css',
  encapsulation: ViewEncapsulation.None,
  host: { hidden: '' },
})
export class AccesStyles {}

/** Choix, messages, bas de page et écrans de fin. */
@Component({
  selector: 'w-acces-styles-plus',
  template: '',
  styleUrl: './styles-acces-plus.css',
  encapsulation: ViewEncapsulation.None,
  host: { hidden: '' },
})
export class AccesStylesPlus {}
