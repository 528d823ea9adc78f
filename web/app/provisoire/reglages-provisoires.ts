/*
 * Shows the group's number, when a group is open and its functions include members, followed by
 * the person's account. The group comes from EspaceGestion and is passed down as `ouvert`, so the
 * account panel follows the open group rather than the session's. Dialogues is provided here,
 * which gives the page its own instance, shared with its children.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { EnteteGestion } from '../gestion/etat/entete-gestion';
import { EspaceGestion } from '../gestion/etat/espace-gestion';
import { MatriculeGroupe } from '../groupes/matricule-groupe';
import { MonCompteProvisoire } from './mon-compte-provisoire';

/** Tient la place des réglages : le matricule du groupe, et le compte de la personne. */
@Component({
  selector: 'w-reglages-provisoires',
  imports: [Boites, EnteteGestion, MatriculeGroupe, MonCompteProvisoire],
  providers: [Dialogues],
  template: `
    <w-entete-gestion titre="Réglages" />
    <div class="w-page">
      @if (g.groupe() && g.fonctions().membres) {
        <w-matricule-groupe />
      }
      <w-mon-compte-provisoire [ouvert]="g.groupe()" />
    </div>
    <w-boites />
  `,
  styles: `
    .w-page {
      display: grid;
      grid-template-columns: minmax(0, 720px);
      justify-content: start;
      gap: var(--e6);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ReglagesProvisoires {
  protected readonly g = inject(EspaceGestion);
}
