/*
 * Puts the member's account panel, in its `plein` form, above a button for sound. The button's
 * label is read from the Sons service on each render, so the component holds no copy of that
 * setting.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { EnteteMembre } from '../espace-membre/etat/entete-membre';
import { Sons } from '../plateforme/sons/sons';
import { MonCompteProvisoire } from './mon-compte-provisoire';

/** Tient la place du profil d'un membre. */
@Component({
  selector: 'w-profil-provisoire',
  imports: [EnteteMembre, Icone, MonCompteProvisoire],
  template: `
    <w-entete-membre titre="Mon profil" />
    <div class="w-page w-pile">
      <w-mon-compte-provisoire plein />
      <button type="button" class="w-btn" (click)="son.ouvrir()">
        <w-icone nom="volume" />{{ son.libelle() }}
      </button>
    </div>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfilProvisoire {
  protected readonly son = inject(Sons);
}
