/*
 * Exposes the open group's tontines as a followed list, which reads as empty and without error
 * while the group's features do not include tontines.
 */
import { computed, inject } from '@angular/core';
import type { Suivie } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

/** Celles du groupe ouvert, tant que l'appelant vit ; aucune quand son type n'en a pas. */
export function tontinesDuGroupe(): Suivie<Tontine> {
  // `inject` needs an injection context, so call this from a constructor or a field initializer.
  const [g, tontines] = [inject(EspaceGestion), inject(TontinesGroupe)];
  const ouvertes = computed(() => !!g.fonctions().tontine);
  // Passed as a function so that the group and the feature are read when it runs, not fixed at
  // this call.
  tontines.suivre(() => (ouvertes() ? g.groupeId() : null));
  return {
    docs: computed(() => (ouvertes() ? tontines.docs() : [])),
    erreur: computed(() => (ouvertes() ? tontines.erreur() : null)),
    reessayer: () => tontines.reessayer(),
  };
}
