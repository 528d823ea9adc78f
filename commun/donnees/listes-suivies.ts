import { computed } from '@angular/core';
import type { Signal } from '@angular/core';
import type { Ecoute } from './ecoutes';
import type { ErreurApi } from './erreur-api';

/** Une liste suivie, quel que soit ce qu'elle contient. */
export type Suivie<T = unknown> = Pick<Ecoute<unknown>, 'erreur' | 'reessayer'> & {
  docs: Signal<readonly T[] | undefined>;
};

/** Elle peut se montrer : refusée, elle est vide, sauf de ce qu'elle avait déjà. */
export const estLa = ({ docs, erreur }: Suivie): boolean =>
  !!docs() && (!erreur() || docs()!.length > 0);

/** Elle a répondu, et n'est pas refusée : ce qui n'y est pas n'existe pas. */
export const estConnue = ({ docs, erreur }: Suivie): boolean => !!docs() && !erreur();

export function premiereErreur(listes: readonly Suivie[]): ErreurApi | null {
  return listes.map((liste) => liste.erreur()).find((erreur) => erreur) ?? null;
}

/** Ce que contient chacune, une fois là. */
type Contenus<L extends readonly Suivie[]> = {
  [I in keyof L]: L[I] extends Suivie<infer T> ? readonly T[] : never;
};

/** Ce qu'elles contiennent, `undefined` tant que l'une manque. */
function contenus<L extends readonly Suivie[]>(listes: L): Contenus<L> | undefined {
  const docs = listes.map((liste) => liste.docs());
  return docs.every((liste) => liste) ? (docs as unknown as Contenus<L>) : undefined;
}

/**
 * Un calcul sur des listes suivies : `undefined` tant que l'une n'a pas répondu, ou a été refusée.
 * Un total s'écrit avec `montantConnu`, qui montre alors « … ».
 *
 *   readonly total = calculSur([this.g.listes.depenses], (depenses) => sommeMontants(depenses));
 */
export function calculSur<const L extends readonly Suivie[], R>(
  listes: L,
  calcul: (...docs: Contenus<L>) => R,
): Signal<R | undefined> {
  return computed(() => {
    const docs = listes.some((liste) => liste.erreur()) ? undefined : contenus(listes);
    return docs && calcul(...docs);
  });
}

/**
 * Une liste tirée d'autres, triée ou filtrée, à donner à `<w-suivi>` : elle se charge, échoue et se
 * redemande avec elles. Ce que les autres en diraient sans celle qui est refusée passerait pour la
 * liste entière.
 */
export function listeTiree<const L extends readonly Suivie[], E>(
  sources: L,
  tirer: (...docs: Contenus<L>) => E[],
): Suivie<E> & { docs: Signal<E[] | undefined> } {
  return {
    docs: computed(() => {
      const docs = contenus(sources);
      if (!docs) return undefined;
      return sources.every(estLa) ? tirer(...docs) : [];
    }),
    erreur: computed(() => premiereErreur(sources)),
    reessayer: () => sources.forEach((source) => source.reessayer()),
  };
}

/**
 * Ce qui est déjà là d'une liste suivie : rien quand elle manque encore, ou qu'elle est refusée. À
 * n'employer que si l'écran n'en dit rien de faux : un nom à retrouver, une suggestion, ou ce que
 * contient un `<w-suivi>` qui attend cette liste.
 */
export function dejaLa<T>(docs: readonly T[] | undefined): readonly T[] {
  return docs ?? [];
}
