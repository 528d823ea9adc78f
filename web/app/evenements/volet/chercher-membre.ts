import { computed, inject } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import type { ChercherMembre } from '@commun/regles/evenements/participants';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** Cherche parmi les membres du groupe, puis parmi ceux qui n'en sont plus. */
export function chercherMembre(): ChercherMembre {
  const g = inject(EspaceGestion);
  const parId = computed(() => {
    const tous = [...dejaLa(g.membresTous()), ...dejaLa(g.membres())];
    return new Map(tous.map((membre) => [String(membre.id), membre]));
  });
  return (id) => parId().get(String(id));
}
