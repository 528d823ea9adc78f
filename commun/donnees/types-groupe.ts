import { Injectable, computed, inject, signal, untracked } from '@angular/core';
import {
  TYPES_GROUPE,
  type TypeDeGroupe,
  normaliserTypes,
} from '@commun/regles/groupe/types-groupe';
import { ClientDonnees } from './client-donnees';
import type { EcouteDoc } from './ecoutes';

/** Les types de groupe du moment : réglage suivi une fois connecté, liste publique avant. */
@Injectable({ providedIn: 'root' })
export class TypesGroupe {
  private readonly k = inject(ClientDonnees);
  private readonly suivi = signal<EcouteDoc<{ types?: unknown }> | null>(null);
  private readonly publics = signal<unknown[] | null>(null);
  private uid: string | null = null;

  readonly types = computed(() =>
    normaliserTypes(this.suivi()?.doc()?.types ?? this.publics() ?? []),
  );
  /** La plateforme a répondu : avant, un groupe n'a que les fonctions de départ de son type. */
  readonly connus = computed(() => this.suivi()?.doc() !== undefined);
  /** Ceux que l'inscription propose. */
  readonly proposes = computed(() => this.types().filter((type) => type.actif));

  /** Suit le réglage pour le compte ouvert ; sans effet s'il est déjà suivi. */
  suivre(): void {
    const uid = untracked(this.k.session)?.uid;
    if (!uid || uid === this.uid) return;
    this.uid = uid;
    untracked(this.suivi)?.arreter();
    this.suivi.set(this.k.ecouterDoc('parametres', 'typesGroupe'));
  }

  async chargerPublic(): Promise<void> {
    try {
      const reponse = await fetch(this.k.url('/api/public/types-groupe'), { cache: 'no-store' });
      const { types } = (await reponse.json()) as { types?: unknown };
      if (reponse.ok && Array.isArray(types)) this.publics.set(types);
    } catch {
      // Les types déjà connus suffisent.
    }
  }

  /** Le type de cet id ; un groupe sans type connu est un dahira. */
  type(id: string | null | undefined): TypeDeGroupe {
    const types = this.types();
    const trouve = types.find((t) => t.id === id) ?? types.find((t) => t.id === 'dahira');
    return trouve ?? TYPES_GROUPE[0]!;
  }
}
