/*
 * Exercises the offline copies through the real client and through MemoireHorsLigne directly, with
 * IndexedDB, fetch and EventSource replaced by fakes. Client tests script the server's answers,
 * emit stream events by hand, then rebuild the Angular injector to imitate a restart while the
 * database and localStorage persist. Direct tests write, flush with vider(), then read back, often
 * through a new instance so that the answer comes from the database. Time is faked but the
 * database runs on real turns of the event loop, so the two must be advanced together.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import type { DocumentBrut } from '@commun/regles/documents';
import { ClientDonnees } from './client-donnees';
import { FausseSource } from './essais/fausse-source';
import { FauxServeur } from './essais/faux-serveur';
import { MemoireHorsLigne, cleMemoire } from './memoire-hors-ligne';

const JOUR = 24 * 3600 * 1000;
/**
 * Months count from zero in Date.UTC: 2 is March.
 */
const DEBUT = Date.UTC(2026, 2, 12);
const AWA: DocumentBrut = { id: 'm1', exists: true, version: 1, data: { prenom: 'Awa' } };
const MEMBRES = { collection: 'members', filtres: [] };

/**
 * Ids run from m1000 to m1899: with four digits throughout, alphabetical and numeric order agree,
 * so the list is already sorted by id.
 */
const grandeListe = () => Array.from({ length: 900 }, (_, i) => ({ ...AWA, id: `m${1000 + i}` }));
const changee = (liste: DocumentBrut[]) =>
  liste.map((doc, i) => (i === 400 ? { ...doc, version: 2 } : doc));

let serveur: FauxServeur;

/**
 * Taken while the module loads, before beforeEach installs the fake timers; read later, it would
 * be the fake one and passer() would wait forever.
 */
const { setTimeout: vraiDelai } = globalThis;

/** La base de l'appareil travaille hors de l'horloge de l'essai : lui laisser le temps. */
async function passer(ms = 0) {
  await vi.advanceTimersByTimeAsync(ms);
  // Each turn yields once to the real event loop, then runs the fake timers that have come due,
  // since a database result may schedule one and a timer may start another database request.
  for (let tour = 0; tour < 10; tour++) {
    await new Promise((suite) => vraiDelai(suite));
    await vi.advanceTimersByTimeAsync(0);
  }
}

/**
 * The session must be stored before the injection: LecturesCopiees notes the open account when it
 * is constructed, and only that account's kept lists are offered to the stream.
 */
function ouvrir(uid = 'awa') {
  const session = { jeton: 'j', uid, role: 'membre', groupeId: 'g1', sid: 's1' };
  localStorage.setItem('wonsara_session', JSON.stringify(session));
  return TestBed.inject(ClientDonnees);
}

