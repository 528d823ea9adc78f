import { Component, booleanAttribute, input } from '@angular/core';

/**
 * Le fond des écrans du verrou : il couvre tout, et reste montré quand la page se cache dessous.
 * La classe `centre` centre son contenu en hauteur.
 */
@Component({
  selector: 'w-fond-verrou',
  template: '<div class="colonne"><ng-content /></div>',
  styleUrl: './fond-verrou.css',
  host: { '[class.nuit]': 'nuit()' },
})
export class FondVerrou {
  readonly nuit = input(false, { transform: booleanAttribute });
}
