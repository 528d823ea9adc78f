/*
 * Exercises ClientDonnees from end to end with a scripted server, a scripted event source and fake
 * time. A test usually stores a session, builds the client with `ouvrir`, changes
 * `serveur.reponses`, then compares the client's signals and both storages with the writes and
 * requests the server recorded. Order matters: an answer meant for start-up must be in place
 * before `ouvrir`, which lets the first requests finish. Changes that chain effects and requests
 * need `suites` before anything is checked. The groups go from single calls to the account, this
 * device's record, the phone's clock, and races between them.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import type { Champs, DocumentBrut } from '@commun/regles/documents';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { ClientDonnees } from './client-donnees';
import { FausseSource } from './essais/fausse-source';
import { FauxServeur, type Reponse } from './essais/faux-serveur';
import type { Session } from './session';

/**
 * The two accounts differ in every field, so a token, role or group carried over from one to the
 * other shows up in a comparison.
 */
const AWA: Session = { jeton: 'j-awa', uid: 'awa', role: 'membre', groupeId: 'g1' };
const IBRA: Session = { jeton: 'j-ibra', uid: 'ibra', role: 'admin', groupeId: 'g2' };
const CLE = 'wonsara_session';
/**
 * A missing key reads as the text `null`, which parses to `null`, so an empty storage can be
 * compared directly.
 */
const rangee = (magasin: Storage) => JSON.parse(magasin.getItem(CLE) ?? 'null') as Session | null;
const SANS_RESEAU = { statut: 0, code: 'reseau', message: 'Pas de connexion internet' };
/** Une réponse qui ne vient pas. */
const jamais = (signal: AbortSignal) =>
  new Promise<never>((_, non) => signal.addEventListener('abort', () => non(new Error('abandon'))));
const doc = (id: string, data: Champs = {}): DocumentBrut => ({ id, exists: true, data });

