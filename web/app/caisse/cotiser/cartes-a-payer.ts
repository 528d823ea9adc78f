/*
 * Keeps which unpaid membership cards are ticked and what they cost together. The people and the
 * price come from the Cotisant, the ticks live in cochesCM, and the amounts are derived from both,
 * so a card paid meanwhile drops out of the total even if its id is still ticked.
 */
import { computed, signal } from '@angular/core';
import { MODE_ESPECES } from '@commun/regles/argent/moyens-paiement';
import type { Cotisant } from './cotisant';

/** Les cartes de membre de l'année que le trésorier coche, pour le membre et ses liés. */
export class CartesAPayer {
  private readonly c: Cotisant;

  readonly typeCM = signal(MODE_ESPECES);
  readonly cochesCM = signal<ReadonlySet<string>>(new Set());

  constructor(cotisant: Cotisant) {
    this.c = cotisant;
  }

  private readonly impayees = computed(() =>
    this.c
      .personnesCM()
      .filter(({ payee }) => !payee)
      .map(({ p }) => p),
  );
  /**
   * The first person is skipped before filtering; the other way round, a linked person would be
   * lost whenever the first one has paid.
   */
  readonly liesCMAPayer = computed(() =>
    this.c
      .personnesCM()
      .slice(1)
      .filter(({ payee }) => !payee),
  );
  /**
   * Also true when nothing is left to pay, since every holds on an empty list.
   */
  readonly toutCocheCM = computed(() => this.impayees().every(({ id }) => this.cocheCM(id)));
  readonly aPayerCM = computed(() => this.impayees().filter(({ id }) => this.cocheCM(id)));
  readonly totalCM = computed(() => this.aPayerCM().length * this.c.prixCM());

  /** Seule la carte du membre lui-même est cochée, s'il lui en manque une. */
  ouvrir(): void {
    const m = this.c.m();
    this.cochesCM.set(new Set(m && !this.c.carte() ? [String(m.id)] : []));
  }

  cocheCM(id: string): boolean {
    return this.cochesCM().has(String(id));
  }

  basculerCM(id: string, cochee: boolean): void {
    // A new Set is needed: a signal given back the same object would not notify its readers.
    this.cochesCM.update((avant) => {
      const apres = new Set(avant);
      if (cochee) apres.add(String(id));
      else apres.delete(String(id));
      return apres;
    });
  }

  toutCocherCM(): void {
    const tout = this.toutCocheCM();
    this.cochesCM.set(new Set(tout ? [] : this.impayees().map(({ id }) => String(id))));
  }
}
