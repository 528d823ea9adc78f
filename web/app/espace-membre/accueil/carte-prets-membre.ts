/*
 * Shows the member's open loan, with its status, what remains, its progress and its next due date,
 * or else the terms on which the group lends. `suivis` follows the member's loans, `pret` picks
 * the open one and enriches it, and `refuse` and `visible` decide what may be shown when there is
 * none.
 */
import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { pretsDuMembre } from '@commun/donnees/prets';
import { Barre } from '@commun/kit/directives/barre';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import { reglagesPrets, texteTaux } from '@commun/regles/prets/conditions';
import { moisCourt } from '@commun/regles/prets/mois-prets';
import {
  avancement,
  pretOuvertDu,
  prochaineEcheance,
  resteDu,
  statutLisible,
} from '@commun/regles/prets/suivi';
import { EspaceMembre } from '../../etat/membre/espace-membre';

/** Son prêt en cours, sinon ce que le groupe prête à ses membres. */
@Component({
  selector: 'w-carte-prets-membre',
  imports: [Barre, Icone, RouterLink],
  templateUrl: './carte-prets-membre.html',
  styleUrl: './carte-lien.css',
})
export class CartePretsMembre {
  private readonly e = inject(EspaceMembre);
  /**
   * Given as a function that reads the current space: it returns null, not a member to follow,
   * while the loans feature is off or the group has no id.
   */
  private readonly suivis = pretsDuMembre(() => {
    const { groupeId, uid } = this.e;
    return this.e.fonctions().prets && groupeId ? { groupeId, uid } : null;
  });

  protected readonly conditions = computed(() => reglagesPrets(this.e.groupe()));
  protected readonly taux = computed(() => texteTaux(this.conditions()).toLocaleLowerCase('fr'));
  protected readonly pret = computed(() => {
    const pret = pretOuvertDu(dejaLa(this.suivis.docs()), this.e.uid);
    if (!pret) return null;
    const maintenant = new Date(this.e.aujourdhui());
    const echeance = prochaineEcheance(pret, maintenant);
    // The loan's own fields are spread first, so the computed ones win if a name is shared.
    // `echeance &&` keeps a missing due date as it is, instead of formatting a month that does not
    // exist.
    return {
      ...pret,
      badge: statutLisible(pret, maintenant),
      reste: resteDu(pret),
      part: avancement(pret),
      echeance: echeance && { ...echeance, mois: moisCourt(echeance.mois) },
    };
  });
  /** Sans savoir s'il a déjà un prêt, le groupe ne lui en propose pas un autre. */
  protected readonly refuse = computed(() => !this.pret() && !!this.suivis.erreur());
  /**
   * An empty array is truthy, so having no loans counts as an answer, while undefined hides the
   * card. After that, a loan, a refusal or active terms is enough.
   */
  protected readonly visible = computed(
    () => !!this.suivis.docs() && (!!this.pret() || this.refuse() || this.conditions().actif),
  );
  protected readonly nombre = formatNombre;
}
