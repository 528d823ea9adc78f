/*
 * Checks how ReglagesCompte carries sound, animation, vibration and lock settings between this
 * device and the account. The real client runs against a fake server, except for its
 * subscriptions: ouvrir replaces them so that livrer can push the account document by hand. That
 * makes ouvrir a precondition of livrer. aLEnvoi chooses the answer to settings writes, envoyes
 * reads back what was sent, and passer moves the fake clock.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FauxServeur, type Reponse } from '@commun/donnees/essais/faux-serveur';
import type { Champs, DocumentBrut, OperationEcriture } from '@commun/regles/documents';
import { lireReglages } from '@commun/regles/acces/regles-compte';
import { Animations } from '../../plateforme/animations';
import { Sons } from '../../plateforme/sons/sons';
import { Vibration } from '../../plateforme/vibration';
import { EtatVerrou } from '../etat-verrou';
import { ReglagesCompte } from './reglages-compte';

const AWA = { jeton: 'j', uid: 'awa', role: 'membre', groupeId: 'g' } as const;
const CLE_ATTENTE = 'wonsara_reglages_attente';

let serveur: FauxServeur;
/** Le document du compte, tel que le serveur le livre. */
let livrer: (data: Champs | null) => void;

/**
 * The first tick runs the effects that start work, the advance lets timers and promises finish,
 * and the second tick applies the signals they changed.
 */
const passer = async (ms = 0) => {
  TestBed.tick();
  await vi.advanceTimersByTimeAsync(ms);
  TestBed.tick();
};

function ouvrir() {
  const k = TestBed.inject(ClientDonnees);
  // Only the settings subscription is captured; for other collections the callback is never
  // called, so nothing arrives by itself.
  vi.spyOn(k, 'abonner').mockImplementation((spec, sur) => {
    if (spec.collection === 'reglagesCompte') {
      livrer = (data) => {
        const recu: DocumentBrut = { id: 'awa', exists: !!data, data: data ?? {} };
        (sur as (doc: DocumentBrut) => void)(recu);
        TestBed.tick();
      };
    }
    return () => undefined;
  });
  const reglages = TestBed.inject(ReglagesCompte);
  TestBed.tick();
  return { k, reglages, sons: TestBed.inject(Sons) };
}

/** Le client écrit aussi, de lui-même, la fiche de cet appareil. */
function aLEnvoi(repondre: () => Reponse | Promise<Reponse>): void {
  // The first operation of the batch tells whose write it is. Writes to other collections succeed
  // at once, so a test's failure answer touches the settings alone.
  serveur.reponses['bd/ecrire'] = ({ ops }) =>
    (ops as OperationEcriture[])[0]?.collection === 'reglagesCompte' ? repondre() : [200, {}];
}

/**
 * Refused writes count too: the 403 test below expects one.
 */
const envoyes = () =>
  serveur.ecritures
    .filter((op) => op.collection === 'reglagesCompte')
    .map(({ id, data }) => [id, lireReglages(data)]);

beforeEach(() => {
  // Only the listed functions are faked; other schedulers, such as setImmediate, stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
  localStorage.clear();
  // Stored before ouvrir injects the client, so that the test starts signed in as awa.
  localStorage.setItem('wonsara_session', JSON.stringify(AWA));
  serveur = new FauxServeur();
  vi.stubGlobal('fetch', serveur.fetch);
});
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

/**
 * Sound starts on in these tests, so a single basculer leads from on to off.
 */
const on = { actif: true, type: 'declic' };
const off = { actif: false, type: 'declic' };

it('applique ce que dit le compte, sans le lui renvoyer', async () => {
  const { sons } = ouvrir();
  livrer({ son: { actif: false, type: 'bip' }, anim: { actif: true, style: 'inconnu' } });
  await passer(10);
  expect([sons.actif(), sons.type(), localStorage.getItem('dunevarosi_son')]).toEqual([
    false,
    'bip',
    'off',
  ]);
  // The unknown style 'inconnu' is not applied: the style reads 'fluide'.
  expect(TestBed.inject(Animations).style()).toBe('fluide');
  expect(envoyes()).toEqual([]);
});