beforeEach(() => {
  // Only these are faked; setImmediate and microtasks stay real.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    now: DEBUT,
  });
  serveur = new FauxServeur();
  FausseSource.toutes = [];
  vi.stubGlobal('fetch', serveur.fetch);
  vi.stubGlobal('EventSource', FausseSource);
});
afterEach(async () => {
  // The client goes first, so that it is no longer in use when the copies are purged.
  TestBed.resetTestingModule();
  await new MemoireHorsLigne().purger(null);
  localStorage.clear();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe('sans réseau', () => {
  it('une lecture rend la copie ; un refus reste un refus', async () => {
    const w = ouvrir();
    serveur.reponses['bd/get'] = () => [200, AWA];
    await w.lire('members', 'm1');
    await w.lire('motsDePasse', 'm1');
    await passer(2_500);
    TestBed.resetTestingModule();

    const autre = ouvrir();
    serveur.reponses['bd/get'] = () => null;
    expect(await autre.lire('members', 'm1')).toEqual(AWA);
    // This read succeeded online too, yet it left no copy: the collection is not one that may be
    // kept. For m2, below, there was simply never a read.
    await expect(autre.lire('motsDePasse', 'm1')).rejects.toMatchObject({ code: 'reseau' });
    await expect(autre.lire('members', 'm2')).rejects.toMatchObject({ code: 'reseau' });
    serveur.reponses['bd/get'] = () => [403, { code: 'permission-denied' }];
    // Lets the network state recover first: while horsLigne() is true, avecMemoire returns the
    // copy without calling, and the 403 would never be seen.
    await passer(400);
    await expect(autre.lire('members', 'm1')).rejects.toMatchObject({ code: 'permission-denied' });
  });

  it('il faut deux échecs pour se dire hors ligne ; une réponse suffit pour revenir', async () => {
    const w = ouvrir();
    await passer();
    serveur.reponses['x'] = serveur.reponses['auth/moi'] = () => null;
    await w.appel('GET', '/api/x').catch(() => undefined);
    expect(w.horsLigne()).toBe(false);
    await passer(400);
    expect(w.horsLigne()).toBe(true);

    // Even a 500 counts as an answer, because it shows that the server was reached.
    serveur.reponses['auth/moi'] = () => [500, {}];
    await passer(20_000);
    expect(w.horsLigne()).toBe(false);
  });

  it('une écoute montre sa copie après 4 s sans réponse, ou dès que le réseau manque', async () => {
    const w = ouvrir();
    w.abonner(
      MEMBRES,
      () => undefined,
      () => undefined,
    );
    FausseSource.derniere.emettre('pret', { flux: 'f1' });
    FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [AWA] });

    const tard = vi.fn();
    w.abonner(MEMBRES, tard, () => undefined);
    // 3,900 ms and then 100 ms land exactly on the 4,000 ms delay of COPIE_APRES_MS.
    await passer(3_900);
    expect(tard).not.toHaveBeenCalled();
    await passer(100);
    expect(tard).toHaveBeenCalledExactlyOnceWith([AWA], true);

    const aTemps = vi.fn();
    w.abonner({ ...MEMBRES, diff: true }, aTemps, () => undefined);
    await passer();
    FausseSource.derniere.emettre('snap', { ab: serveur.abonnements.at(-1)!['ab'], docs: [] });
    await passer(5_000);
    // No second argument, so this is not a copy; the 5 s wait also shows that the answer cancelled
    // the timer.
    expect(aTemps).toHaveBeenCalledExactlyOnceWith([]);

    const coupee = vi.fn();
    w.abonner({ ...MEMBRES, diff: true }, coupee, () => undefined);
    vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    window.dispatchEvent(new Event('offline'));
    await passer();
    // Waits past the 4 s delay as well: the copy shown on the cut must not be shown again by the
    // timer. Its value is the empty list received just above, not [AWA], because `diff` gives the
    // request a separate key.
    await passer(5_000);
    expect(coupee).toHaveBeenCalledExactlyOnceWith([], true);
    vi.restoreAllMocks();
  });
});

it('au démarrage suivant, le serveur n’envoie d’une liste que ce qui a changé depuis sa copie', async () => {
  const suivre = () => {
    const sur = vi.fn();
    TestBed.inject(ClientDonnees).abonner({ ...MEMBRES, diff: true }, sur, () => undefined);
    FausseSource.derniere.emettre('pret', { flux: 'f1' });
    return sur;
  };
  const demande = () =>
    serveur.abonnements.filter(({ collection }) => collection === 'members').at(-1)!;
  ouvrir();
  suivre();
  await passer(1);
  FausseSource.derniere.emettre('snap', { ab: demande()['ab'], docs: [{ ...AWA, version: 7 }] });
  await passer(2_500);
  TestBed.resetTestingModule();

  ouvrir();
  const sur = suivre();
  await passer(1);
  const { ab, depuis } = demande();
  // The highest version in the copy, 7, becomes the starting point of the request.
  expect(depuis).toBe(7);
  // La copie seule ne se montre pas : elle attend ce que le serveur en dit.
  expect(sur).not.toHaveBeenCalled();
  // Nothing changed, but the count and the sum of versions must match the copy: one document, of
  // version 7. Otherwise recevoirSuite would forget the list and return false.
  FausseSource.derniere.emettre('suite', { ab, docs: [], total: 1, somme: 7 });
  expect(sur).toHaveBeenCalledExactlyOnceWith([{ ...AWA, version: 7 }]);
});

