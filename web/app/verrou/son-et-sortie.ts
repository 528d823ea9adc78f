import { Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { Sons } from '../plateforme/sons/sons';
import { Verrou } from './verrou';

/** Au bout de l'en-tête, sur grand écran : le choix du son, et la sortie. */
@Component({
  selector: 'w-son-et-sortie',
  imports: [Icone],
  template: `
    <button
      type="button"
      class="w-rond"
      [title]="son.libelle()"
      [attr.aria-label]="son.libelle() + ' — choisir'"
      (click)="son.ouvrir()"
    >
      <w-icone [nom]="son.actif() ? 'volume' : 'volume-off'" />
    </button>
    <button
      type="button"
      class="w-rond"
      title="Se déconnecter"
      aria-label="Se déconnecter"
      (click)="verrou.quitter()"
    >
      <w-icone nom="logout" />
    </button>
  `,
  styles: ':host { display: contents; }',
})
export class SonEtSortie {
  protected readonly son = inject(Sons);
  protected readonly verrou = inject(Verrou);
}