it('hors ligne, un changement attend ; il part au démarrage suivant', async () => {
  // A null answer stands for a request that got no response.
  aLEnvoi(() => null);
  ouvrir().sons.basculer();
  await passer(10);
  const garde = localStorage.getItem(CLE_ATTENTE);
  expect(JSON.parse(garde!)).toEqual({ uid: 'awa', r: { son: off } });

  // Plays a restart: the services are created anew while localStorage survives. The new fake
  // server also starts with no recorded writes, so envoyes shows only what the second start sends.
  TestBed.resetTestingModule();
  serveur = new FauxServeur();
  vi.stubGlobal('fetch', serveur.fetch);
  const { sons } = ouvrir();
  livrer({ son: on });
  // The account still says on, but the change kept from the previous run wins, and is then sent.
  expect(sons.actif()).toBe(false);
  await passer(10);
  expect(envoyes()).toEqual([['awa', { son: off }]]);
  expect(localStorage.getItem(CLE_ATTENTE)).toBeNull();
});

it('un changement fait avant que ce code soit là part aussi, et le compte ne le défait pas', async () => {
  // These four changes happen before ouvrir creates ReglagesCompte, so it has to find them
  // afterwards. They leave together in one write.
  TestBed.inject(Sons).basculer();
  TestBed.inject(Animations).choisir('discrete');
  TestBed.inject(Vibration).basculer();
  TestBed.inject(EtatVerrou).surBio(true);
  const { sons } = ouvrir();
  livrer({ son: on, anim: { actif: true, style: 'fluide' }, vibration: true, bio: false });
  expect([
    sons.actif(),
    TestBed.inject(Animations).style(),
    TestBed.inject(Vibration).actif(),
  ]).toEqual([false, 'discrete', false]);
  await passer(10);
  const anim = { actif: true, style: 'discrete' };
  expect(envoyes()).toEqual([['awa', { son: off, anim, vibration: false, bio: true }]]);
  expect(localStorage.getItem(CLE_ATTENTE)).toBeNull();
});

describe('pendant les 5 s qui suivent une écriture', () => {
  it('l’état d’avant, reçu en retard, ne défait pas le changement', async () => {
    const { sons } = ouvrir();
    livrer({ son: on });
    sons.basculer();
    await passer(10);
    // Same content as before the change: within the delay it is taken for a late copy and ignored.
    livrer({ son: on });
    expect(sons.actif()).toBe(false);
    // This is the echo of our own write. Once it has come, the next on can only be a newer change,
    // so it applies without waiting for the end of the 5 s.
    livrer({ son: off });
    livrer({ son: on });
    expect(sons.actif()).toBe(true);
  });

  it('un autre appareil a le dernier mot, au plus tard à la fin du délai', async () => {
    const { sons } = ouvrir();
    sons.basculer();
    await passer(10);
    livrer({ son: on });
    // The clock stands at 10 + 4,900 = 4,910 ms, still inside the 5 s; the next 200 ms bring it to
    // 5,110 ms, and the state received earlier applies.
    await passer(4_900);
    expect(sons.actif()).toBe(false);
    await passer(200);
    expect(sons.actif()).toBe(true);
  });

  it('il l’a tout de suite quand l’écho est déjà venu, avant la réponse', async () => {
    const { sons } = ouvrir();
    livrer({ son: on });
    // Delivering from inside the answer places the echo before the response to the write.
    aLEnvoi(() => {
      livrer({ son: off });
      return [200, {}];
    });
    sons.basculer();
    await passer(10);
    livrer({ son: on });
    expect(sons.actif()).toBe(true);
  });
});

it('un second changement pendant l’envoi part juste après', async () => {
  const { sons } = ouvrir();
  sons.basculer();
  // Called before the first write is answered, it must not alter that write: the first carries
  // off, the second carries the sound on again with 'verre'.
  sons.choisir('verre');
  await passer(10);
  expect(envoyes()).toEqual([
    ['awa', { son: off }],
    ['awa', { son: { actif: true, type: 'verre' } }],
  ]);
});

