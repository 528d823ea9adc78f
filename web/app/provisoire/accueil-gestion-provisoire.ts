/*
 * Draws the landing page of the management space from signals held by EspaceGestion. One computed
 * decides whether the membership card and the group number appear; the other turns the groups into
 * menu rows and holds back the second section until they are known. Clicking a row hands the
 * choice back to EspaceGestion, and the rows are computed again once the open group changes.
 * Dialogues is provided on the component, so this page has its own instance, shared with the
 * children below it.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { libelleDuProfil } from '@commun/regles/personnes/membres';
import { EspaceGestion } from '../gestion/etat/espace-gestion';
import { CarteAdhesion } from '../groupes/carte-adhesion';
import { GroupesDuMenu, type LigneSienne } from '../groupes/groupes-du-menu';
import { MatriculeGroupe } from '../groupes/matricule-groupe';
import { MonCompteProvisoire } from './mon-compte-provisoire';
import { PageProvisoire } from './page-provisoire';

/** Tient la place du tableau de bord : il montre ce que l'espace de gestion sait déjà faire. */
@Component({
  selector: 'w-accueil-gestion-provisoire',
  imports: [
    Boites,
    CarteAdhesion,
    GroupesDuMenu,
    MatriculeGroupe,
    MonCompteProvisoire,
    PageProvisoire,
  ],
  providers: [Dialogues],
  template: `
    <w-page-provisoire titre="Accueil">
      @if (avecMembres()) {
        <section>
          <w-carte-adhesion />
          <w-matricule-groupe />
        </section>
      }
      @if (siennes(); as lignes) {
        <section>
          <w-groupes-du-menu
            lienCreer="/g/nouveau-groupe"
            lienRejoindre="/g/nouveau-groupe"
            [siennes]="lignes"
            (ouvrir)="g.ouvrirGroupe($event)"
          />
          <w-mon-compte-provisoire [ouvert]="g.groupe()" />
        </section>
      }
    </w-page-provisoire>
    <w-boites />
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AccueilGestionProvisoire {
  protected readonly g = inject(EspaceGestion);
  /** Ce qui invite des membres : pas pour qui lit seulement, ni dans un espace personnel. */
  protected readonly avecMembres = computed(
    () => this.g.estGestion && !!this.g.groupe() && this.g.typeGroupe().fonctions.membres,
  );
  /**
   * Undefined means not known yet and keeps the section hidden, whereas an empty list is truthy
   * and still shows the menu with its two links. With groups a and b and groupeId() equal to b,
   * the rows get keys g:a and g:b and just the second is on.
   */
  protected readonly siennes = computed(() =>
    this.g.groupe() === undefined
      ? undefined
      : this.g.groupes()?.map(({ id, nom = '', logo, accent, code, type }): LigneSienne => ({
          ...{ cle: `g:${id}`, groupeId: id, nom, logo, accent, code, type },
          ...{ poste: true, role: libelleDuProfil(this.g.role), on: id === this.g.groupeId() },
        })),
  );
}
