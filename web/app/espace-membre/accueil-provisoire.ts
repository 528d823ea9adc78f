/*
 * Turns the member's groups into rows for the group menu, shown under a page title. The rows
 * follow the injected list, and the create and join links lead to the same route.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { GroupesDuMenu, type LigneSienne } from '../acces/groupes/groupes-du-menu';
import { MesGroupes } from '../acces/groupes/mes-groupes';

/** Tient la place de l'accueil d'un membre : il passe déjà d'un de ses groupes à l'autre. */
@Component({
  selector: 'w-accueil-membre-provisoire',
  imports: [GroupesDuMenu],
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">Accueil</h1>
      <w-groupes-du-menu [siennes]="siennes()" lienCreer="/m/groupe" lienRejoindre="/m/groupe" />
    </main>
  `,
  styles: `
    main {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e5);
      max-width: 640px;
      padding-block: var(--e5);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AccueilMembreProvisoire {
  private readonly groupes = inject(MesGroupes);

  /**
   * A list not yet there gives no rows, and groups without ici are dropped. poste marks a role
   * other than 'membre': 'tresorier' gives true, 'membre' gives false.
   */
  protected readonly siennes = computed(() =>
    (this.groupes.liste() ?? [])
      .filter((groupe) => groupe.ici)
      .map(({ groupeId, groupeNom: nom, logo, accent, code, role, roleNom }): LigneSienne => ({
        ...{ cle: 'ici', groupeId, nom, logo, accent, code },
        ...{ poste: role !== 'membre', role: roleNom, on: true },
      })),
  );
}
