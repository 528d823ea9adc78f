/*
 * Shows the text styles, from the large amount down to the discreet line, with fixed samples.
 */
import { Component } from '@angular/core';
import { Txt } from '@commun/kit/txt';

/**
 * The last sample passes its asterisks raw to w-txt, as plain HTML has no meaning for them; the
 * bold is left to that component.
 */
@Component({
  selector: 'g-lettres',
  imports: [Txt],
  template: `
    <div class="large">
      <span class="w-gros">12 450 000 <small>FCFA</small></span>
    </div>
    <div class="large"><b class="w-titre-page">Titre de page</b></div>
    <div class="large">
      <h2 class="w-section" style="margin:0">
        Titre de partie <button type="button" class="lien-btn">Tout voir</button>
      </h2>
    </div>
    <p class="large">
      Texte courant en 16 px. <span class="w-discret">Texte discret en 14 px.</span> Mot de passe :
      <span class="w-secret">nd2026</span>
    </p>
    <p class="large"><w-txt t="Un texte de l’application, **en gras** où il le dit." /></p>
  `,
})
export class Lettres {
  static readonly titre = 'Lettres';
  static readonly aide =
    'Baloo 2 pour les titres et les montants qui comptent, Inter pour le reste.';
}
