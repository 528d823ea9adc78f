import { computed, inject } from '@angular/core';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

/** Les réglages que le rôle et le type du groupe donnent à cette personne. */
export class ReglagesPermis {
  private readonly g = inject(EspaceGestion);

  readonly admin = this.g.estAdmin;
  readonly paiement = computed(() => this.admin && this.g.fonctions().paiementEnLigne);
  readonly annee = computed(
    () => this.admin && this.g.fonctions().cotisationsMensuelles && !this.g.estTontine(),
  );
  readonly natures = computed(() => this.admin && this.g.fonctions().depenses);
  readonly prets = computed(() => this.g.fonctions().prets);
}
