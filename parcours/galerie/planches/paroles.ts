/*
 * Shows how written text behaves: a message bubble, lines cut at one or two rows, text tied to
 * screen width, and an empty state. A thumbnail sits among them. All of it is fixed markup except
 * the image path, which the class supplies.
 */
import { Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { Vignette } from '@commun/kit/vignette';

/**
 * The dot is an empty span that says nothing to a screen reader, so the words next to it carry its
 * meaning.
 */
@Component({
  selector: 'g-paroles',
  imports: [Icone, Vignette],
  template: `
    <div class="w-carte demi">
      <h3>Rappel <span class="w-point"></span><span class="w-hors-vue">, pas encore lu</span></h3>
      <p class="w-bulle">
        Salam Awa, la réunion est à 16 h. Merci d’apporter ta cotisation de mars.
      </p>
    </div>
    <button nom="Gamou" [wVignette]="affiche">
      <img alt="" [src]="affiche" /><w-icone nom="expand" [taille]="24" />
    </button>
    <div class="demi">
      <p class="w-une-ligne">Journée de solidarité du Dahira Keur Salam, à la grande mosquée</p>
      <p class="w-deux-lignes w-discret">
        Nous louons des bâches et des chaises pour la journée. Chaque membre verse 5 000 FCFA avant
        le 12 mars ; le reste vient de la caisse commune, comme l’an dernier.
      </p>
      <p class="des-768">Dès 768 px seulement</p>
      <p class="sous-768">Sur téléphone seulement</p>
    </div>
    <div class="w-vide demi">
      <w-icone nom="check-circle" [taille]="40" /> <b>Rien à faire pour l’instant</b>
    </div>
  `,
})
export class Paroles {
  static readonly titre = 'Messages et textes longs';
  static readonly aide = 'Ce que quelqu’un a écrit garde ses lignes ; le reste peut se couper.';

  /**
   * Used twice in the template, for the small image and for wVignette, so both point to the same
   * picture.
   */
  protected readonly affiche = 'icons/apercu-1200x630.png';
}
