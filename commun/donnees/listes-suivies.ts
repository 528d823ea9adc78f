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

/**
 * Une liste tirée d'autres : elle se charge, échoue et se redemande avec elles. Ce que les autres en
 * diraient sans celle qui est refusée passerait pour la liste entière.
 */
export function listeTiree<E>(sources: readonly Suivie[], tirer: () => E[]) {
  const refusee = ({ erreur, docs }: Suivie) => !!erreur() && !docs()?.length;
  return {
    docs: computed(() => {
      if (!sources.every((source) => source.docs())) return undefined;
      return sources.some(refusee) ? [] : tirer();
    }),
    erreur: computed(() => sources.map((source) => source.erreur()).find((e) => e) ?? null),
    reessayer: () => sources.forEach((source) => source.reessayer()),
  };
}