it('une requête perdue se refait, même si l’application n’a jamais été hors ligne', async () => {
  let essais = 0;
  aLEnvoi(() => (++essais === 1 ? null : [200, {}]));
  const { k, sons } = ouvrir();
  sons.basculer();
  await passer(10);
  // One lost request does not make the client count as offline, so the retry cannot depend on a
  // return online.
  expect([k.horsLigne(), essais]).toEqual([false, 1]);
  await passer(3_000);
  expect([essais, localStorage.getItem(CLE_ATTENTE)]).toEqual([2, null]);
});

it('un changement refusé par le serveur n’est pas retenté', async () => {
  aLEnvoi(() => [403, { code: 'permission-denied' }]);
  const { sons } = ouvrir();
  sons.basculer();
  // A full minute leaves ample time for a retry, yet one write is expected. The pending entry is
  // gone and the sound stays off here.
  await passer(60_000);
  expect([envoyes().length, localStorage.getItem(CLE_ATTENTE), sons.actif()]).toEqual([
    1,
    null,
    false,
  ]);
});

it('un envoi qui finit après un changement de compte n’emporte pas celui du suivant', async () => {
  const { k, sons } = ouvrir();
  let repondre: (reponse: Reponse) => void = () => undefined;
  // The promise stays open until repondre is called, which holds awa's write in flight while the
  // account changes.
  aLEnvoi(() => new Promise((finir) => (repondre = finir)));
  sons.basculer();
  await passer();
  await k.adopter({ ...AWA, uid: 'ibra' });
  await passer();
  // The sound was left off by awa's change, so two toggles go through on and back to off, the
  // value expected for ibra.
  sons.basculer();
  sons.basculer();
  await passer();
  aLEnvoi(() => [200, {}]);
  repondre([200, {}]);
  await passer(10);
  expect(envoyes()).toEqual([
    ['awa', { son: off }],
    ['ibra', { son: off }],
  ]);
});

describe('la sécurité de l’appareil', () => {
  const poser = (cle: string, entree: Champs) =>
    localStorage.setItem(cle, JSON.stringify({ awa: entree }));

  it('déclare au compte la clé biométrique d’ici', async () => {
    poser('dunevarosi_verrou', { id: 'x', le: 1 });
    ouvrir();
    livrer(null);
    await passer(10);
    // The account has no document yet; the key stored here is enough to send bio as true.
    expect(envoyes()).toEqual([['awa', { bio: true }]]);
  });

  it('oublie la clé et le code retirés du compte', () => {
    poser('dunevarosi_verrou', { id: 'x', le: 1 });
    // The code known here carries srv 1000 and the account's removal is dated 2000, so the removal
    // is the later of the two.
    poser('dunevarosi_code_rapide', { le: 1, srv: 1000 });
    ouvrir();
    livrer({ bio: false, code: { defini: false, retire: true, le: 2000 } });
    // Only awa's entry goes: the stored map remains, empty.
    expect(localStorage.getItem('dunevarosi_verrou')).toBe('{}');
    expect(localStorage.getItem('dunevarosi_code_rapide')).toBe('{}');
  });
});

// Each case gives an event and a total time. The wait must still be pending 100 ms before that
// total: for the last case, at 1,460 ms, then over at 1,560 ms, either side of 1.5 s.
it.each([
  ['dès que les réglages arrivent', () => livrer(null), 100],
  ['dès que le compte change', (k: ClientDonnees) => k.terminer(null), 100],
  ['après 1,5 s sans nouvelles', () => undefined, 1_560],
])('n’attend les réglages que jusque-là : %s', async (_cas, evenement, ms) => {
  const { k, reglages } = ouvrir();
  let prets = false;
  void reglages.prets().then(() => (prets = true));
  await passer(ms - 100);
  expect(prets).toBe(false);
  evenement(k);
  await passer(100);
  expect(prets).toBe(true);
});
