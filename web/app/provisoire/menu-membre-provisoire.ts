/*
 * Gives a member two buttons, one for security and one for signing out. Both call the injected
 * Verrou directly; the component keeps no state and asks for no confirmation of its own.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { EnteteMembre } from '../espace-membre/etat/entete-membre';
import { Verrou } from '../verrou/verrou';

/** Tient la place du menu d'un membre : sa sécurité, et la sortie. */
@Component({
  selector: 'w-menu-membre-provisoire',
  imports: [EnteteMembre, Icone],
  template: `
    <w-entete-membre titre="Menu" />
    <div class="w-page w-pile">
      <button type="button" class="w-btn" (click)="verrou.ouvrirSecurite()">
        <w-icone nom="lock" />Sécurité
      </button>
      <button type="button" class="w-btn w-btn-danger-doux" (click)="verrou.quitter()">
        <w-icone nom="logout" />Se déconnecter
      </button>
    </div>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MenuMembreProvisoire {
  /**
   * Protected rather than private, since the template calls it.
   */
  protected readonly verrou = inject(Verrou);
}
