/*
 * Renders a row of link tiles, where a tile opens a page with query parameters, such as
 * `/g/cotisations` with `cotiser: 1`. The tile set depends on whether the group runs by tontine,
 * and tiles whose page the group's functions do not allow are dropped. In read-only mode the tiles
 * stay visible but dimmed.
 */
import { Component, booleanAttribute, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TextesApp } from '@commun/donnees/textes-app';
import { Icone } from '@commun/kit/icone';
import { pageAutorisee, sectionDe } from '@commun/regles/groupe/pages-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ACTIONS_RAPIDES, ACTIONS_RAPIDES_TONTINE } from './raccourcis';

/** Les saisies les plus fréquentes, sous le pouce. */
@Component({
  selector: 'w-actions-rapides',
  imports: [Icone, RouterLink],
  template: `
    <nav aria-label="Actions rapides" [class.eteint]="lectureSeule()">
      @for (a of actions(); track a.nom) {
        <a
          class="tuile"
          [routerLink]="a.lien"
          [queryParams]="a.q"
          [attr.aria-label]="'Ajouter : ' + a.libelle"
          [attr.aria-disabled]="lectureSeule() || null"
          [attr.tabindex]="lectureSeule() ? -1 : null"
        >
          <span [class]="'ti w-ajout ' + a.genre">
            <w-icone [nom]="a.icone" [taille]="26" />
            <span class="w-ajout-plus"><w-icone nom="plus" [taille]="12" /></span>
          </span>
          {{ a.libelle }}
        </a>
      }
    </nav>
  `,
  styles: `
    :host {
      display: block;
    }
    nav {
      display: grid;
      grid-template-columns: repeat(4, minmax(0, 1fr));
      padding-block: 4px;
    }
    .ti {
      border-radius: 50%;
    }
    .eteint {
      opacity: 0.5;
      pointer-events: none;
    }
  `,
})
export class ActionsRapides {
  private readonly g = inject(EspaceGestion);
  private readonly textes = inject(TextesApp);

  /**
   * Read-only works on two routes: `pointer-events: none` stops mouse and touch, and a tabindex of
   * -1 takes the links out of the tab order. When it is false, the `null` values remove both
   * attributes instead of writing `false`.
   */
  readonly lectureSeule = input(false, { transform: booleanAttribute });

  /**
   * Labels go on copies, which leaves the shared constants untouched. An entry without `cle` keeps
   * its `nom`, as `Tegui` does.
   */
  protected readonly actions = computed(() =>
    (this.g.estTontine() ? ACTIONS_RAPIDES_TONTINE : ACTIONS_RAPIDES)
      .filter(({ lien }) => pageAutorisee(this.g.fonctions(), sectionDe(lien)))
      .map((a) => ({ ...a, libelle: a.cle ? this.textes.t(a.cle) : a.nom })),
  );
}
