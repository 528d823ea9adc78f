/*
 * Exercises `Ecoutes` against a fake `abonner` that records each subscription in `demandes`
 * instead of reaching a server. A test opens a listener, plays the server by calling `sur` or
 * `err` on the recorded entry, then reads the resulting signals. Indexes into `demandes` follow
 * subscription order, so an unexpected extra subscription shifts them. Retention and touch delays
 * run on fake timers, and the effects behind the `Selon` methods run at `TestBed.tick()`.
 */
import { Injector, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { DocumentBrut, SpecListe, SpecRequete } from '@commun/regles/documents';
import { Ecoutes } from './ecoutes';
import { ErreurApi } from './erreur-api';
import type { FluxTempsReel } from './flux-temps-reel';
import { calculSur } from './listes-suivies';

/**
 * One recorded subscription; `arretee` turns true when the stop function handed back by the fake
 * `abonner` runs.
 */
interface Demande {
  spec: SpecRequete;
  sur: (recu: unknown) => void;
  err: (e: ErreurApi) => void;
  arretee: boolean;
}

const doc = (id: string, data = {}): DocumentBrut => ({ id, exists: true, data });
const MEMBRES: SpecListe = { collection: 'members', filtres: [] };
const duGroupe = (id: string): SpecListe => ({
  collection: 'members',
  filtres: [['groupeId', '==', id]],
});
const NON = new ErreurApi('permission-denied', 'Non');

describe('Ecoutes', () => {
  let demandes: Demande[];
  let ecoutes: Ecoutes;
  let compte: string | null;
  const doigt = (type: string) => document.dispatchEvent(new Event(type));

  beforeEach(() => {
    // Installed before any listener opens, so the 60-second retention timeout is created on the
    // fake clock.
    vi.useFakeTimers();
    demandes = [];
    compte = 'awa';
    const abonner: FluxTempsReel['abonner'] = (spec, sur, err) => {
      const demande = { spec, sur: sur as Demande['sur'], err, arretee: false };
      demandes.push(demande);
      return () => (demande.arretee = true);
    };
    // The account is read through a closure at each take and release, so a test switches user just
    // by reassigning `compte`.
    ecoutes = new Ecoutes(abonner, () => compte);
  });
  afterEach(() => {
    // Closing first clears the pending retention timeouts while the fake clock that created them
    // is still in place.
    ecoutes.fermer();
    vi.useRealTimers();
  });

  it('distingue pas encore lu, vide et manqué', () => {
    const { docs, erreur } = ecoutes.ecouter(MEMBRES);
    expect(docs()).toBeUndefined();
    // The `id` inside the data loses to the document's own id, and the entry with `exists: false`
    // is dropped.
    demandes[0]!.sur([doc('a', { id: 'faux', nom: 'Ba' }), { ...doc('b'), exists: false }]);
    expect(docs()).toEqual([{ id: 'a', nom: 'Ba' }]);
    // A refusal after an answer keeps the last value: `docs` looks at the error only when there is
    // no value yet.
    demandes[0]!.err(NON);
    expect([docs()?.length, erreur()]).toEqual([1, NON]);

    const manquee = ecoutes.ecouter(duGroupe('g1'));
    demandes[1]!.err(NON);
    expect(manquee.docs()).toEqual([]);
  });

  it('n’ouvre qu’une écoute pour deux écrans, et la garde une minute après le dernier', () => {
    const [un, deux] = [ecoutes.ecouter(MEMBRES), ecoutes.ecouter(MEMBRES)];
    demandes[0]!.sur([doc('a')]);
    expect([demandes.length, deux.docs()]).toEqual([1, un.docs()]);
    un.arreter();
    // Releasing twice must count once. Otherwise the count would go from 2 to 0 and the listener
    // would stop after a minute while `deux` still uses it.
    un.arreter();
    vi.advanceTimersByTime(120_000);
    expect(demandes[0]!.arretee).toBe(false);

    deux.arreter();
    // 59 seconds is short of the 60-second limit, so the next take reuses the value and cancels
    // the pending stop.
    vi.advanceTimersByTime(59_000);
    const retour = ecoutes.ecouter(MEMBRES);
    expect([demandes.length, retour.docs()?.length]).toEqual([1, 1]);
    vi.advanceTimersByTime(120_000);
    expect(demandes[0]!.arretee).toBe(false);
    retour.arreter();
    vi.advanceTimersByTime(60_000);
    expect(demandes[0]!.arretee).toBe(true);
    expect([ecoutes.ecouter(MEMBRES).docs(), demandes.length]).toEqual([undefined, 2]);
  });

  it('ne montre pas à un compte ce que suivait l’autre', () => {
    const ancienne = ecoutes.ecouter(MEMBRES);
    demandes[0]!.sur([doc('a')]);
    compte = 'ibra';
    const { docs } = ecoutes.ecouter(MEMBRES);
    expect([demandes.length, docs()]).toEqual([2, undefined]);
    // `awa` is no longer the current account, so this release stops the listener at once, without
    // the minute of grace.
    ancienne.arreter();
    expect(demandes.map((d) => d.arretee)).toEqual([true, false]);
  });

  it('ne garde rien du groupe qu’on quitte', () => {
    ecoutes.ecouter(duGroupe('g1')).arreter();
    const encore = ecoutes.ecouter({ ...duGroupe('g1'), collection: 'depenses' });
    // With no `groupeId` filter this list belongs to no group, so moving to `g2` leaves it in its
    // grace period.
    ecoutes.ecouter(MEMBRES).arreter();
    // Taking a `g2` list drops the unused `g1` one; the `depenses` listener survives because it
    // still has a user.
    ecoutes.ecouter(duGroupe('g2'));
    expect(demandes.map((d) => d.arretee)).toEqual([true, false, false, false]);
    // Its group is `g1` while the current one is `g2`, so the last release stops it immediately.
    encore.arreter();
    expect(demandes[1]!.arretee).toBe(true);
  });

  it('redemande une liste refusée, pour tous ceux qui l’attendent', () => {
    const [un, deux] = [ecoutes.ecouter(MEMBRES), ecoutes.ecouter(MEMBRES)];
    // A refused list reads as `[]`, which would sum to 0; the total must stay `undefined` instead.
    const total = calculSur([un], () => un.docs()!.length);
    demandes[0]!.err(NON);
    expect([deux.erreur(), total()]).toEqual([NON, undefined]);
    un.reessayer();
    // The first retry already cleared the shared error, so this one does nothing and the count
    // stays at two subscriptions.
    deux.reessayer();
    expect([demandes.length, deux.erreur(), deux.docs()]).toEqual([2, null, undefined]);
    demandes[1]!.sur([]);
    expect(total()).toBe(0);

    // Un écran qui arrive après un refus tente sa chance aussi.
    demandes[1]!.err(NON);
    const trois = ecoutes.ecouter(MEMBRES);
    demandes[2]!.sur([doc('a')]);
    expect([trois.docs()?.length, un.docs()?.length, un.erreur()]).toEqual([1, 1, null]);
  });

  it('une fiche inchangée reste la même d’une réponse à l’autre', () => {
    const { docs } = ecoutes.ecouter(MEMBRES);
    // The same object goes into both answers because former entries are looked up by raw document
    // reference, and `toBe` then checks identity.
    const a = doc('a');
    demandes[0]!.sur([a, doc('b')]);
    const avant = docs()![0];
    demandes[0]!.sur([a, doc('b', { nom: 'Sy' })]);
    expect(docs()![0]).toBe(avant);
  });

  // An empty `orderBy` counts as no ordering. With a real ordering or a limit, the spec is passed
  // on untouched, hence `undefined` rather than `false`.
  it.each([
    [{}, true],
    [{ orderBy: [] }, true],
    [{ limit: 5 }, undefined],
    [{ orderBy: ['nom'] }, undefined],
  ])('avec %j, demande les changements seuls : %s', (plus, diff) => {
    ecoutes.ecouter({ ...MEMBRES, ...plus });
    expect((demandes[0]!.spec as SpecListe).diff).toBe(diff);
  });

  it('change de demande avec ses signaux, et s’arrête avec son propriétaire', () => {
    const groupe = signal<string | null | undefined>(undefined);
    const injecteur = TestBed.inject(Injector);
    const { docs } = ecoutes.ecouterSelon(() => {
      const id = groupe();
      return typeof id !== 'string'
        ? id
        : { collection: 'members', filtres: [['groupeId', '==', id.trim()]] };
    }, injecteur);
    TestBed.tick();
    expect([demandes.length, docs()]).toEqual([0, undefined]);
    groupe.set('g1');
    TestBed.tick();
    demandes[0]!.sur([doc('a')]);
    // Trimming yields the same spec text as `g1`, so the effect does not run again and the
    // subscription is kept.
    groupe.set('g1 ');
    TestBed.tick();
    expect([demandes.length, docs()?.length]).toEqual([1, 1]);

    groupe.set('g2');
    // Before the effect runs, the connected listener still carries the `g1` text; the mismatch
    // hides its documents at once.
    expect(docs()).toBeUndefined();
    TestBed.tick();
    expect([demandes[0]!.arretee, demandes.length, docs()]).toEqual([true, 2, undefined]);
    // `null` means nothing to ask for, which reads as an empty list, whereas `undefined` means not
    // known yet. The `g2` listener is released but kept for its minute.
    groupe.set(null);
    TestBed.tick();
    vi.advanceTimersByTime(60_000);
    expect([demandes[1]!.arretee, docs()]).toEqual([true, []]);

    groupe.set('g3');
    TestBed.tick();
    // Destroying the injector releases the listener through `DestroyRef`; it then stops once the
    // retention minute has passed.
    TestBed.resetTestingModule();
    vi.advanceTimersByTime(60_000);
    expect(demandes[2]!.arretee).toBe(true);
  });

  it('un document supprimé, refusé ou non demandé vaut null', () => {
    const ref = signal<{ collection: string; id: string } | null>(null);
    const suivi = ecoutes.ecouterDocSelon(ref, TestBed.inject(Injector));
    TestBed.tick();
    expect(suivi()).toBeNull();
    ref.set({ collection: 'groupes', id: 'g1' });
    TestBed.tick();
    expect(suivi()).toBeUndefined();
    demandes[0]!.sur(doc('g1', { nom: 'Dahira' }));
    expect(suivi()).toEqual({ id: 'g1', nom: 'Dahira' });
    demandes[0]!.sur({ ...doc('g1'), exists: false });
    expect(suivi()).toBeNull();
  });

  it('un document suivi comme une fiche se sait refusé, puis se redemande', () => {
    const ref = () => ({ collection: 'business', id: 'g1' });
    const fiche = ecoutes.ecouterFicheSelon(ref, TestBed.inject(Injector));
    TestBed.tick();
    expect(fiche.docs()).toBeUndefined();
    demandes[0]!.err(new ErreurApi('permission-denied', 'Refusé'));
    expect([fiche.docs(), fiche.erreur()?.code]).toEqual([[], 'permission-denied']);
    // Retrying opens a second subscription, so the answer has to come through `demandes[1]`.
    fiche.reessayer();
    demandes[1]!.sur(doc('g1', { nom: 'Wax Awa' }));
    expect([fiche.docs(), fiche.erreur()]).toEqual([[{ id: 'g1', nom: 'Wax Awa' }], null]);
  });

  it('ne bouge pas sous le doigt, puis montre la dernière réponse', () => {
    const { docs } = ecoutes.ecouter(MEMBRES);
    const { doc: groupe } = ecoutes.ecouterDoc('groupes', 'g1');
    demandes[0]!.sur([]);
    doigt('pointerdown');
    demandes[0]!.sur([doc('a')]);
    // Two answers arrive during the touch; the list goes straight from 0 to 2 entries once
    // released, never showing the one-entry answer.
    demandes[0]!.sur([doc('a'), doc('b')]);
    vi.advanceTimersByTime(1_000);
    expect(docs()).toEqual([]);
    doigt('pointerup');
    vi.advanceTimersByTime(140);
    // This answer arrives after the finger lifts but is still held back: nothing shows at 140 ms,
    // and both values are visible by 380 ms.
    demandes[1]!.sur(doc('g1'));
    expect([docs()?.length, groupe()]).toEqual([0, undefined]);
    vi.advanceTimersByTime(240);
    expect([docs()?.length, groupe()?.id]).toEqual([2, 'g1']);

    doigt('pointerdown');
    demandes[0]!.sur([]);
    // Without a `pointerup`, the held answer must still get through, so the list goes from two
    // entries to none.
    vi.advanceTimersByTime(10_200); // le navigateur n'a jamais dit le doigt levé
    expect(docs()).toEqual([]);
  });
});
