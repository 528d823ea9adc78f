import { ChangeDetectionStrategy, Component, computed, input, model } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * Montre ou masque le mot de passe du champ à côté duquel il se pose :
 *
 *   <div class="ac-mdp">
 *     <input [type]="voir() ? 'text' : 'password'" />
 *     <w-oeil-mdp [(voir)]="voir" />
 *   </div>
 */
@Component({
  selector: 'w-oeil-mdp',
  imports: [Icone],
  template: `<button
    type="button"
    class="ac-oeil"
    [attr.aria-pressed]="voir()"
    [attr.aria-label]="libelle()"
    [title]="libelle()"
    (click)="voir.set(!voir())"
  >
    <w-icone [nom]="voir() ? 'eye' : 'eye-off'" [taille]="taille()" />
  </button>`,
  styles: ':host { display: contents }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class OeilMdp {
  readonly voir = model(false);
  /** Taille de l'icône. */
  readonly taille = input(18);
  protected readonly libelle = computed(() =>
    this.voir() ? 'Masquer le mot de passe' : 'Afficher le mot de passe',
  );
}
