import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import type { FiltreDe } from '@commun/regles/collections';
import { entreesCaisse, sortiesCaisse } from '@commun/regles/prets/bilan';
import type { Pret } from '@commun/regles/prets/enregistrements';
import { ClientDonnees } from './client-donnees';
import type { Ecoute } from './ecoutes';
import { dejaLa } from './listes-suivies';
import { signee } from './signataires';

/** Donne le groupe à suivre, ou rien quand il ne prête pas. */
export type SourceGroupe = () => string | null | undefined;

/**
 * Tous les prêts du groupe que suit le dernier écran venu. Le serveur seul les change, par les actions
 * « pret » de `FonctionsServeur` ; ils reviennent par cette liste.
 */
@Injectable({ providedIn: 'root' })
export class PretsGroupe implements Ecoute<Pret> {
  private readonly k = inject(ClientDonnees);

  private readonly _sources = signal<readonly SourceGroupe[]>([]);
  readonly sources = this._sources.asReadonly();
  readonly groupeId = computed(() => this.sources().at(-1)?.() || null);

  private readonly suivis = suivrePrets(this.k, () => {
    const groupeId = this.groupeId();
    return groupeId ? [['groupeId', '==', groupeId]] : null;
  });
  /** `undefined` tant que le groupe suivi n'a pas répondu. */
  readonly prets = this.suivis.docs;
  /** La même liste, pour `<w-suivi>` et `calculSur`. */
  readonly docs = this.prets;
  readonly erreur = this.suivis.erreur;
  readonly reessayer = this.suivis.reessayer;

  readonly entreesCaisse = computed(() => entreesCaisse(dejaLa(this.prets())));
  readonly sortiesCaisse = computed(() => sortiesCaisse(dejaLa(this.prets())));

  /** Suit le groupe de `source` tant que l'appelant vit ; à sa fin, le précédent reprend la main. */
  suivre(source: SourceGroupe, fin = inject(DestroyRef)): void {
    // Deux écrans donnent souvent la même fonction : chacun ne retire que la sienne.
    const sienne = () => source();
    this._sources.update((sources) => [...sources, sienne]);
    fin.onDestroy(() => this._sources.update((sources) => sources.filter((s) => s !== sienne)));
  }
}

/** Les prêts d'un seul membre, pour l'écran en construction. */
export function pretsDuMembre(
  source: () => { groupeId: string; uid: string } | null | undefined,
): Ecoute<Pret> {
  return suivrePrets(inject(ClientDonnees), () => {
    const membre = source();
    if (!membre) return null;
    return [
      ['groupeId', '==', membre.groupeId],
      ['membreId', '==', membre.uid],
    ];
  });
}

function suivrePrets(k: ClientDonnees, filtres: () => FiltreDe<'prets'>[] | null): Ecoute<Pret> {
  const spec = computed(() => {
    const voulus = filtres();
    return voulus ? { collection: 'prets' as const, filtres: voulus } : null;
  });
  const ecoute = signee(k.ecouterSelon(spec));
  // Tant qu'on ne sait pas quel groupe suivre, la liste n'est pas vide : elle n'est pas là.
  return { ...ecoute, docs: computed(() => (spec() ? ecoute.docs() : undefined)) };
}
