import { Component, input, model } from '@angular/core';
import { Valeur } from './directives/valeur';
import { Icone } from './icone';

/**
 * Le champ qui cherche dans une liste, avec sa loupe et de quoi l'effacer.
 *
 *   <w-recherche libelle="Rechercher un membre" [(texte)]="recherche" [rien]="!trouves().length" />
 */
@Component({
  selector: 'w-recherche',
  imports: [Icone, Valeur],
  template: `
    <w-icone nom="search" [taille]="20" />
    <input
      #champ
      type="search"
      autocomplete="off"
      [placeholder]="exemple()"
      [attr.aria-label]="libelle()"
      [(wValeur)]="texte"
    />
    <span class="w-hors-vue" role="status">{{ texte() && rien() ? 'Aucun résultat' : '' }}</span>
    @if (texte()) {
      <button
        type="button"
        class="w-rond"
        title="Effacer la recherche"
        aria-label="Effacer la recherche"
        (click)="texte.set(''); champ.focus()"
      >
        <w-icone nom="close" [taille]="18" />
      </button>
    }
  `,
  styles: `
    :host {
      display: block;
    }
  `,
  host: { class: 'w-recherche' },
})
export class Recherche {
  readonly libelle = input.required<string>();
  readonly exemple = input('');
  readonly texte = model.required<string>();
  /** Rien ne correspond : la page le montre, ceci le dit à voix haute. */
  readonly rien = input(false);
}
