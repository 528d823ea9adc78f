/*
 * Puts a search field and a list inside a small scrolling box, to show tools that stay in place
 * while rows pass beneath. The box itself is the scroll container, so the effect can be seen
 * without scrolling the page.
 */
import { Component } from '@angular/core';
import { Aimant } from '@commun/kit/directives/aimant';
import { OutilsColles } from '@commun/kit/directives/outils-colles';
import { Icone } from '@commun/kit/icone';

/**
 * The 190px height is what makes four rows overflow, and tabindex lets the keyboard reach the box
 * to scroll it. The -16px margins cancel the box's side padding so that tools and rows touch its
 * edges; the tools then take 16px back inside.
 */
@Component({
  selector: 'g-outils-colles',
  imports: [Aimant, Icone, OutilsColles],
  template: `
    <div class="deroule large" wAimant="conteneur" tabindex="0">
      <div wOutilsColles>
        <div class="w-recherche">
          <w-icone nom="search" [taille]="20" /><input
            type="search"
            aria-label="Rechercher"
            placeholder="Nom ou matricule"
          />
        </div>
      </div>
      <ul class="w-liste">
        <li class="w-ligne w-arret">
          <div><b>Ibrahima Sène</b></div>
        </li>
        <li class="w-ligne w-arret">
          <div><b>Khady Gueye</b></div>
        </li>
        <li class="w-ligne w-arret">
          <div><b>Ousmane Faye</b></div>
        </li>
        <li class="w-ligne w-arret">
          <div><b>Ndèye Coumba Thiam</b></div>
        </li>
      </ul>
    </div>
  `,
  styles: `
    .deroule {
      height: 190px;
      padding: 0 16px;
      overflow-y: auto;
      border: 1px solid var(--bord);
      border-radius: 16px;
      background: var(--bg);
    }
    .w-outils-colles,
    .w-liste {
      margin-inline: -16px;
    }
    .w-outils-colles {
      padding-inline: 16px;
    }
  `,
})
export class OutilsDeListe {
  static readonly titre = 'Outils collés';
  static readonly aide =
    'La recherche et les filtres restent sous la main ; les lignes s’arrêtent dessous.';
}
