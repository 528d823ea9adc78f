import { CUSTOM_ELEMENTS_SCHEMA, Component, input, signal } from '@angular/core';
import { Aimant } from '@commun/kit/directives/aimant';
import { HauteurNav } from '@commun/kit/directives/hauteur-nav';
import { OutilsColles } from '@commun/kit/directives/outils-colles';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';

/**
 * Un écran entier dans son cadre : colonne ou barre d'onglets, en-tête, outils collés, longue liste.
 * `/ecran?lignes=2000` pour mesurer le défilement et le volet qu'on tire.
 */
@Component({
  selector: 'g-ecran',
  imports: [Aimant, HauteurNav, Icone, OutilsColles, Volet],
  // L'en-tête de gestion est un composant de l'application ; seul son nom compte ici.
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './ecran.html',
  styles: `
    /* Comme les coquilles de l'application : la colonne se tient à côté de la page. */
    @media (min-width: 1025px) {
      :host > div {
        display: flex;
        align-items: flex-start;
      }
    }
    .w-colonne > b {
      padding: var(--e3);
      font: 800 26px/1 var(--titre);
    }
  `,
})
export class Ecran {
  readonly lignes = input(60, { transform: (texte: unknown) => Number(texte) || 60 });

  protected readonly ouvert = signal<string | undefined>('');
  protected readonly onglets = [
    { nom: 'Accueil', icone: 'home' },
    { nom: 'Membres', icone: 'users' },
    { nom: 'Cotisations', icone: 'coins' },
    { nom: 'Dépenses', icone: 'trending-down' },
    { nom: 'Menu', icone: 'menu-points' },
  ] as const;
  protected readonly noms = ['Awa Ndiaye', 'Cheikh Ahmadou Bamba Mbacké Fall', 'Khady Gueye'];

  protected rangs(): number[] {
    return Array.from({ length: this.lignes() }, (_, rang) => rang);
  }
}
