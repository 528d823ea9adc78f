import { computed } from '@angular/core';
import type { Signal } from '@angular/core';
import type { Ecoute } from './ecoutes';

/** N'importe quelle liste suivie, quel que soit ce qu'elle contient. */
export type Suivie = Pick<Ecoute<unknown>, 'erreur' | 'reessayer'> & {
  docs: Signal<readonly unknown[] | undefined>;
};

/**
 * Un calcul sur des listes suivies : `undefined` tant que l'une n'a pas répondu, ou a été refusée.
 * Un total s'écrit avec `montantConnu`, qui montre alors « … ».
 */
export function calculSur<R>(listes: readonly Suivie[], calcul: () => R): Signal<R | undefined> {
  return computed(() =>
    listes.every((liste) => !liste.erreur() && liste.docs()) ? calcul() : undefined,
  );
}

/** Une liste tirée d'autres : elle se charge, échoue et se redemande avec elles. */
export function listeTiree<E>(sources: readonly Suivie[], tirer: () => E[]) {
  return {
    docs: computed(() => (sources.every((source) => source.docs()) ? tirer() : undefined)),
    erreur: computed(() => sources.map((source) => source.erreur()).find((e) => e) ?? null),
    reessayer: () => sources.forEach((source) => source.reessayer()),
  };
}