describe('ClientDonnees', () => {
  let serveur: FauxServeur;
  // Even with 0 ms this is useful: the async version also lets pending promises run, so answers
  // already due are delivered.
  const passer = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

  /** Le client, comme à l'ouverture de la page, avec la session rangée ; réponses et effets du départ passés. */
  async function ouvrir(session: Session | null = AWA): Promise<ClientDonnees> {
    // Written before the client is injected, since it takes its session from storage at start-up.
    // `null` writes nothing but erases nothing either, and the reload tests count on that.
    if (session) localStorage.setItem(CLE, JSON.stringify(session));
    const w = TestBed.inject(ClientDonnees);
    TestBed.tick();
    await passer();
    return w;
  }

  /** Tout ce qui suit un changement de session : effets, appels et leurs suites. */
  async function suites() {
    // One round is not enough: an effect starts a request, its answer changes a signal, and that
    // wakes another effect. Four rounds let such a chain run to its end.
    for (let tour = 0; tour < 4; tour++) {
      TestBed.tick();
      await passer();
    }
  }

  beforeEach(() => {
    // Names what is faked. Anything else, such as `setImmediate` or `queueMicrotask`, stays real,
    // so a library that schedules its work through them does not wait for a test to advance time.
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
    });
    [localStorage, sessionStorage].forEach((magasin) => magasin.clear());
    serveur = new FauxServeur();
    // A static list survives from one test to the next; without this, a test could find sources
    // opened by an earlier one.
    FausseSource.toutes = [];
    vi.stubGlobal('fetch', serveur.fetch);
    vi.stubGlobal('EventSource', FausseSource);
  });
  afterEach(() => {
    // Goes first so that services are destroyed while the stubs and the fake clock are still in
    // place; their teardown then cannot reach the real `fetch` or real timers.
    TestBed.resetTestingModule();
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });

  describe('les appels', () => {
    // `garderSession` protects the session from a plain 401, but not from a revoked token, which
    // ends it even under status 403. A missing right, also 403, leaves it open.
    it.each([
      ['401', [401, {}], {}, 'Votre session a été fermée'],
      ['401 qui parle d’autre chose', [401, {}], { garderSession: true }, undefined],
      [
        'jeton révoqué',
        [403, { code: 'auth/id-token-revoked' }],
        { garderSession: true },
        'Votre session a été fermée',
      ],
      ['droit manquant', [403, { code: 'permission-denied' }], {}, undefined],
    ] as const)('%s', async (_cas, reponse, options, fin) => {
      const w = await ouvrir();
      serveur.reponses['x'] = () => [...reponse];
      await expect(w.appel('POST', '/api/x', {}, options)).rejects.toMatchObject({
        statut: reponse[0],
      });
      // With no expected ending this reads `[true, null]`: still connected, no reason shown. With
      // one, it reads `[false, fin]`.
      expect([w.connecte(), w.finDeSession()]).toEqual([!fin, fin ?? null]);
    });

    // The status decides what an unreadable body means: HTML under 404 is still an answer from the
    // server, whereas under 502 or 200 it counts as having no network. An empty body under 200 is
    // a success and gives an empty object.
    it.each<{ cas: string; reponse: Reponse; lu: object }>([
      {
        cas: 'ce que le serveur dit',
        reponse: [409, { code: 'aborted', erreur: 'Déjà fait' }],
        lu: { statut: 409, code: 'aborted', message: 'Déjà fait' },
      },
      {
        cas: 'une panne du serveur',
        reponse: [500, {}],
        lu: { statut: 500, code: 'erreur', message: 'Erreur' },
      },
      {
        cas: 'une adresse inconnue',
        reponse: [404, '<html>'],
        lu: { statut: 404, code: 'erreur' },
      },
      { cas: 'un succès vide', reponse: [200, ''], lu: {} },
      { cas: 'un relais en panne', reponse: [502, '<html>'], lu: SANS_RESEAU },
      { cas: 'la page d’un réseau public', reponse: [200, '<html>'], lu: SANS_RESEAU },
      { cas: 'pas de réseau', reponse: null, lu: SANS_RESEAU },
    ])('$cas', async ({ reponse, lu }) => {
      const w = await ouvrir(null);
      serveur.reponses['x'] = () => reponse;
      // `message` is not enumerable on an Error, so the spread alone would drop it; it is copied
      // by hand to be compared with the rest.
      const dit = (e: unknown) => ({ ...(e as object), message: (e as Error).message });
      expect(await w.appel('GET', '/api/x').catch(dit)).toMatchObject(lu);
    });

    // The last case follows the size of the body. `{"p":"…"}` adds 8 characters to the 40,000, so
    // 40,008 bytes; a quarter of that is 10,002, and with the 30,000 ms of allowed silence the
    // limit comes to 40,002 ms.
    it.each<{ cas: string; corps?: object; delai?: number; abandon: number }>([
      { cas: 'le délai demandé', delai: 500, abandon: 500 },
      { cas: 'trente secondes de silence', abandon: 30_000 },
      { cas: 'le temps d’envoyer 40 ko', corps: { p: 'A'.repeat(40_000) }, abandon: 40_002 },
    ])('abandonne après $cas', async ({ corps, delai, abandon }) => {
      const w = await ouvrir(null);
      vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => jamais(signal!));
      let dite: unknown;
      // Not awaited: the promise stays pending until the clock moves, and the handler keeps the
      // error for the checks below.
      w.appel('POST', '/api/x', corps, delai ? { delai } : {}).catch((e: unknown) => (dite = e));
      // Stops one millisecond short, then crosses it, which pins the limit exactly instead of
      // merely showing that the call ends some day.
      await passer(abandon - 1);
      expect(dite).toBeUndefined();
      await passer(1);
      expect(dite).toMatchObject({ code: 'reseau', statut: 0 });
    });

    it('une longue réponse arrive tant que ses morceaux se suivent', async () => {
      const w = await ouvrir(null);
      vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
        const morceaux = ['{"noms":["Aï', 'da","Mo', 'dou"]}'].map((t) =>
          new TextEncoder().encode(t),
        );
        const body = new ReadableStream({
          async pull(flux) {
            // Each piece takes 29 s, just under the 30 s of silence allowed. The race with
            // `jamais` makes the body fail if the client aborts, as a real one would.
            await Promise.race([new Promise((fini) => setTimeout(fini, 29_000)), jamais(signal!)]);
            const suivant = morceaux.shift();
            if (suivant) flux.enqueue(suivant);
            else flux.close();
          },
        });
        return Promise.resolve(new Response(body));
      });
      const lu = w.appel('GET', '/api/x');
      // Three pieces and the closing pull make four waits, 116 s in all. The call survives only if
      // the silence limit starts again with each piece.
      await passer(4 * 29_000);
      expect(await lu).toEqual({ noms: ['Aïda', 'Modou'] });
    });
  });

  describe('le compte', () => {
    it('renouvelle le jeton à l’ouverture', async () => {
      // In place before `ouvrir`, because the renewal is one of the requests made at start-up.
      serveur.reponses['auth/moi'] = () => [200, { jeton: 'neuf' }];
      const w = await ouvrir();
      expect(w.session()?.jeton).toBe('neuf');
      expect(rangee(localStorage)?.jeton).toBe('neuf');
    });

    it('apprend du serveur le rôle et le groupe que la personne a maintenant', async () => {
      const place = { role: 'tresorier', groupeId: 'g2' } as const;
      serveur.reponses['auth/moi'] = () => [200, { jeton: 'neuf', ...place }];
      const w = await ouvrir();
      expect([w.session(), rangee(localStorage)]).toMatchObject([place, place]);
    });

    it('un mot de passe faux laisse ouverte la session d’avant', async () => {
      const w = await ouvrir();
      serveur.reponses['v2/connexion'] = () => [
        401,
        { code: 'auth/user-not-found', erreur: 'Inconnu' },
      ];
      await expect(w.connexion('DAH-1', 'x', 'faux')).rejects.toMatchObject({ message: 'Inconnu' });
      // A 401 normally closes the session, but here it concerns the credentials just typed, not
      // the account already open.
      expect([w.session()?.uid, w.finDeSession()]).toEqual(['awa', null]);
    });

    it('une connexion remplace le compte ouvert, sa fiche et sa copie', async () => {
      const w = await ouvrir({ ...AWA, sid: 's-awa' });
      serveur.reponses['bd/get'] = () => [200, doc('x')];
      await w.lire('members', 'x');
      serveur.reponses['v2/connexion'] = () => [200, IBRA];
      // The spaces around the number are removed before sending, as the check on `id` below shows.
      // The final `false` makes the session go to `sessionStorage` instead of `localStorage`.
      await w.connexion('TON-2', ' 77 ', 'm', false);
      // Awa's record is deleted with Awa's token, although Ibra's is already available by then.
      expect(serveur.ecritures).toContainEqual({
        collection: 'sessions',
        id: 's-awa',
        type: 'delete',
        jeton: 'j-awa',
      });
      expect([rangee(localStorage), rangee(sessionStorage)]).toEqual([null, IBRA]);
      expect(serveur.demandes.find((d) => d.chemin === 'v2/connexion')?.corps).toMatchObject({
        id: '77',
        appareilId: w.idAppareil(),
      });

      serveur.reponses['v2/connexion'] = () => [200, AWA];
      await w.connexion('DAH-1', '77', 'm');
      serveur.reponses['bd/get'] = () => null;
      // Awa is back, but the document read earlier must not be served from a copy: the change of
      // account erased it, so without a network the read fails.
      await expect(w.lire('members', 'x')).rejects.toMatchObject({ code: 'reseau' });
    });

    it('deux onglets : le renouvellement de l’un ne remet pas son compte à la place de l’autre', async () => {
      const w = await ouvrir();
      // Plays another tab that signed in as Ibra: storage and this client's memory now hold
      // different accounts.
      localStorage.setItem(CLE, JSON.stringify(IBRA));
      serveur.reponses['auth/moi'] = () => [200, { jeton: 'neuf' }];
      await w.renouveler();
      // The new token is kept in memory only. Writing it to storage would put Awa back in the
      // other tab.
      expect([w.session()?.jeton, rangee(localStorage)]).toEqual(['neuf', IBRA]);
      w.terminer('fin');
      // Ending this tab's session leaves the stored one alone too, since it belongs to someone
      // else.
      expect(rangee(localStorage)).toEqual(IBRA);
    });

    it('passe à un autre compte même si le serveur ferme l’ancien pendant l’échange', async () => {
      const w = await ouvrir({ ...AWA, sid: 's1' });
      serveur.reponses['espace'] = () => [200, IBRA];
      let pendant: Session | null = null;
      // Runs while the old record is being deleted, in the middle of the switch. Both the late
      // `terminer` and the 401 concern the old account and must not close the new one.
      serveur.reponses['bd/ecrire'] = () => {
        // Un autre onglet réagit à cet effacement : il doit déjà trouver le nouveau compte.
        pendant = rangee(localStorage);
        w.terminer('trop tard');
        return [401, {}];
      };
      await w.basculer('ibra');
      expect(pendant).toMatchObject({ uid: 'ibra' });
      expect([w.session()?.uid, w.finDeSession(), rangee(localStorage)?.uid]).toEqual([
        'ibra',
        null,
        'ibra',
      ]);
    });

    it('retient la fin, puis l’applique avec la dernière raison', async () => {
      const w = await ouvrir();
      // While held, an ending is remembered but not applied. The second reason replaces the first,
      // and releasing the hold applies it at once.
      w.retenirFin(true);
      w.terminer('un');
      w.terminer('deux');
      expect(w.connecte()).toBe(true);
      w.retenirFin(false);
      expect([w.connecte(), w.finDeSession()]).toEqual([false, 'deux']);
    });

    it('se déconnecte ici d’abord, puis fait le ménage avec les droits d’avant', async () => {
      const w = await ouvrir({ ...AWA, sid: 's1' });
      // Drops the requests made at start-up, so that what is checked below comes from the sign-out
      // alone.
      serveur.demandes.length = 0;
      w.menages.add((_session, ecrire) =>
        ecrire([{ collection: 'jetonsPush', id: 'p', type: 'delete' }]),
      );
      // A cleanup that fails must stop neither the other cleanups nor the final request to the
      // server.
      w.menages.add(() => Promise.reject(new Error('ménage manqué')));
      // Not awaited yet: the next check proves that the session and its stored copy are gone
      // before any cleanup has been answered.
      const depart = w.deconnexion('Au revoir');
      expect([w.connecte(), w.finDeSession(), localStorage.getItem(CLE)]).toEqual([
        false,
        'Au revoir',
        null,
      ]);
      await depart;
      expect(serveur.ecritures.map((op) => [op.collection, op.id, op.jeton])).toEqual([
        ['sessions', 's1', 'j-awa'],
        ['jetonsPush', 'p', 'j-awa'],
      ]);
      // The token is given back last, because the deletions before it still use it.
      expect(serveur.chemins().at(-1)).toBe('auth/deconnexion');
    });

    it('change le mot de passe, et déconnecte les autres appareils seulement', async () => {
      const w = await ouvrir({ ...IBRA, sid: 'ici' });
      serveur.reponses['auth/mdp'] = () => [401, { code: 'auth/wrong-password' }];
      await expect(w.changerMonMdp('faux', 'n')).rejects.toMatchObject({
        code: 'auth/wrong-password',
      });
      // A 401 about the old password is a wrong entry, not a closed session, so the person stays
      // connected.
      expect(w.connecte()).toBe(true);

      serveur.reponses['auth/mdp'] = () => [200, { jeton: 'neuf' }];
      // Of the three records, `ici` is this device and `finie` is already revoked, so `la` is the
      // one left to disconnect.
      serveur.reponses['bd/requete'] = () => [
        200,
        { docs: [doc('ici'), doc('la'), doc('finie', { revoquee: true })] },
      ];
      serveur.demandes.length = 0;
      await w.changerMonMdp('bon', 'n');
      const vues = serveur.ecritures.map((op) => [
        op.collection,
        op.id,
        op.data?.['motif'],
        op.jeton,
      ]);
      // Both writes carry the new token: it has to be adopted before they leave.
      expect(vues).toEqual([
        ['admins', 'ibra', undefined, 'neuf'],
        ['sessions', 'la', 'mdp', 'neuf'],
      ]);
    });

    it('le jeton d’un mot de passe changé apporte le rôle que la personne a maintenant', async () => {
      const w = await ouvrir();
      const place = { role: 'tresorier', groupeId: 'g2' } as const;
      serveur.reponses['auth/mdp'] = () => [200, { jeton: 'neuf', ...place }];
      await w.changerMonMdp('bon', 'n');
      expect(w.session()).toMatchObject({ jeton: 'neuf', ...place });
    });
  });

  describe('la fiche de cet appareil', () => {
    // Follows the whole birth of a record: a stale one is deleted, the new one is created without
    // `lieu`, then a separate update adds the place. The creation therefore does not depend on the
    // place being known.
    it('naît avec la session, après le rangement des anciennes', async () => {
      const ancienne = { uid: 'awa', vuLe: { __ts: 1 } };
      serveur.reponses['bd/requete'] = () => [200, { docs: [doc('vieille', ancienne)] }];
      serveur.reponses['lieu'] = () => [200, { ville: 'Thiès', pays: 'SN' }];
      const w = await ouvrir();
      await suites();
      const sid = w.session()!.sid!;
      expect(
        serveur.ecritures.map((op) => [
          op.id,
          op.type,
          Object.keys(op.data ?? {}).includes('lieu'),
        ]),
      ).toEqual([
        ['vieille', 'delete', false],
        [sid, 'set', false],
        [sid, 'update', true],
      ]);
      expect(rangee(localStorage)?.sid).toBe(sid);
      expect(serveur.ecritures[1]!.data).toMatchObject({
        uid: 'awa',
        garde: true,
        appareilId: w.idAppareil(),
      });
    });

    it('révoquée, ferme la session et oublie le déverrouillage rapide ; supprimée, elle renaît', async () => {
      localStorage.setItem('dunevarosi_code_rapide', '{"awa":{"h":"x"},"ibra":{"h":"y"}}');
      const w = await ouvrir({ ...AWA, sid: 's1' });
      FausseSource.derniere.emettre('pret', { flux: 'f1' });
      await passer();
      // `ab` identifies the subscription the client asked for. An event has to carry it to reach
      // the listener of that document.
      const ab = serveur.abonnements.find(({ id }) => id === 's1')!['ab'];
      // A record that has vanished is not a revocation: the client stays connected and creates
      // another under a new id.
      FausseSource.derniere.emettre('doc', { ab, doc: { id: 's1', exists: false, data: {} } });
      await suites();
      const sid = w.session()!.sid!;
      expect(sid).not.toBe('s1');
      FausseSource.derniere.emettre('pret', { flux: 'f2' });
      await passer();
      // The new record has its own subscription, so its `ab` is looked up again with the new id;
      // the first one belongs to `s1`.
      const ab2 = serveur.abonnements.find(({ id }) => id === sid)!['ab'];
      FausseSource.derniere.emettre('doc', { ab: ab2, doc: doc(sid, { revoquee: true }) });
      expect(w.finDeSession()).toBe('Cet appareil a été déconnecté de votre compte');
      // Quick unlock is removed for the disconnected account alone; the other person using this
      // device keeps theirs.
      expect(localStorage.getItem('dunevarosi_code_rapide')).toBe('{"ibra":{"h":"y"}}');
    });
  });

  describe('la date du téléphone', () => {
    const JOUR = 86_400_000;
    /** La fiche de cet appareil, telle que le serveur la date. */
    const dater = (ms: number) => doc('s1', { vuLe: { __ts: ms } });

    // `retard` is what must be added to the phone's clock to get the true time. A quarter of a day
    // is tolerated, so that case keeps the phone's own time.
    it.each([
      { cas: 'juste, la fiche est ancienne', retard: 0 },
      { cas: 'en retard de deux ans', retard: 730 * JOUR },
      { cas: 'en avance de trois jours', retard: -3 * JOUR },
      { cas: 'à quelques heures près', retard: JOUR / 4, garde: true },
    ])('$cas', async ({ retard, garde }) => {
      const vraie = Date.now() + retard;
      await ouvrir({ ...AWA, sid: 's1' });
      // The direct read gives the true time, while the stream below brings a date five days older.
      // With `retard` at 0, that old date alone must not make a correct clock look wrong.
      serveur.reponses['bd/get'] = () => [200, dater(vraie)];
      FausseSource.derniere.emettre('pret', { flux: 'f1' });
      await passer();
      const ab = serveur.abonnements[0]!['ab'];
      FausseSource.derniere.emettre('doc', { ab, doc: dater(vraie - 5 * JOUR) });
      await suites();
      // Exact equality works because fake time does not move: the helpers called here advance by 0
      // ms.
      expect(heureJuste()).toBe(garde ? Date.now() : vraie);
      // La personne remet son téléphone à l'heure.
      vi.setSystemTime(vraie);
      // A correction must not outlive its cause. Adding the 730 days again to a clock already put
      // right would land two years ahead.
      expect(heureJuste()).toBe(vraie);
    });
  });

  describe('une fiche qui se crée pendant que le compte change', () => {
    const fiches = () =>
      serveur.ecritures.filter((op) => op.collection === 'sessions' && op.type === 'set');

    it('ne déconnecte pas l’appareil qui vient de changer son mot de passe', async () => {
      // Writes fail at first, so the session is left without a record. The creation then happens
      // during the password change, which is the overlap being tested.
      serveur.reponses['bd/ecrire'] = () => [500, {}];
      const w = await ouvrir();
      await suites();
      expect(w.session()?.sid).toBeUndefined();
      delete serveur.reponses['bd/ecrire'];
      serveur.reponses['auth/mdp'] = () => [200, { jeton: 'neuf' }];
      // La liste des appareils arrive quand la fiche d'ici vient d'y entrer.
      let demandes = 0;
      serveur.reponses['bd/requete'] = async () => {
        // The first list waits 50 ms and is built after that wait, so it includes any record
        // created meanwhile, this device's among them.
        if (++demandes === 1) await new Promise((finir) => setTimeout(finir, 50));
        return [200, { docs: [doc('ailleurs'), ...fiches().map((op) => doc(op.id))] }];
      };
      const change = w.changerMonMdp('bon', 'n');
      await suites();
      await passer(50);
      await change;
      const revoquees = serveur.ecritures.filter((op) => op.data?.['revoquee'] === true);
      const ids = revoquees.map((op) => op.id);
      expect(ids).toContain('ailleurs');
      expect(w.session()?.sid).toBe(fiches().at(-1)?.id);
      // Had the client compared the list with the absent id it began with, it would have revoked
      // its own new record.
      expect(ids).not.toContain(w.session()?.sid);
    });

    it('reste à la connexion qui l’a écrite : reconnecté, le même compte a la sienne', async () => {
      // Builds a token in three parts whose middle is base64 JSON, `{"s":"un"}` for example. Two
      // sign-ins of the same account can then be told apart by that mark although the uid is
      // identical.
      const jeton = (marque: string) => `x.${btoa(JSON.stringify({ s: marque }))}.x`;
      let ecrite = () => undefined as void;
      // Holds the answer back until `ecrite()` is called, so the account can change while the
      // record is still being written.
      serveur.reponses['bd/ecrire'] = () =>
        new Promise((repondre) => (ecrite = () => repondre([200, {}])));
      const w = await ouvrir({ ...AWA, jeton: jeton('un') });
      await suites();
      serveur.reponses['v2/connexion'] = () => [200, { ...AWA, jeton: jeton('deux') }];
      await w.connexion('DAH-1', '77', 'm');
      // Removed before the held answer is released, so that the writes it sets off get the
      // server's ordinary answer instead of waiting in turn.
      delete serveur.reponses['bd/ecrire'];
      ecrite();
      await suites();
      const [premiere, seconde] = fiches();
      // The uid alone would let the late answer attach the first record to the second sign-in. The
      // session must hold the id created with its own token.
      expect([w.session()?.sid, seconde?.jeton]).toEqual([seconde?.id, jeton('deux')]);
      // The first record is orphaned, so it is deleted, with the token that created it.
      expect(serveur.ecritures).toContainEqual(
        expect.objectContaining({ id: premiere!.id, type: 'delete', jeton: jeton('un') }),
      );
    });

    it('se retire quand la connexion est annulée, avant que le jeton soit rendu', async () => {
      let ecrite = () => undefined as void;
      serveur.reponses['bd/ecrire'] = () =>
        new Promise((repondre) => (ecrite = () => repondre([200, {}])));
      const w = await ouvrir();
      await suites();
      // The server notes a write when it arrives, so the id is known here while the answer is
      // still held back.
      const { id } = fiches()[0]!;
      const depart = w.deconnexion();
      // Lets the sign-out get under way before the creation is answered; released earlier, the two
      // would not overlap.
      await passer();
      delete serveur.reponses['bd/ecrire'];
      ecrite();
      await depart;
      expect(serveur.ecritures.at(-1)).toMatchObject({ id, type: 'delete', jeton: 'j-awa' });
      // The deletion has to come before the token is given back, since it is made with that same
      // token.
      expect(serveur.chemins().slice(-2)).toEqual(['bd/ecrire', 'auth/deconnexion']);
    });
  });

  it('déconnecté pendant que l’application était fermée, l’appareil dit pourquoi', async () => {
    localStorage.setItem('dunevarosi_code_rapide', '{"awa":{"h":"x"},"ibra":{"h":"y"}}');
    serveur.reponses['auth/moi'] = () => [401, { code: 'appareil-deconnecte' }];
    const w = await ouvrir({ ...AWA, sid: 's1' });
    // The reason comes from the renewal at start-up: the device was closed, so no stream event
    // could have told it.
    expect(w.finDeSession()).toBe('Cet appareil a été déconnecté de votre compte');
    expect(localStorage.getItem('dunevarosi_code_rapide')).toBe('{"ibra":{"h":"y"}}');
  });

  it('par où entrer se lit encore une fois la page rechargée, jusqu’à la prochaine connexion', async () => {
    const erreur = 'Vous êtes maintenant trésorier(e) : touchez « Mot de passe oublié »';
    serveur.reponses['auth/moi'] = () => [401, { code: 'nomination', erreur }];
    await ouvrir();
    const recharger = () => {
      // A new injector plays the reloaded page. Both storages are left as they are, so whatever
      // still shows afterwards was kept there.
      TestBed.resetTestingModule();
      return ouvrir(null);
    };
    const w = await recharger();
    expect([w.connecte(), w.finDeSession()]).toEqual([false, erreur]);
    serveur.reponses['v2/connexion'] = () => [200, { ...IBRA }];
    await w.connexion('DAH-7K3M', '701234567', 'x');
    await w.deconnexion();
    // The sign-in cleared the stored message. The sign-out gives no reason of its own, so a
    // message left behind would show here.
    expect((await recharger()).finDeSession()).toBeNull();
  });

  it('déjà entrée de nouveau par un autre onglet, elle y reste, et ne lit plus par où entrer', async () => {
    const jeton = (marque: string) => `x.${btoa(JSON.stringify({ s: marque }))}.x`;
    const w = await ouvrir({ ...AWA, jeton: jeton('un') });
    const neuve = { ...AWA, jeton: jeton('deux') };
    // Another tab has already signed in again: same uid, newer token. Storage is now ahead of what
    // this client holds in memory.
    localStorage.setItem(CLE, JSON.stringify(neuve));
    serveur.reponses['x'] = () => [401, { code: 'nomination', erreur: 'Choisissez-en un nouveau' }];
    await expect(w.appel('POST', '/api/x')).rejects.toMatchObject({ code: 'nomination' });
    // This tab closes because its own token was refused, but the newer session in storage is not
    // the one refused and stays.
    expect([w.connecte(), rangee(localStorage)]).toEqual([false, neuve]);
    // Elle se déconnecte là-bas.
    localStorage.removeItem(CLE);
    TestBed.resetTestingModule();
    // The message was not kept for the next page, because the person had already found the way in
    // through the other tab.
    expect((await ouvrir(null)).finDeSession()).toBeNull();
  });

  it('un compte supprimé ne laisse ni son numéro ni son groupe sur l’appareil', async () => {
    const w = await ouvrir({ ...AWA, sid: 's1' });
    localStorage.setItem('dunevarosi_code', 'DAH-7K3M');
    localStorage.setItem('dunevarosi_acces', '{"uid":"awa","identifiant":"701234567"}');
    w.noterMotifServeur('suppression');
    w.terminer('Votre session a été fermée');
    // The reason noted from the server wins over the general text passed to `terminer`.
    expect(w.finDeSession()).toBe('Ce compte a été supprimé');
    // The pattern is anchored at the end: it looks for keys ending in `_code` or `_acces`, and
    // would not notice one such as `dunevarosi_code_rapide`.
    expect(Object.keys(localStorage).filter((cle) => /_(code|acces)$/.test(cle))).toEqual([]);
  });

  it('dit pourquoi le serveur a fermé la session, si le renouvellement est refusé', async () => {
    const w = await ouvrir({ ...AWA, sid: 's1' });
    FausseSource.derniere.emettre('erreur', {
      code: 'auth/id-token-revoked',
      motif: 'suppression',
    });
    await passer();
    expect(w.connecte()).toBe(true); // renouvelé : le motif est oublié

    // From here renewal fails too, so the noted reason is used. It is `revocation`, from the
    // second event; the `suppression` of the first must not come back.
    serveur.reponses['auth/moi'] = () => [401, { code: 'auth/id-token-revoked' }];
    FausseSource.derniere.emettre('erreur', { code: 'auth/id-token-revoked', motif: 'revocation' });
    await passer();
    expect(w.finDeSession()).toBe('Votre mot de passe a changé : reconnectez-vous avec le nouveau');
  });
});
