import { Component, Directive, computed, inject, input, model } from '@angular/core';
import { IconeDepart } from './icone-depart';

/**
 * Un champ de mot de passe, et l'œil qui montre ce qu'on y tape :
 *
 *   <w-voir-mdp>
 *     <input wMdp id="mdp" autocomplete="current-password" />
 *   </w-voir-mdp>
 */
@Component({
  selector: 'w-voir-mdp',
  imports: [IconeDepart],
  template: `
    <ng-content />
    <button
      type="button"
      class="w-rond"
      [attr.aria-pressed]="voir()"
      [attr.aria-label]="libelle()"
      [title]="libelle()"
      (click)="voir.set(!voir())"
    >
      <w-icone [nom]="voir() ? 'eye' : 'eye-off'" [taille]="18" />
    </button>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }
    button {
      position: absolute;
      top: calc(50% - 22px);
      right: 2px;
    }
    /* Allumé, il rappelle que le mot de passe se lit. */
    [aria-pressed='true']::before {
      content: '';
      position: absolute;
      z-index: -1;
      inset: 5px;
      border-radius: 50%;
      background: var(--ac-bord, var(--accent-soft));
    }
    button {
      isolation: isolate;
    }
  `,
})
export class VoirMdp {
  readonly voir = model(false);
  /** Ce que l'œil montre, quand il vaut pour plusieurs champs. */
  readonly quoi = input('le mot de passe');
  protected readonly libelle = computed(
    () => `${this.voir() ? 'Masquer' : 'Afficher'} ${this.quoi()}`,
  );
}

/** Le champ que l'œil montre ou cache ; le clavier du téléphone n'y corrige rien. */
@Directive({
  selector: 'input[wMdp]',
  host: {
    autocapitalize: 'none',
    spellcheck: 'false',
    '[type]': "oeil.voir() ? 'text' : 'password'",
  },
})
export class ChampMdp {
  protected readonly oeil = inject(VoirMdp);
}
