import { DestroyRef, Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { type TypeDeGroupe, cheminImageTuvo } from '@commun/regles/groupe/types-groupe';
import type { PropositionTuvo } from './proposition-tuvo';

/** Au-delà, la personne est passée à autre chose : rien ne se remplit plus tout seul. */
const VALIDITE_MS = 10_000;

type Jeton = symbol;

/**
 * Le guide de l'application. Les écrans lui disent quel volet est ouvert (`suivreVolet`), et prennent
 * les saisies qu'il a préparées (`attendPour`, `prendre`). Ses boutons ne se montrent que s'il est
 * `actif` : le bouton flottant l'allume, et donne le type du groupe.
 */
@Injectable({ providedIn: 'root' })
export class GuideTuvo {
  private readonly router = inject(Router);

  readonly actif = signal(false);
  readonly typeGroupe = signal<TypeDeGroupe | null>(null);
  readonly imageIcone = computed(() => cheminImageTuvo(this.typeGroupe()?.tuvo.icone, 'icone'));
  /** La feuille d'aide ouverte, et la question à y déplier. */
  readonly feuille = signal<{ question?: string } | null>(null);

  private readonly declares = signal<ReadonlyMap<Jeton, string>>(new Map());
  /** Les volets ouverts, le dernier ouvert à la fin. */
  readonly volets = computed(() => [...this.declares().values()], {
    equal: (a, b) => a.join('|') === b.join('|'),
  });

  private aRemplir: { p: PropositionTuvo; auto: boolean; le: number } | null = null;

  ouvrirFeuille(question?: string): void {
    this.feuille.set({ question });
  }

  fermerFeuille(): void {
    this.feuille.set(null);
  }

  /** Sans `id`, le volet de ce jeton est fermé. */
  poserVolet(jeton: Jeton, id?: string | null): void {
    this.declares.update((avant) => {
      const apres = new Map(avant);
      if (id) apres.set(jeton, id);
      else apres.delete(jeton);
      return apres;
    });
  }

  // ——— Les saisies préparées

  /** Ouvre l'écran qui prendra la saisie ; `auto` : l'enregistrer sans attendre si tout concorde. */
  async preparer(p: PropositionTuvo, auto: boolean): Promise<void> {
    const preparee = { p, auto, le: Date.now() };
    this.aRemplir = preparee;
    this.fermerFeuille();
    const adresse =
      p.type === 'depense'
        ? '/g/depenses?nouvelle=1'
        : `/g/cotisations?membre=${encodeURIComponent(p.membreId)}`;
    const arrive = await this.router.navigateByUrl(adresse).catch(() => false);
    if (arrive === false && this.aRemplir === preparee) this.aRemplir = null;
  }

  /** Une cotisation ou une carte est préparée pour ce membre. */
  attendPour(membreId: string): boolean {
    const p = this.valide()?.p;
    return !!p && p.type !== 'depense' && p.membreId === String(membreId);
  }

  /** Donne la saisie préparée, une seule fois. */
  prendre<T extends PropositionTuvo['type']>(
    type: T,
    membreId?: string,
  ): { p: Extract<PropositionTuvo, { type: T }>; auto: boolean } | null {
    const preparee = this.valide();
    if (preparee?.p.type !== type) return null;
    const { p, auto } = preparee;
    if (membreId && p.type !== 'depense' && p.membreId !== String(membreId)) return null;
    this.aRemplir = null;
    return { p: p as Extract<PropositionTuvo, { type: T }>, auto };
  }

  private valide() {
    return this.aRemplir && Date.now() - this.aRemplir.le <= VALIDITE_MS ? this.aRemplir : null;
  }
}

/** À appeler en construisant un volet : `suivreVolet(() => 'v-depense')`. Rien : il est fermé. */
export function suivreVolet(volet: () => string | null | undefined): void {
  const guide = inject(GuideTuvo);
  const jeton = Symbol('volet');
  effect(() => {
    const id = volet();
    untracked(() => guide.poserVolet(jeton, id));
  });
  inject(DestroyRef).onDestroy(() => guide.poserVolet(jeton));
}
