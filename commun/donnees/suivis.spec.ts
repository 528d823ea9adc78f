/*
 * Runs the followed lists of tontines and loans through real components, with `abonner` replaced
 * so that the tests play the server. Each subscription enters `demandes` and leaves it when it is
 * stopped, so this array serves both to answer or refuse a list and to prove that nothing is
 * followed any more. A test opens screens, answers by collection and group, then reads the
 * services that the screens share.
 */
import 'fake-indexeddb/auto';
import { Component, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { DocumentBrut, SpecListe } from '@commun/regles/documents';
import { entreesCaisse } from '@commun/regles/prets/bilan';
import { ClientDonnees } from './client-donnees';
import { ErreurApi } from './erreur-api';
import { calculSur } from './listes-suivies';
import { PretsGroupe, pretsDuMembre } from './prets';
import { TontinesGroupe } from './tontines';

const groupe = signal<string | null>('g1');

@Component({ template: '' })
class Ecran {
  readonly tontines = inject(TontinesGroupe);
  readonly prets = inject(PretsGroupe);

  constructor() {
    this.tontines.suivre(groupe);
    this.prets.suivre(groupe);
  }
}

@Component({ selector: 'w-autre', template: '' })
class AutreEcran {
  readonly prets = inject(PretsGroupe);
  readonly mesPrets = pretsDuMembre(() => null);

  constructor() {
    inject(TontinesGroupe).suivre(() => 'g2');
    this.prets.suivre(() => 'g2');
  }
}

/** Les listes demandées au serveur, et de quoi y répondre. */
const demandes: {
  spec: SpecListe;
  repondre: (docs: DocumentBrut[]) => void;
  refuser: (erreur: ErreurApi) => void;
}[] = [];
/**
 * Answers every open subscription whose first filter carries this group, with a single document
 * 'x'. When none matches, nothing happens, so the screen must have been opened first. `data` is
 * spread last and can add to or replace the fields.
 */
const repondre = (collection: string, groupeId: string, data = {}) =>
  demandes
    .filter(({ spec }) => spec.collection === collection && spec.filtres?.[0]?.[2] === groupeId)
    .forEach((d) => d.repondre([{ id: 'x', exists: true, data: { groupeId, ...data } }]));

beforeEach(() => {
  // Only these two timers are faked: the tests can jump a minute ahead while promises still settle
  // by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  demandes.length = 0;
  groupe.set('g1');
  const awa = { jeton: 'j', uid: 'awa', role: 'admin', groupeId: 'g1' };
  // Stored before ClientDonnees is first injected below, under the key that lireSession reads.
  localStorage.setItem('wonsara_session', JSON.stringify(awa));
  vi.stubGlobal('fetch', () => Promise.resolve(new Response('{}')));
  vi.spyOn(TestBed.inject(ClientDonnees), 'abonner').mockImplementation((spec, sur, refuser) => {
    const repondre = sur as (docs: DocumentBrut[]) => void;
    const demande = { spec: spec as SpecListe, repondre, refuser };
    demandes.push(demande);
    return () => demandes.splice(demandes.indexOf(demande), 1);
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/** Une liste quittée reste suivie une minute. */
const passerUneMinute = () => {
  // The tick comes before the jump so that pending signal changes and effects run first.
  TestBed.tick();
  vi.advanceTimersByTime(60_000);
};

const ouvrir = <T>(ecran: new () => T) => {
  const vue = TestBed.createComponent(ecran);
  TestBed.tick();
  return vue;
};

describe('les tontines suivies', () => {
  it('restent suivies tant qu’un écran les demande, et complètent leurs listes', () => {
    const [un, deux] = [ouvrir(Ecran), ouvrir(Ecran)];
    const { tontines } = un.componentInstance;
    // Undefined means that the server has not answered yet, which is not the same as an empty
    // list.
    expect([tontines.tontines(), tontines.tontine('x')]).toEqual([undefined, undefined]);

    repondre('tontines', 'g1');
    // The answer held only `groupeId`: the missing lists and names are filled in, so screens can
    // read them without checking.
    expect(tontines.tontine('x')).toMatchObject({ tours: [], noms: {}, participants: [] });
    // An empty id gives null even once the list is loaded, where undefined would suggest waiting.
    expect(tontines.tontine('')).toBeNull();

    un.destroy();
    TestBed.tick();
    // The second screen still asks for the list, so closing the first must not empty it.
    expect(tontines.tontines()).toHaveLength(1);
    deux.destroy();
    passerUneMinute();
    expect([tontines.tontines(), demandes]).toEqual([undefined, []]);
  });

  it('passent au groupe demandé en dernier, sans jamais paraître vides avant sa réponse', () => {
    const { tontines } = ouvrir(Ecran).componentInstance;
    repondre('tontines', 'g1');
    const autre = TestBed.createComponent(AutreEcran);
    // The other screen has already given its source in its constructor, but the change takes
    // effect only at the next tick.
    expect(tontines.groupeId()).toBe('g1');
    TestBed.tick();
    expect([tontines.groupeId(), tontines.tontines()]).toEqual(['g2', undefined]);
    autre.destroy();
    // Closing the screen gives the hand back to 'g1' at once, without a tick. The list reads
    // undefined, so the tontines of 'g2' never appear under 'g1'.
    expect([tontines.groupeId(), tontines.tontines()]).toEqual(['g1', undefined]);
  });

  it('envoient leurs actions au nom du groupe suivi', async () => {
    const { tontines } = ouvrir(Ecran).componentInstance;
    const appel = vi.spyOn(TestBed.inject(ClientDonnees), 'appel').mockResolvedValue({});
    await tontines.agir('nouveau-cycle', { tontineId: 't' });
    // A `groupeId` given by the caller wins over the followed group, hence 'g9' below.
    await tontines.agir('supprimer', { tontineId: 't', groupeId: 'g9' });
    // Le client écrit aussi, de lui-même, la fiche de cet appareil.
    const actions = appel.mock.calls.filter(([, chemin]) => chemin.endsWith('/tontine'));
    expect(actions.map(([, , corps]) => corps)).toMatchObject([
      { action: 'nouveau-cycle', groupeId: 'g1', tontineId: 't' },
      { action: 'supprimer', groupeId: 'g9', tontineId: 't' },
    ]);
  });

  it('la première part d’un cycle ne corrige pas la dernière du précédent, restée sans réponse', async () => {
    const { tontines } = ouvrir(Ecran).componentInstance;
    const perdue = new ErreurApi('reseau', 'Pas de connexion');
    // Every call fails as a network error, so the first payment stays unanswered and could still
    // be taken for one to correct.
    const appel = vi.spyOn(TestBed.inject(ClientDonnees), 'appel').mockRejectedValue(perdue);
    const verser = (mois: string) => {
      const versement = { tontineId: 'x', membreId: 'awa', montant: 5000, mode: 'Wave', mois };
      return tontines.verser({}, versement).catch(() => null);
    };
    repondre('tontines', 'g1', { tours: [{ mois: '2026-05' }] });
    await verser('2026-05');
    // A new cycle: the past one has moved into `historique` and the month changes.
    repondre('tontines', 'g1', { tours: [{ mois: '2026-06' }], historique: [{ cycle: 1 }] });
    await verser('2026-06');
    const envois = appel.mock.calls.filter(([, chemin]) => chemin.endsWith('/tontine'));
    // Tontine, member, amount and mode are the same in both payments, yet neither body may carry
    // `corrige`: the second opens a cycle and does not amend the first.
    expect(envois.map(([, , corps]) => 'corrige' in (corps as object))).toEqual([false, false]);
  });
});

describe('les prêts suivis', () => {
  it('sont ceux du dernier écran venu ; à sa fin, le précédent reprend la main', () => {
    const { prets } = ouvrir(Ecran).componentInstance;
    expect(prets.prets()).toBeUndefined();
    repondre('prets', 'g1', { statut: 'accorde', montant: 5000 });
    // One granted loan of 5000 counts as 5000 out of the till.
    expect([prets.prets()?.length, prets.sortiesCaisse()]).toEqual([1, 5000]);

    const autre = TestBed.createComponent(AutreEcran);
    expect([prets.groupeId(), prets.prets()]).toEqual(['g2', undefined]);
    autre.destroy();
    expect(prets.groupeId()).toBe('g1');

    // Without a group nothing is followed: after the minute the list is undefined again,
    // `sortiesCaisse` falls to 0 and no subscription is left.
    groupe.set(null);
    passerUneMinute();
    expect([prets.docs(), prets.sortiesCaisse(), demandes]).toEqual([undefined, 0, []]);
  });

  it('restent suivis quand se ferme un autre écran qui donne la même source', () => {
    const { prets } = ouvrir(Ecran).componentInstance;
    repondre('prets', 'g1');
    // This second screen gives the very same `groupe` signal as the first. Its closing must
    // withdraw one request for that source, not both.
    ouvrir(Ecran).destroy();
    passerUneMinute();
    expect([prets.groupeId(), prets.prets()?.length]).toEqual(['g1', 1]);
  });

  it('refusés, le disent au lieu de compter zéro, et se redemandent', () => {
    const { prets, tontines } = ouvrir(Ecran).componentInstance;
    // The sum needs both lists. Loans are refused and tontines answered, so it stays undefined,
    // where a 0 would pass for a real total.
    const caisse = calculSur([prets, tontines], (lesPrets) => entreesCaisse(lesPrets));
    const refus = new ErreurApi('permission-denied', 'Non');
    demandes.find((d) => d.spec.collection === 'prets')!.refuser(refus);
    repondre('tontines', 'g1');
    expect([prets.erreur(), caisse()]).toEqual([refus, undefined]);
    prets.reessayer();
    repondre('prets', 'g1');
    // After the retry the answered loan has neither status nor amount, so 0 is now a true result,
    // and the error is cleared.
    expect([prets.erreur(), caisse()]).toEqual([null, 0]);
  });

  it('d’un membre ne se demandent pas sans membre', () => {
    // `mesPrets` was built with a member that is null, so its list stays undefined.
    const { mesPrets } = ouvrir(AutreEcran).componentInstance;
    expect(mesPrets.docs()).toBeUndefined();
  });
});
