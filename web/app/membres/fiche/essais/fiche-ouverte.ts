/*
 * Mounts the panel of a member for the specs, with a fake server behind it. `de` runs `ouvrir`,
 * which stores a session, replaces `fetch` and the subscriptions, waits for the profile, answers
 * the lists, then mounts the host and takes `FicheMembre` from the panel's own injector. From
 * there a spec acts through `taper`, `toucher` and `repondre`, and reads what left through
 * `ecrits` and `operations`. Globals, spies and the TestBed stay changed afterwards, so the
 * calling spec has to undo them after each case.
 */
import 'fake-indexeddb/auto';
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FauxServeur } from '@commun/donnees/essais/faux-serveur';
import { SuivisTenus } from '@commun/donnees/essais/suivis-tenus';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import type { Role } from '@commun/regles/enregistrements';
import { vi } from 'vitest';
import { EspaceGestion } from '../../../etat/gestion/espace-gestion';
import { Fiche } from '../fiche';
import { FicheMembre } from '../fiche-membre';

@Component({
  imports: [Fiche],
  template: `
    @if (ouverte()) {
      <w-fiche [compteId]="id()" (fermer)="ouverte.set(false)" />
    }
  `,
})
class Hote {
  readonly id = signal<string | null>(null);
  /**
   * The panel's `fermer` output sets this to false, which removes the panel; the `ouverte` getter
   * below reads it to tell whether the panel closed.
   */
  readonly ouverte = signal(true);
}

/**
 * Target of the catch-all route, so that a navigation started by the panel finds somewhere to
 * land.
 */
@Component({ template: '' })
class Page {}

interface Situation {
  /** La personne connectée est « awa ». */
  role?: Role;
  profil?: Champs;
  groupe?: Champs;
  membres?: Champs[];
  /** `null` : la liste n'a pas encore répondu. */
  admins?: Champs[] | null;
  commissions?: Champs[];
  /** Le serveur fait repartir à neuf qui monte en responsabilité ; oui sans précision. */
  aNeuf?: boolean;
  /** Largeur de l'écran. */
  largeur?: number;
}

/**
 * Le panneau d'un membre ouvert sur un faux serveur, dans le groupe « g » :
 *
 *   const fiche = await FicheOuverte.de('m1', { role: 'admin', membres: [{ id: 'm1', prenom: 'Modou' }] });
 *   fiche.taper('fi-mat', '12');
 *   expect(fiche.ecrits('members')).toEqual([…]);
 */
export class FicheOuverte {
  readonly serveur = new FauxServeur();
  readonly suivis = new SuivisTenus();
  /**
   * Filled at the very end of `ouvrir`, as are the controller and the host: none of them can be
   * used before `de` has resolved.
   */
  ecran!: EcranMonte;
  f!: FicheMembre;
  private hote!: Hote;

  static async de(id: string | null, situation: Situation = {}): Promise<FicheOuverte> {
    const ouverte = new FicheOuverte();
    await ouverte.ouvrir(id, situation);
    return ouverte;
  }

  get ouverte(): boolean {
    return this.hote.ouverte();
  }

  /** Ce que la fiche a écrit dans cette collection. */
  ecrits(collection: string): Champs[] {
    // An operation that carries no data counts as an empty object, so the list keeps one entry per
    // operation.
    return this.operations(collection).map(({ data }) => data ?? {});
  }

  operations(collection: string): OperationEcriture[] {
    return this.serveur.ecritures.filter((op) => op.collection === collection);
  }

  repondre(collection: string, docs: Champs[]): void {
    // The group id comes first in the spread, so a document that brings its own `groupeId` keeps
    // it.
    const duGroupe = docs.map((doc) => ({ groupeId: 'g', ...doc }));
    this.suivis.repondre(collection, duGroupe);
    // Runs the pending effects and redraws, so the caller can check the screen on its next line.
    TestBed.tick();
  }

  /** Tape dans le champ, puis le quitte. */
  taper(champ: string, valeur: string): void {
    this.ecran.taper({ [champ]: valeur });
    const element = this.ecran.champ(champ);
    // Setting a value by program fires no `change`, so the events of a real exit are sent by hand,
    // in browser order. `blur` does not bubble; `focusout` does, for listeners placed on a parent.
    element.dispatchEvent(new Event('change'));
    element.dispatchEvent(new Event('blur'));
    element.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
    TestBed.tick();
  }

  toucher(bouton: string): void {
    const trouve = this.ecran.bouton(bouton);
    // Fails with the text on screen, which tells more than a null reference would.
    if (!trouve) throw new Error(`Pas de bouton « ${bouton} » dans : ${this.ecran.dit()}`);
    trouve.click();
    TestBed.tick();
  }

  private async ouvrir(id: string | null, s: Situation): Promise<void> {
    const role = s.role ?? 'tresorier';
    localStorage.clear();
    const session = { jeton: 'j', uid: 'awa', role, groupeId: 'g' };
    // The session and the `v2/moi` answer are in place before the injector creates the client and
    // `EspaceGestion`, which may need them as soon as they start.
    localStorage.setItem('wonsara_session', JSON.stringify(session));
    vi.stubGlobal('innerWidth', s.largeur ?? 1280);
    vi.stubGlobal('fetch', this.serveur.fetch);
    // Sans mise en page, rien ne défile.
    const rien = () => undefined;
    Object.assign(Element.prototype, { scrollIntoView: rien, scrollTo: rien });
    const profil = { prenom: 'Awa', nom: 'Fall', clientUid: 'chef', ...s.profil };
    this.serveur.reponses['v2/moi'] = () => [200, { uid: 'awa', profil }];
    TestBed.configureTestingModule({
      providers: [EspaceGestion, provideRouter([{ path: '**', component: Page }])],
    });
    const k = TestBed.inject(ClientDonnees);
    // Spied on before `EspaceGestion` is created, so the subscriptions it opens go to `suivis`,
    // where `repondre` can answer them.
    vi.spyOn(k, 'abonner').mockImplementation(this.suivis.abonner);
    vi.spyOn(k, 'sait').mockResolvedValue(s.aNeuf ?? true);
    const e = TestBed.inject(EspaceGestion);
    await vi.waitUntil(() => e.profil());
    TestBed.tick();
    this.repondre('groupes', [{ id: 'g', nom: 'Dahira', clientUid: 'chef', ...s.groupe }]);
    this.repondre('members', s.membres ?? []);
    // `null` leaves this list unanswered, as if still loading; leaving `admins` out answers with
    // an empty list.
    if (s.admins !== null) this.repondre('admins', s.admins ?? []);
    this.repondre('commissions', s.commissions ?? []);
    for (const liste of ['cotisations', 'evenements', 'depenses']) this.repondre(liste, []);

    const monte = TestBed.createComponent(Hote);
    this.hote = monte.componentInstance;
    // Set before the first `tick`, so an existing member's panel is not first drawn as that of a
    // new one.
    this.hote.id.set(id);
    // An element outside the document cannot take focus, and several specs check
    // `document.activeElement`.
    document.body.append(monte.nativeElement as Node);
    TestBed.tick();
    await monte.whenStable();
    this.ecran = new EcranMonte(monte);
    this.f = monte.debugElement.query((n) => n.name === 'w-fiche').injector.get(FicheMembre);
  }
}
