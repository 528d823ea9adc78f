/*
 * Shows the group form once the member list has arrived, or straight away when offline, where
 * waiting could last indefinitely. An empty list counts as arrived, since an empty array is
 * truthy. An account with a parent gets the form in link-only mode.
 */
import { Component, inject } from '@angular/core';
import { AjouterGroupe } from '../../groupes/ajouter-groupe';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';

/** Créer un groupe, ou relier celui où l'on a déjà un compte. */
@Component({
  selector: 'w-groupe-membre',
  imports: [AjouterGroupe, EnteteMembre],
  template: `
    <w-entete-membre titre="Groupes" />
    <div class="w-page">
      @if (e.listes.membres.docs() || e.horsLigne()) {
        <w-ajouter-groupe [lierSeulement]="!!e.parent()" [lies]="e.lies()" />
      } @else {
        <div class="w-chargement" role="status">Chargement…</div>
      }
    </div>
  `,
  styles: `
    .w-page {
      display: grid;
      grid-template-columns: minmax(0, 720px);
    }
  `,
})
export class GroupeMembre {
  protected readonly e = inject(EspaceMembre);
}
