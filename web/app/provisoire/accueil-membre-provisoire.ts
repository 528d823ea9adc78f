/*
 * Shows a member the group of the current session and, below it, their account. The rows come from
 * MesGroupes through one computed, which keeps the entries flagged `ici` and gives them the shape
 * the menu expects. No `ouvrir` output is bound here, so this page does nothing when a row asks to
 * be opened.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { GroupesDuMenu, type LigneSienne } from '../groupes/groupes-du-menu';
import { MesGroupes } from '../partage/mes-groupes';
import { MonCompteProvisoire } from './mon-compte-provisoire';
import { EnteteMembre } from '../espace-membre/etat/entete-membre';
import { PageProvisoire } from './page-provisoire';

/** Tient la place de l'accueil d'un membre : ses groupes, et son compte. */
@Component({
  selector: 'w-accueil-membre-provisoire',
  imports: [EnteteMembre, GroupesDuMenu, MonCompteProvisoire, PageProvisoire],
  template: `
    <w-entete-membre titre="Accueil" />
    <w-page-provisoire>
      <section>
        <w-groupes-du-menu [siennes]="siennes()" lienCreer="/m/groupe" lienRejoindre="/m/groupe" />
      </section>
      <section>
        <w-mon-compte-provisoire />
      </section>
    </w-page-provisoire>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AccueilMembreProvisoire {
  private readonly groupes = inject(MesGroupes);

  /**
   * A list that has not arrived is treated as empty, so the menu is drawn at once without rows.
   * The key is the constant 'ici', which stays unique as long as a single entry carries the flag.
   * Role 'tresorier' gives poste true, 'membre' gives false.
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
