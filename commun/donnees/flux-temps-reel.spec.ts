/*
 * Drives one FluxTempsReel through a fake event source, a mocked `appel` and fake timers, so that
 * events, server replies and waits happen in an exact order. Most cases open a stream with `pret`,
 * emit events on `FausseSource.derniere`, then check what reached the listener `sur`, what was
 * asked through `appel`, and how many sources were opened. The token, the mocks and the list of
 * sources are shared by the cases and set anew before each one. A new FluxTempsReel numbers its
 * listeners from 1, which is why events are addressed to `a1`.
 */
import type { DocumentBrut } from '@commun/regles/documents';
import { ErreurApi } from './erreur-api';
import { FausseSource } from './essais/fausse-source';
import { FluxTempsReel } from './flux-temps-reel';
import { delaiReprise } from './protocole-flux';

const doc = (id: string, version = 1, data = {}): DocumentBrut => ({
  id,
  exists: true,
  version,
  data,
});
/**
 * `diff` gives the listener a list that merges changes; a request without it, such as a single
 * document, is sent without `parts`.
 */
const MEMBRES = { collection: 'members', filtres: [], diff: true };

describe('FluxTempsReel', () => {
  // Read again at each `adresseFlux` call, so a case changes account or loses its session just by
  // assigning it.
  let jeton: string | null;
  let flux: FluxTempsReel;
  const appel = vi.fn<(chemin: string, corps: unknown) => Promise<unknown>>();
  const verifierSession = vi.fn<() => Promise<void>>();
  const sessionFinie = vi.fn();
  const motifServeur = vi.fn();
  const sur = vi.fn();
  const err = vi.fn();
  // Looks at the last delivery only, and throws if `sur` has received nothing yet.
  const ids = () => (sur.mock.lastCall![0] as DocumentBrut[]).map((d) => d.id);
  // The async form also runs pending promises: `passer(0)` lets a chain of awaits finish without
  // moving the clock.
  const passer = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const appels = () => appel.mock.calls.map(([chemin]) => chemin.replace('/api/flux/', ''));

  /** Une écoute sur un flux prêt. */
  async function pret(vie: number | undefined = 15_000, sait?: string[]) {
    // With a token present, `abonner` opens the source synchronously, so `derniere` is already the
    // new one on the next line. The subscription itself leaves only once `pret` has given the
    // stream its id.
    const arreter = flux.abonner(MEMBRES, sur, err);
    FausseSource.derniere.emettre('pret', { flux: 'f1', vie, sait });
    await passer(0);
    return arreter;
  }

  beforeEach(() => {
    vi.useFakeTimers();
    // Resetting also removes the implementations, so the default replies have to be set after it.
    vi.resetAllMocks();
    FausseSource.toutes = [];
    jeton = 'j1';
    appel.mockResolvedValue({});
    verifierSession.mockResolvedValue();
    flux = new FluxTempsReel(
      {
        adresseFlux: () => jeton && `/api/flux?jeton=${jeton}`,
        appel,
        verifierSession,
        sessionFinie,
        motifServeur,
      },
      { source: FausseSource as unknown as typeof EventSource, hasard: () => 0.5 },
    );
  });
  afterEach(() => {
    // Goes before the return to real timers, so that the pending fake ones are cleared; it also
    // removes the window listeners, which would otherwise wake this instance in a later case.
    flux.detruire();
    vi.useRealTimers();
  });

  it('abonne quand le flux est prêt, puis fusionne les changements dans l’ordre des ids', async () => {
    await pret();
    const demande = { flux: 'f1', ab: 'a1', parts: true, ...MEMBRES };
    expect(appel).toHaveBeenCalledWith('/api/flux/abonner', demande);
    FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [doc('b'), doc('a')] });
    // A whole reply is passed on in the order the server gave; sorting by id shows only after a
    // merge.
    expect(ids()).toEqual(['b', 'a']);
    // U+FF21 vient avant U+1F600, que son premier demi-codet placerait avant lui.
    FausseSource.derniere.emettre('chg', {
      ab: 'a1',
      docs: [doc('\u{1F600}'), doc('Ａ'), doc('aa')],
      suppr: ['b'],
    });
    expect(ids()).toEqual(['a', 'aa', 'Ａ', '\u{1F600}']);

    // Nothing here alters the list: a document already held as is, an unknown deletion, a document
    // that does not exist. The listener is called again only when the list itself is replaced.
    sur.mockClear();
    FausseSource.derniere.emettre('chg', { ab: 'a1', docs: [doc('a')], suppr: ['inconnu'] });
    FausseSource.derniere.emettre('chg', { ab: 'a1', docs: [{ ...doc('z'), exists: false }] });
    expect(sur).not.toHaveBeenCalled();
    // Same version but other data still counts as a change.
    FausseSource.derniere.emettre('chg', { ab: 'a1', docs: [doc('a', 1, { nom: 'Ba' })] });
    expect(sur).toHaveBeenCalledOnce();
  });

  it('ne demande que la suite de ce qu’il connaît, et tout quand le compte n’y est plus', async () => {
    const copie = Promise.resolve([doc('a', 3), doc('b', 7)]);
    flux.abonner(MEMBRES, sur, err, copie);
    const emettre = (type: string, data: object) =>
      FausseSource.derniere.emettre(type, { ab: 'a1', ...data });
    // Cuts the stream, waits out the first 1 s delay and announces a new one; returns the version
    // the client resumes from, or undefined when it asks for everything.
    const reprendre = async () => {
      FausseSource.derniere.onerror();
      await passer(1_000);
      emettre('pret', { flux: 'f2' });
      await passer(0);
      return (appel.mock.lastCall![1] as { depuis?: number }).depuis;
    };
    emettre('pret', { flux: 'f1' });
    await passer(0);
    // The copy holds versions 3 and 7, so only what follows 7 is requested. The copy itself is not
    // shown to `sur` before the server has answered.
    expect(appel).toHaveBeenLastCalledWith(
      '/api/flux/abonner',
      expect.objectContaining({ depuis: 7 }),
    );
    expect(sur).not.toHaveBeenCalled();
    // `total` and `somme` check the merged list: a 9, b 7 and c 8 make 3 documents and a sum of
    // 24, so it is accepted.
    emettre('suite', { docs: [doc('a', 9), doc('c', 8)], total: 3, somme: 24 });
    expect(ids()).toEqual(['a', 'b', 'c']);

    expect(await reprendre()).toBe(9);
    // The check passes and nothing changed, so the call count stays at one.
    emettre('suite', { docs: [], total: 3, somme: 24 });
    expect(sur).toHaveBeenCalledOnce();

    // Un document a été supprimé entre-temps : le serveur le dit.
    await reprendre();
    emettre('suite', { docs: [], suppr: ['b'], total: 2, somme: 17 });
    expect(ids()).toEqual(['a', 'c']);

    // Il ne le sait plus.
    await reprendre();
    // The client holds a 9 and c 8, that is 2 documents and a sum of 17, against 1 and 8 here: the
    // list cannot be trusted and is requested whole.
    emettre('suite', { docs: [], total: 1, somme: 8 });
    await passer(0);
    expect(appel.mock.lastCall![1]).not.toHaveProperty('depuis');
    emettre('snap', { docs: [doc('a', 9), doc('c', 8)] });
    expect(ids()).toEqual(['a', 'c']);

    // Une sauvegarde restaurée a autant de documents, mais pas les mêmes.
    await reprendre();
    // The count of 2 agrees, and only the sum gives the difference away: 12 against 17.
    emettre('suite', { docs: [], total: 2, somme: 12 });
    await passer(0);
    expect(appel.mock.lastCall![1]).not.toHaveProperty('depuis');
    emettre('snap', { docs: [doc('a', 4), doc('c', 8)] });

    flux.oublier();
    expect(await reprendre()).toBeUndefined();
  });

  describe('une longue liste, par parts', () => {
    const emettre = (type: string, data: object) =>
      FausseSource.derniere.emettre(type, { ab: 'a1', ...data });
    /** Ce que l'application dit savoir, à un nouveau flux. */
    async function reprise() {
      emettre('pret', { flux: `f${FausseSource.toutes.length}`, vie: 15_000 });
      await passer(0);
      const { depuis, apres, parts } = appel.mock.lastCall![1] as Record<string, unknown>;
      return [depuis, apres, parts];
    }
    async function couper() {
      FausseSource.derniere.onerror();
      await passer(1_000);
      return reprise();
    }

    it('ne se montre qu’entière, avec ce qui a changé entre deux parts, malgré les coupures', async () => {
      await pret();
      emettre('part', { neuve: true, total: 5, docs: [doc('b', 3), doc('d', 3)] });
      // 2 documents out of 5 have come, hence 40.
      expect(flux.arrivee()).toBe(40);
      emettre('chg', { docs: [doc('b', 9), doc('z', 9)], suppr: ['d'] });
      // Le dernier de sa version qui soit venu dans l'ordre, non le plus récent.
      expect(await couper()).toEqual([3, 'd', true]);
      emettre('part', { total: 5, docs: [doc('f', 3), doc('a', 4)] });

      // Tirer pour actualiser ne jette pas ce qui arrive.
      void flux.actualiser();
      // No delay to wait out here: a refresh checks the session and reopens at once, unlike a cut.
      await passer(0);
      expect(await reprise()).toEqual([4, 'a', true]);
      expect(flux.arrivee()).toBe(80);
      expect(sur).not.toHaveBeenCalled();
      // Closes the list: a 4, b 9, c 5, f 3 and z 9 give 5 documents and a sum of 30. Receiving b
      // and z a second time does no harm.
      emettre('suite', { total: 5, somme: 30, docs: [doc('c', 5), doc('b', 9), doc('z', 9)] });
      expect(ids()).toEqual(['a', 'b', 'c', 'f', 'z']);
      expect([sur.mock.calls.length, flux.arrivee()]).toEqual([1, null]);
      // Once the list is whole, the highest version is enough to resume from, and `apres`
      // disappears.
      expect(await couper()).toEqual([9, undefined, true]);
    });

    it('repart du début quand le compte n’y est pas, puis se demande d’un bloc', async () => {
      await pret();
      emettre('part', { neuve: true, total: 3, docs: [doc('a', 3)] });
      await couper();
      // « a » a été supprimé pendant la coupure.
      emettre('suite', { total: 1, somme: 4, docs: [doc('b', 4)] });
      expect(flux.arrivee()).toBeNull();
      await passer(0);
      expect(appel.mock.lastCall![1]).toEqual({ flux: 'f2', ab: 'a1', parts: true, ...MEMBRES });
      // Even a fresh start fails the check, with 1 document for a total of 2. The next request
      // leaves out `parts`, which avoids repeating the same failure.
      emettre('suite', { neuve: true, total: 2, somme: 4, docs: [doc('b', 4)] });
      await passer(0);
      expect(appel.mock.lastCall![1]).toEqual({ flux: 'f2', ab: 'a1', ...MEMBRES });
      emettre('snap', { docs: [doc('b', 4)] });
      expect(ids()).toEqual(['b']);
    });

    it('une copie lue trop tard épargne pourtant ce qu’elle sait', async () => {
      const lente = new Promise<DocumentBrut[]>((finir) => {
        setTimeout(() => finir([doc('a', 3), doc('b', 7), doc('c', 5)]), 2_000);
      });
      flux.abonner(MEMBRES, sur, err, lente);
      emettre('pret', { flux: 'f1' });
      // The copy takes 2 s to read, and the request has already left without it after 1 s.
      await passer(1_001);
      expect(appel.mock.lastCall![1]).not.toHaveProperty('depuis');
      emettre('part', { neuve: true, total: 4, docs: [doc('a', 3)] });
      await passer(1_000);
      // The copy is there by now, so this part triggers a new request that starts after its
      // highest version, b at 7, instead of downloading what it holds.
      emettre('part', { total: 4, docs: [doc('c', 5)] });
      await passer(0);
      expect(appel.mock.lastCall![1]).toMatchObject({ depuis: 7, apres: 'b', parts: true });
      // Déjà en chemin, puis ce qui manquait vraiment.
      emettre('part', { total: 4, docs: [doc('b', 7)] });
      // With a removed, b 7, c 5 and d 9 make the 3 documents and the sum of 21.
      emettre('suite', { neuve: false, total: 3, somme: 21, docs: [doc('d', 9)], suppr: ['a'] });
      expect(ids()).toEqual(['b', 'c', 'd']);
    });

    it('chaque part est un signe de vie', async () => {
      await pret();
      // The parts are 5 s apart and each restarts the 6 s wait for a reply, so 100 s go by without
      // a probe or a reopening.
      for (let n = 0; n < 20; n++) {
        emettre('part', { total: 99, docs: [doc(`d${n}`, 3)] });
        await passer(5_000);
      }
      expect([appels(), FausseSource.toutes.length]).toEqual([['abonner'], 1]);
    });
  });

  it('redemande la réponse entière quand un changement la précède', async () => {
    await pret();
    // There is no base to merge into before the first reply; the change is dropped and the
    // subscription sent again.
    FausseSource.derniere.emettre('chg', { ab: 'a1', docs: [doc('a')] });
    await passer(0);
    expect(appels()).toEqual(['abonner', 'abonner']);
    expect(sur).not.toHaveBeenCalled();
  });

  it('se rouvre avec un jeton frais, de plus en plus tard, et repart d’une seconde une fois prêt', async () => {
    await pret();
    verifierSession.mockRejectedValue(new ErreurApi('reseau', ''));
    const attentes: number[] = [];
    FausseSource.derniere.onerror();
    for (let essai = 0; essai < 8; essai++) {
      const debut = Date.now();
      verifierSession.mockClear();
      // Polls in steps of 500 ms, so the measured waits are exact to half a second.
      while (!verifierSession.mock.calls.length) await passer(500);
      attentes.push((Date.now() - debut) / 1000);
    }
    expect(attentes).toEqual([1, 2, 4, 8, 16, 32, 60, 60]);
    // At the 60 s ceiling, chance moves the delay by a quarter either way.
    expect([delaiReprise(6, 0), delaiReprise(6, 1)]).toEqual([45_000, 75_000]);

    verifierSession.mockImplementation(() => {
      jeton = 'j2';
      return Promise.resolve();
    });
    await passer(60_000);
    expect(FausseSource.derniere.url).toBe('/api/flux?jeton=j2');
    // Only `pret` resets the number of attempts; opening a source is not enough. The cut below is
    // therefore repaired after 1 s and not 60.
    FausseSource.derniere.emettre('pret', { flux: 'f2' });
    await passer(0);
    expect(appel).toHaveBeenLastCalledWith(
      '/api/flux/abonner',
      expect.objectContaining({ flux: 'f2' }),
    );
    const ouvertes = FausseSource.toutes.length;
    FausseSource.derniere.onerror();
    await passer(1_000);
    expect(FausseSource.toutes).toHaveLength(ouvertes + 1);
  });

  it.each([
    ['401', new ErreurApi('x', '', 401), 'verifie'],
    ['panne', new ErreurApi('erreur', '', 500), 'coupe'],
    ['sans réseau', new ErreurApi('reseau', ''), 'coupe'],
    ['refus', new ErreurApi('permission-denied', 'Non', 403), 'arrete'],
  ])('abonnement refusé (%s) : %s', async (_cas, erreur, suite) => {
    appel.mockRejectedValueOnce(erreur);
    const arreter = await pret();
    // Checked before any delay has passed: a lost session is verified at once, while a failure or
    // a missing network waits for the 1 s reopening.
    expect(verifierSession).toHaveBeenCalledTimes(suite === 'verifie' ? 1 : 0);
    expect(err.mock.calls).toEqual(suite === 'arrete' ? [[erreur]] : []);
    await passer(1_000);
    expect(FausseSource.toutes).toHaveLength(suite === 'arrete' ? 1 : 2);
    // After a refusal the listener is already gone, but stopping it still closes the stream, since
    // none is left.
    arreter();
    expect(FausseSource.derniere.fermee).toBe(true);
  });

  it('ce qui se demande ensemble part en une fois, et un refus ne ferme que la sienne', async () => {
    const [autre, tard] = [vi.fn(), vi.fn()];
    flux.abonner({ collection: 'groupes', id: 'g1' }, autre, autre);
    // Stopped as soon as it is subscribed: it uses up the number a2, and must not appear in the
    // grouped request.
    flux.abonner({ collection: 'prets', id: 'p1' }, tard, tard)();
    const refus = { ab: 'a3', code: 'permission-denied', erreur: 'Non', statut: 403 };
    appel.mockResolvedValueOnce({ refus: [refus] });
    await pret(15_000, ['abonner-ensemble']);
    const demandes = [
      { ab: 'a1', collection: 'groupes', id: 'g1' },
      { ab: 'a3', parts: true, ...MEMBRES },
    ];
    expect(appel.mock.calls).toEqual([['/api/flux/abonner', { flux: 'f1', demandes }]]);
    expect(err).toHaveBeenCalledExactlyOnceWith(new ErreurApi('permission-denied', 'Non', 403));
    FausseSource.derniere.emettre('doc', { ab: 'a1', doc: doc('g1') });
    expect([autre.mock.calls.length, tard.mock.calls.length]).toEqual([1, 0]);
  });

  it('à un serveur qui ne sait rien de plus, ne demande qu’une liste à la fois', async () => {
    // Asked before any stream exists; the answer waits for `pret`, which here announces no
    // abilities.
    const retirer = flux.savoirs.sait('retirer-paiement');
    flux.abonner({ collection: 'groupes', id: 'g1' }, sur, err);
    await pret();
    const demandes = [
      ['/api/flux/abonner', { flux: 'f1', ab: 'a1', collection: 'groupes', id: 'g1' }],
      ['/api/flux/abonner', { flux: 'f1', ab: 'a2', parts: true, ...MEMBRES }],
    ];
    expect(appel.mock.calls).toEqual(demandes);
    expect(await retirer).toBe(false);
  });

  it('un serveur muet ne fait pas attendre : le geste échoue, et ne part pas plus tard', async () => {
    // The expectation is attached before time advances, so the rejection is handled when it
    // occurs.
    const sait = expect(flux.savoirs.sait('meme-argent')).rejects.toMatchObject({ code: 'reseau' });
    await passer(20_000);
    await sait;
  });

  it('garde une écoute que seul l’ancien flux refuse', async () => {
    let refuser: (erreur: ErreurApi) => void = () => undefined;
    appel.mockReturnValueOnce(new Promise((_, rejeter) => (refuser = rejeter)));
    await pret();
    FausseSource.derniere.onerror();
    await passer(1_000);
    // The new id is in place before the old request fails; the rejection is compared with the id
    // it was sent under and ignored.
    FausseSource.derniere.emettre('pret', { flux: 'f2' });
    refuser(new ErreurApi('permission-denied', 'Non', 403));
    await passer(0);
    FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [doc('a')] });
    expect(err).not.toHaveBeenCalled();
    expect(ids()).toEqual(['a']);
  });

  it('coupe un flux muet : après une sonde sans réponse, ou sans signe de vie', async () => {
    await pret();
    // 6 s without a reply send the probe. The call succeeds, but no event follows on the stream,
    // so 4 s later it is replaced at once.
    await passer(6_000);
    expect(appels()).toEqual(['abonner', 'signe']);
    await passer(4_000);
    expect(FausseSource.toutes).toHaveLength(2);

    FausseSource.derniere.emettre('pret', { flux: 'f2', vie: 15_000 });
    // An empty list is still a reply, which ends the wait; from here only silence on the stream
    // can cut it.
    FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [] });
    await passer(39_400);
    expect(FausseSource.derniere.fermee).toBe(false);
    await passer(1_200);
    expect(FausseSource.toutes).toHaveLength(3);
  });

  it('laisse à chaque coupure plus de temps à une grande liste, tant qu’elle n’est pas venue', async () => {
    await pret();
    const durees: number[] = [];
    for (let essai = 0; essai < 4; essai++) {
      const debut = Date.now();
      const { length } = FausseSource.toutes;
      while (FausseSource.toutes.length === length) await passer(500);
      durees.push((Date.now() - debut) / 1000);
      FausseSource.derniere.emettre('pret', { flux: `f${length}`, vie: 15_000 });
      if (essai === 2) FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [] });
    }
    // Less the 6 s before the probe, the first three leave 4, 16 and 64 s. The list then arrives,
    // so the fourth measures plain silence.
    expect(durees).toEqual([10, 22, 70, 40.5]);
  });

  it('sonde au réveil, et rouvre un flux que le serveur ne connaît plus', async () => {
    await pret();
    FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [] });
    appel.mockRejectedValueOnce(new ErreurApi('not-found', '', 404));
    window.dispatchEvent(new Event('online'));
    // No time passes: a stream unknown to the server is replaced without the usual delay.
    await passer(0);
    expect(FausseSource.toutes).toHaveLength(2);
  });

  it('vérifie la session que le serveur dit finie, et ne ferme que celle-là', async () => {
    await pret();
    const refus = new ErreurApi('auth/id-token-revoked', '', 401);
    verifierSession.mockRejectedValueOnce(refus);
    FausseSource.derniere.emettre('erreur', { code: 'auth/id-token-revoked', motif: 'revocation' });
    await passer(0);
    expect(motifServeur).toHaveBeenCalledWith('revocation');
    expect(sessionFinie).toHaveBeenCalledExactlyOnceWith(refus);

    // Le refus arrive quand un autre compte a déjà pris la place.
    verifierSession.mockImplementationOnce(() => {
      jeton = 'autre';
      return Promise.reject(refus);
    });
    flux.reveiller();
    await passer(0);
    expect(sessionFinie).toHaveBeenCalledOnce();
    expect(FausseSource.derniere.url).toBe('/api/flux?jeton=autre');
  });

  it('actualise : attend chaque écoute, mais pas plus de 8 s', async () => {
    await pret();
    FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [doc('a', 4)] });
    const frais = vi.fn();
    void flux.actualiser().then(frais);
    await passer(0);
    FausseSource.derniere.emettre('pret', { flux: 'f2' });
    await passer(0);
    expect(frais).not.toHaveBeenCalled();
    // Une grande liste ne se télécharge pas de nouveau à chaque fois.
    expect(appel.mock.lastCall![1]).toMatchObject({ depuis: 4 });
    // Nothing new to deliver, yet it counts as the reply the refresh was waiting for.
    FausseSource.derniere.emettre('suite', { ab: 'a1', docs: [], total: 1, somme: 4 });
    await passer(0);
    expect(frais).toHaveBeenLastCalledWith(true);

    // No `pret` follows this time, so the 8 s limit settles it with false.
    void flux.actualiser().then(frais);
    await passer(7_999);
    expect(frais).toHaveBeenCalledOnce();
    await passer(1);
    expect(frais).toHaveBeenLastCalledWith(false);
  });

  it('ferme avec la dernière écoute, après l’avoir dit au serveur', async () => {
    const arreter = await pret();
    arreter();
    // The stream id is needed for this call, so it must leave before closing clears it.
    expect(appel).toHaveBeenLastCalledWith('/api/flux/desabonner', { flux: 'f1', ab: 'a1' });
    expect(FausseSource.derniere.fermee).toBe(true);
    await passer(120_000);
    expect(FausseSource.toutes).toHaveLength(1);
  });

  it('sans session, refuse l’écoute, puis la sert avec la suivante', async () => {
    jeton = null;
    flux.abonner(MEMBRES, sur, err);
    await passer(0);
    // The listener is told of the refusal but stays registered under a1, which is what lets
    // `reveiller` serve it later.
    expect(err).toHaveBeenCalledWith(new ErreurApi('permission-denied', 'Session requise'));
    jeton = 'j2';
    flux.reveiller();
    await passer(0);
    FausseSource.derniere.emettre('pret', { flux: 'f1' });
    FausseSource.derniere.emettre('snap', { ab: 'a1', docs: [doc('a')] });
    expect(ids()).toEqual(['a']);
  });
});
