import { Injectable, type Signal, computed, inject, signal } from '@angular/core';
import type { Membre } from '@commun/regles/enregistrements';
import { nommerAuteurs } from '@commun/regles/personnes/signataires';

/** Les personnes de l'espace ouvert : leur nom d'aujourd'hui dit qui a reçu l'argent et décidé. */
@Injectable({ providedIn: 'root' })
export class Signataires {
  private readonly source = signal<() => readonly Membre[]>(() => []);
  readonly personnes = computed(() => this.source()());

  /** L'espace qui s'ouvre donne les siennes. */
  suivre(personnes: () => readonly Membre[]): void {
    this.source.set(personnes);
  }

  nommer<T>(fiches: T): T {
    return nommerAuteurs(fiches, this.personnes());
  }
}

/** La même écoute, chaque auteur sous son nom d'aujourd'hui. À appeler en construisant. */
export function signee<E extends { docs: Signal<unknown> }>(ecoute: E): E {
  const signataires = inject(Signataires);
  return { ...ecoute, docs: computed(() => signataires.nommer(ecoute.docs())) };
}
