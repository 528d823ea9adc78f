import 'fake-indexeddb/auto';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FauxServeur } from '@commun/donnees/essais/faux-serveur';
import { SuivisTenus } from '@commun/donnees/essais/suivis-tenus';
import type { Champs } from '@commun/regles/documents';
import { vi } from 'vitest';
import { EspaceMembre } from '../espace-membre';

@Component({ template: '' })
class Page {}

/**
 * L'espace d'Awa, membre du groupe « g », où l'essai répond à la place du serveur :
 *
 *   const tenu = new EspaceTenu();                       // le 10 juin 2026
 *   const e = tenu.ouvrir({ montant: 2000 }, { debutAnnee: 8 });
 *   tenu.repondre('cotisations', [{ id: 'c1', membreId: 'awa', mois: 'Mars' }]);
 *   const ecran = TestBed.createComponent(MonEcran);
 *   tenu.fermer();                                       // après chaque essai
 */
export class EspaceTenu {
  readonly suivis = new SuivisTenus();
  readonly serveur = new FauxServeur();

  constructor(maintenant = new Date(2026, 5, 10, 9)) {
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: maintenant });
    const session = { jeton: 'j', uid: 'awa', role: 'membre', groupeId: 'g' };
    localStorage.setItem('wonsara_session', JSON.stringify(session));
    vi.stubGlobal('fetch', this.serveur.fetch);
  }

  /** Sa fiche (`null` : refusée) et son groupe sont arrivés ; ses listes, pas encore. */
  ouvrir(membre: Champs | null = {}, groupe: Champs = {}): EspaceMembre {
    TestBed.configureTestingModule({
      providers: [EspaceMembre, provideRouter([{ path: '**', component: Page }])],
    });
    const abonner = vi.spyOn(TestBed.inject(ClientDonnees), 'abonner');
    abonner.mockImplementation(this.suivis.abonner);
    const espace = TestBed.inject(EspaceMembre);
    TestBed.tick();
    if (!membre) this.refuser('members', 'awa');
    else this.repondre('members', [{ id: 'awa', prenom: 'Awa', montant: 2000, ...membre }], 'awa');
    this.repondre('groupes', [{ id: 'g', nom: 'Dahira', ...groupe }]);
    return espace;
  }

  /** `valeur` : un id, ou celle d'un filtre. */
  repondre(collection: string, docs: Champs[], valeur?: string): void {
    this.suivis.repondre(collection, docs, valeur);
    TestBed.tick();
  }

  refuser(collection: string, valeur?: string): void {
    for (const suivi of this.suivis.de(collection, valeur))
      suivi.refuser(new ErreurApi('permission-denied', 'Non'));
    TestBed.tick();
  }

  fermer(): void {
    TestBed.resetTestingModule();
    vi.useRealTimers();
    vi.unstubAllGlobals();
    localStorage.clear();
  }
}
