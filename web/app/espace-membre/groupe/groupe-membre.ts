import { Component, computed, inject } from '@angular/core';
import { nomComplet } from '@commun/regles/personnes/noms';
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
      @if (parent(); as nom) {
        <section class="w-carte">
          <p>
            <b>Votre compte est lié à celui de {{ nom }}.</b>
          </p>
          <p>
            Pour retrouver ici un autre groupe où vous avez un compte, demandez à {{ nom }} : depuis
            son Menu › Groupes › «&nbsp;Lier un groupe&nbsp;», il ou elle choisit «&nbsp;Pour
            {{ e.membre()?.prenom || 'vous' }}&nbsp;» et indique votre matricule de groupe, votre
            numéro (ou e-mail) et votre mot de passe dans cet autre groupe.
          </p>
        </section>
      } @else if (e.listes.membres.docs() || e.horsLigne()) {
        <w-ajouter-groupe [lies]="lies()" />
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
    section {
      display: grid;
      gap: var(--e3);
    }
  `,
})
export class GroupeMembre {
  protected readonly e = inject(EspaceMembre);
  protected readonly parent = computed(() => {
    const parent = this.e.parent();
    return parent ? nomComplet(parent) : '';
  });
  protected readonly lies = computed(() =>
    this.e.lies().map((lie) => ({ uid: lie.id, nom: nomComplet(lie) })),
  );
}
