/*
 * Runs a space under test with the test itself playing the server. The constructor sets the clock,
 * the session and `fetch`; `creer` then builds the space, `repondre` and `refuser` feed its
 * subscriptions, and `fermer` puts the globals back.
 */
import 'fake-indexeddb/auto';
import { Component, type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FauxServeur } from '@commun/donnees/essais/faux-serveur';
import { SuivisTenus } from '@commun/donnees/essais/suivis-tenus';
import type { Champs } from '@commun/regles/documents';
import type { Role } from '@commun/regles/enregistrements';
import { SAVOIRS, type Savoir } from '@commun/regles/savoirs';
import { vi } from 'vitest';

@Component({ template: '' })
class Page {}

/** Le serveur d'un espace, où l'essai répond à sa place : voir `EspaceTenu` et `GestionTenue`. */
export class ServeurTenu {
  readonly suivis = new SuivisTenus();
  readonly serveur = new FauxServeur();
  /** Ce qu'il sait faire de plus. */
  readonly savoirs = new Set<Savoir>(SAVOIRS);

  constructor(role: Role, maintenant: Date) {
    // `setTimeout` is not in the list and stays real, so code waiting on one still moves forward.
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: maintenant });
    const session = { jeton: 'j', uid: 'awa', role, groupeId: 'g' };
    // Stored before `creer` builds the services, so that one reading the session at creation finds
    // it.
    localStorage.setItem('wonsara_session', JSON.stringify(session));
    vi.stubGlobal('fetch', this.serveur.fetch);
  }

  protected creer<E>(espace: Type<E>, ...fournis: unknown[]): E {
    const providers = [espace, provideRouter([{ path: '**', component: Page }]), ...fournis];
    TestBed.configureTestingModule({ providers });
    const client = TestBed.inject(ClientDonnees);
    // Replaced before the space is injected: a subscription opened in its constructor already goes
    // to `suivis`.
    vi.spyOn(client, 'abonner').mockImplementation(this.suivis.abonner);
    vi.spyOn(client, 'sait').mockImplementation((savoir) =>
      Promise.resolve(this.savoirs.has(savoir)),
    );
    return TestBed.inject(espace);
  }

  /** `valeur` : un id, ou celle d'un filtre. */
  repondre(collection: string, docs: Champs[], valeur?: string): void {
    this.suivis.repondre(collection, docs, valeur);
    TestBed.tick();
  }

  refuser(collection: string, valeur?: string): void {
    for (const suivi of this.suivis.de(collection, valeur))
      suivi.refuser(new ErreurApi('permission-denied', 'Non'));
    // Runs the pending effects, so the test can check the result at once.
    TestBed.tick();
  }

  fermer(): void {
    // Comes first, so that services are destroyed while the simulated clock and `fetch` are still
    // in place.
    TestBed.resetTestingModule();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    localStorage.clear();
  }
}
