import { type Signal, computed, effect, linkedSignal } from '@angular/core';

/**
 * Combien la liste en a montré depuis l'ouverture, puis ne montre plus : celui que l'on croit sans réponse
 * en est peut-être, et le renvoyer ne l'y remettrait pas. À lire dans la feuille qui l'envoie, qui en
 * devient une autre (`EcrituresArgent`, `EnvoisArgent`).
 */
export function annulesDepuis(liste: () => readonly { id?: string }[]): Signal<number> {
  const suivi = linkedSignal<Set<unknown>, { premiers: Set<unknown>; nb: number }>({
    source: () => new Set(liste().map(({ id }) => id)),
    computation: (ids, avant) => {
      const { premiers = ids, nb = 0 } = avant?.value ?? {};
      const partis = [...(avant?.source ?? [])].filter((id) => !ids.has(id) && !premiers.has(id));
      return { premiers, nb: nb + partis.length };
    },
  });
  // Un signal que rien ne lit entre les deux ne verrait ni l'arrivée, ni le départ.
  effect(() => void suivi());
  return computed(() => suivi().nb);
}
