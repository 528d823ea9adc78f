/*
 * Exercises NotificationsPush against a fake client whose writes land in an in-memory map, so each
 * test can compare the stored addresses and diagnostics with the returned step. One group stubs
 * the native bridge, the other a browser with a service worker and a permission prompt. The stubs
 * must be in place before creer(), because the service looks for the native plugin in its
 * constructor. The session signal and the set of cleanups are shared by all tests; beforeEach
 * signs the same person in again and empties the storage.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Menage } from '@commun/donnees/compte';
import type { Greffons } from '@commun/donnees/pont-natif';
import type { Session } from '@commun/donnees/session';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import { NotificationsPush } from './notifs-push';

const AWA: Session = { jeton: 'j', uid: 'awa', role: 'membre', groupeId: 'g1' };

describe('NotificationsPush', () => {
  /** Les documents du serveur, par « collection/id ». */
  let documents: Map<string, Champs>;
  const session = signal<Session | null>(null);
  // The service adds its departure cleanup here when built and removes it when destroyed, so
  // resetting TestBed keeps one test's cleanup out of the next.
  const menages = new Set<Menage>();
  const ecrire = (ops: OperationEcriture[]) => {
    for (const { collection, id, type, data = {} } of ops) {
      // A set replaces the whole document, with no merging of fields.
      if (type === 'delete') documents.delete(`${collection}/${id}`);
      else documents.set(`${collection}/${id}`, data);
    }
    return Promise.resolve();
  };
  const appel = () => Promise.resolve({ cle: 'BAEC' });
  const navigate = vi.fn();

  const adresses = () => [...documents.keys()].filter((cle) => cle.startsWith('jetonsPush/'));
  const etapeNotee = () => documents.get('diagnosticsPush/awa')?.['etape'];
  /** La personne quitte son compte : sa session part, puis le ménage se fait. */
  const partir = async () => {
    // The session must go first: the service's cleanup stops before unsubscribing the device if it
    // finds someone signed in.
    session.set(null);
    for (const menage of menages) await menage(AWA, ecrire);
  };

  const creer = () => TestBed.inject(NotificationsPush);

  beforeEach(() => {
    localStorage.clear();
    documents = new Map();
    session.set(AWA);
    const client = { session, menages, ecrire, appel, idAppareil: () => 'telephone' };
    TestBed.configureTestingModule({
      providers: [
        { provide: ClientDonnees, useValue: client },
        { provide: Router, useValue: { navigate } },
      ],
    });
  });
  afterEach(() => {
    TestBed.resetTestingModule();
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });

  describe('dans la coque native', () => {
    // Listeners the service has registered, by event name; a test calls one to play the phone's
    // part.
    let annoncer: Record<string, (valeur: never) => void>;
    /** Ce que le téléphone répond quand l'application s'inscrit. */
    let repondre: () => void;

    // A plugin passed in replaces the default of the same name whole: with EtatPush: {} there is
    // no pret, so registration ends at 'firebase-absent'.
    function poserCoque(greffons: Greffons = {}): void {
      annoncer = {};
      const Notifications: Greffons['Notifications'] = {
        verifier: () => Promise.resolve({ receive: 'granted' }),
        ecouter: (nom, action) => {
          annoncer[nom] = action;
          // Removing the entry lets a test see which listeners are still registered.
          return { remove: () => delete annoncer[nom] };
        },
        // The answer is announced before this promise resolves, so the service has to be listening
        // before it calls inscrire.
        inscrire: () => Promise.resolve(repondre()),
      };
      const EtatPush = { pret: () => Promise.resolve({ pret: true }) };
      vi.stubGlobal('pontNatif', {
        natif: () => true,
        plateforme: () => 'android',
        greffons: { Notifications, EtatPush, ...greffons },
      });
    }
    // Looks the listener up when called, not when built, since poserCoque replaces annoncer and
    // the listener is registered later.
    const donner = (value: string) => () => annoncer['registration']?.({ value } as never);

    it('garde une seule adresse par téléphone, la dernière donnée', async () => {
      poserCoque();
      const push = creer();
      // The native permission is known only after verifier has answered; before that, inscrire
      // would stop at 'permission-default'.
      await push.pret;
      for (const jeton of ['premier', 'second']) {
        repondre = donner(jeton);
        expect(await push.inscrire('awa', 'g1')).toEqual({ ok: true, etape: 'ok', erreur: null });
        const token = `{"natif":"android","jeton":"${jeton}"}`;
        // The document id is a hash of the token, so 'second' creates a new document; the count
        // stays at 1 because the service deletes the id it remembered for 'premier'.
        expect(adresses()).toHaveLength(1);
        expect(documents.get(adresses()[0]!)).toMatchObject({
          token,
          uid: 'awa',
          membreId: 'awa',
          groupeId: 'g1',
          appareilId: 'telephone',
          natif: 'android',
          installee: true,
        });
      }
      // Les écoutes d'une inscription finissent avec elle.
      expect(Object.keys(annoncer)).toEqual(['pushNotificationActionPerformed']);
      await partir();
      expect(adresses()).toEqual([]);
    });

    it.each([
      {
        cas: 'service absent du téléphone',
        greffons: { EtatPush: {} },
        attendu: ['firebase-absent', null],
      },
      { cas: 'adresse vide', repondre: donner(''), attendu: ['jeton-vide', null] },
      {
        cas: 'refus du système',
        repondre: () =>
          annoncer['registrationError']?.({ error: 'SERVICE_NOT_AVAILABLE' } as never),
        attendu: ['erreur', 'SERVICE_NOT_AVAILABLE'],
      },
      { cas: 'aucune réponse', repondre: () => undefined, attendu: ['erreur', 'jeton-delai'] },
    ])('$cas : rien n’est inscrit, et le serveur sait pourquoi', async (essai) => {
      // Installed before inscrire starts, so that its timeout runs on the fake clock.
      vi.useFakeTimers();
      poserCoque(essai.greffons);
      // The fallback serves the case that fails before the phone is asked for an address.
      repondre = essai.repondre ?? donner('jamais demandé');
      const push = creer();
      await push.pret;
      const inscription = push.inscrire('awa');
      // In the case with no answer only the timeout can end the wait, giving 'jeton-delai'; the
      // async form also lets pending promises run between timers.
      await vi.advanceTimersByTimeAsync(20_000);
      const [etape, erreur] = essai.attendu;
      expect(await inscription).toEqual({ ok: false, etape, erreur });
      expect([adresses(), etapeNotee()]).toEqual([[], etape]);
      expect(push.bandeau()?.mode).toBe('reessayer');
    });

    it('un rappel touché s’ouvre ; un identifiant douteux, non', () => {
      poserCoque();
      creer();
      // Only the last value passes the service's check, so the four taps lead to a single
      // navigation.
      for (const rappel of ['abc', 'a/../../g', undefined, 'rappel_12']) {
        annoncer['pushNotificationActionPerformed']?.({
          notification: { data: { rappel } },
        } as never);
      }
      expect(navigate.mock.calls).toEqual([[['/rappel', 'rappel_12']]]);
    });
  });

  describe('dans un navigateur', () => {
    // The token is this object as JSON, which drops the unsubscribe function; changing the
    // endpoint, the keys or their order changes the hash expected below.
    const abonnement = {
      endpoint: 'https://push.example/1',
      keys: { auth: 'a' },
      unsubscribe: () => Promise.resolve((abonne = null)),
    };
    // SHA-256 du texte de l'abonnement, calculé par OpenSSL.
    const id = 'jetonsPush/8f8a3a375800483c6d6fd07b4e6e8b2c80b60c85462aaa108f11f7502fd0de59';
    // The fake browser's current subscription: subscribe fills it, unsubscribe sets it back to
    // null.
    let abonne: object | null;
    const subscribe = vi.fn<(options: { applicationServerKey: Uint8Array }) => Promise<object>>(
      () => Promise.resolve((abonne = abonnement)),
    );

    function poserNavigateur(inscrit = true): void {
      abonne = null;
      const inscription = {
        pushManager: { getSubscription: () => Promise.resolve(abonne), subscribe },
      };
      const serviceWorker = {
        ready: Promise.resolve(inscription),
        getRegistration: () => Promise.resolve(inscrit ? inscription : undefined),
      };
      // The stub replaces navigator entirely, so the real values are read first and carried over;
      // inscrire slices userAgent.
      const { userAgent, platform } = navigator;
      vi.stubGlobal('navigator', { userAgent, platform, serviceWorker });
      // An empty class is enough, as the service's obstacle check only tests that the name exists.
      vi.stubGlobal('PushManager', class {});
      const notification = {
        permission: 'default',
        // Changes the stub itself, so the service reads 'granted' when it looks at
        // Notification.permission again.
        requestPermission: () => Promise.resolve((notification.permission = 'granted')),
      };
      vi.stubGlobal('Notification', notification);
    }

    it('s’inscrit, se coupe, se rétablit, et s’efface au départ sans se dire coupé', async () => {
      poserNavigateur();
      const push = creer();
      expect(push.bandeau()?.mode).toBe('activer');
      expect(await push.activer('awa', 'g1')).toMatchObject({ ok: true });
      // The key served as text by the client must reach the browser as bytes.
      expect([...subscribe.mock.lastCall![0].applicationServerKey]).toEqual([4, 1, 2]);
      expect([adresses(), push.actives('awa')]).toEqual([[id], true]);

      await push.couper('awa');
      expect([adresses(), push.actives('awa')]).toEqual([[], false]);
      // Refused by the mark that couper left in storage; the next activer clears that mark before
      // registering.
      expect(await push.inscrire('awa')).toMatchObject({ etape: 'coupees' });

      await push.activer('awa');
      expect([adresses(), push.actives('awa')]).toEqual([[id], true]);
      await partir();
      // Leaving deletes the address but sets no mark, so the account does not count as switched
      // off here.
      expect([adresses(), push.coupees('awa'), push.inscription()]).toEqual([[], false, null]);
      expect(abonne, 'parti hors ligne, l’appareil ne recevrait plus rien').toBeNull();
      expect(await push.inscrire('awa')).toMatchObject({ etape: 'session' });
    });

    it('n’inscrit pas une personne partie pendant que le navigateur répond', async () => {
      poserNavigateur();
      const push = creer();
      // Grants the permission beforehand, so inscrire gets past its checks and is waiting on the
      // browser when the person leaves.
      await push.demander();
      const inscription = push.inscrire('awa');
      await partir();
      expect(await inscription).toMatchObject({ etape: 'session' });
      // Neither an address nor a diagnostic is written: the session is checked again before each
      // of the two writes.
      expect([...documents]).toEqual([]);
    });

    it('sur une machine locale sans travailleur de service, n’insiste pas', async () => {
      poserNavigateur(false);
      const push = creer();
      expect(await push.activer('awa')).toMatchObject({ etape: 'serveur-local' });
      // The 'serveur-local' step is kept in the service but not sent as a diagnostic, hence the
      // empty map.
      expect([[...documents], push.bandeau()]).toEqual([[], null]);
    });
  });
});