describe('la copie', () => {
  // The copy is written at DEBUT and read at the given time. At exactly 30 days it is already too
  // old, and one dated an hour in the future is refused too.
  it.each([
    ['d’hier', DEBUT + JOUR, true],
    ['de 30 jours', DEBUT + 30 * JOUR, false],
    ['d’un appareil qui avançait d’une heure', DEBUT - 3_600_000, false],
  ])('%s', async (_cas, maintenant, lue) => {
    const memoire = new MemoireHorsLigne();
    memoire.ecrire('awa|doc|x', 1);
    await memoire.vider();
    vi.setSystemTime(maintenant);
    expect(await memoire.lire('awa|doc|x')).toBe(lue ? 1 : undefined);
  });

  it('range le reste quand une valeur ne se copie pas', async () => {
    const memoire = new MemoireHorsLigne();
    // A function cannot be structured-cloned, so IndexedDB refuses this value; the next one must
    // still be stored.
    memoire.ecrire('awa|doc|x', () => 0);
    memoire.ecrire('awa|doc|y', 2);
    await memoire.vider();
    expect(await memoire.lire('awa|doc|y')).toBe(2);
  });

  it('d’une grande liste ne se récrit pas pour quelques lignes', async () => {
    const memoire = new MemoireHorsLigne();
    const liste = grandeListe();
    const garder = async (suite: DocumentBrut[]) => {
      memoire.ecrire('awa|flux|x', suite);
      const copies = vi.spyOn(IDBObjectStore.prototype, 'put');
      await memoire.vider();
      // The serialized arguments of the put calls give a rough size of what was written, enough to
      // compare a full write with a partial one.
      const taille = JSON.stringify(copies.mock.calls).length;
      copies.mockRestore();
      expect(await new MemoireHorsLigne().lire('awa|flux|x')).toEqual(suite);
      return taille;
    };
    const entiere = await garder(liste);
    // m0 replaces m1000 and still sorts first, so the length stays at 900 and two distant rows
    // differ.
    const suite = [{ ...AWA, id: 'm0' }, ...liste.slice(1)];
    suite[400] = { ...suite[400]!, version: 2 };
    expect(await garder(suite)).toBeLessThan(entiere / 50);
    expect(await garder(suite.slice(0, -5))).toBeLessThan(entiere / 50);
    await garder(suite.slice(300));
    await garder(liste.slice(0, 3));
  });

  it.each<[string, (liste: DocumentBrut[]) => unknown]>([
    ['effacée par un autre onglet', () => new MemoireHorsLigne().purger(null)],
    [
      'remplacée par un autre onglet',
      async (liste) => {
        const autre = new MemoireHorsLigne();
        autre.ecrire('awa|flux|x', liste.slice(100));
        await autre.vider();
      },
    ],
  ])('d’une grande liste, %s, se refait entière', async (_cas, gener) => {
    const memoire = new MemoireHorsLigne();
    const liste = grandeListe();
    memoire.ecrire('awa|flux|x', liste);
    await memoire.vider();
    await gener(liste);
    // Only row 400 differs from what this instance last wrote; writing that change alone would
    // build on rows the other tab has removed or replaced.
    const suite = changee(liste);
    memoire.ecrire('awa|flux|x', suite);
    await memoire.vider();
    expect(await new MemoireHorsLigne().lire('awa|flux|x')).toEqual(suite);
  });

  it('d’une grande liste qui n’a pas pu se ranger ne se mêle pas à la précédente', async () => {
    const liste = grandeListe();
    const garder = async (memoire: MemoireHorsLigne, docs: DocumentBrut[]) => {
      memoire.ecrire('awa|flux|x', docs);
      await memoire.vider();
    };
    await garder(new MemoireHorsLigne(), liste.slice(0, 600));
    const memoire = new MemoireHorsLigne();
    // Only the first put fails, so the database may still hold the earlier 600 rows. The next
    // write must not treat the 900 refused ones as stored.
    const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
      throw new DOMException('Plein', 'QuotaExceededError');
    });
    await garder(memoire, liste);
    put.mockRestore();
    const suite = changee(liste);
    await garder(memoire, suite);
    expect(await new MemoireHorsLigne().lire('awa|flux|x')).toEqual(suite);
  });

  it('d’un compte s’efface avec lui, et à l’ouverture d’un autre', async () => {
    const memoire = new MemoireHorsLigne();
    // 'awa' is a prefix of 'awa2': erasing the first account must leave the second alone.
    const cles = ['awa', 'awa2', 'ibra'].map((uid) => cleMemoire(uid, 'moi', null));
    const restes = () => Promise.all(cles.map((cle) => memoire.lire(cle)));
    cles.forEach((cle, i) => memoire.ecrire(cle, i));
    await memoire.vider();
    // Still waiting to be flushed when the account is erased: it must go too, not come back
    // afterwards.
    memoire.ecrire(cles[0]!, 'en attente');
    await memoire.effacer('awa');
    expect(await restes()).toEqual([undefined, 1, 2]);
    await memoire.purger('ibra');
    expect(await restes()).toEqual([undefined, undefined, 2]);
    // Even the account being kept loses its copies once they reach 30 days.
    await memoire.purger('ibra', DEBUT + 30 * JOUR);
    expect(await restes()).toEqual([undefined, undefined, undefined]);
  });

  it('n’empêche rien sur un appareil sans base', async () => {
    vi.stubGlobal('indexedDB', undefined);
    const memoire = new MemoireHorsLigne();
    memoire.ecrire('awa|moi|', 1);
    await Promise.all([memoire.vider(), memoire.effacer('awa'), memoire.purger(null)]);
    expect(await memoire.lire('awa|moi|')).toBeUndefined();
  });
});
