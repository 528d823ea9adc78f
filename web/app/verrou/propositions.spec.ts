/*
 * Checks which security proposal appears after entering a space, by role, password login, device
 * reader and what the account already has. The real services run over a fake server, browser
 * storage and a stubbed key API. Each case opens a session, enters, lets the delay elapse and
 * reads the resulting signals as a short phrase.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { FauxServeur, type Reponse } from '@commun/donnees/essais/faux-serveur';
import { MemoireVerrou } from './memoire-verrou';
import { Propositions } from './propositions';
import { Verrou } from './verrou';

/**
 * The stubs read these three when called, so a case may still change them after `ouvrir` has
 * created the service.
 */
let lecteur: boolean;
let defini: boolean;
let provisoire: boolean;

beforeEach(() => {
  // Just these two are faked: the entry delay can be skipped, while the promises and the dynamic
  // import go on normally.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  localStorage.clear();
  sessionStorage.clear();
  [lecteur, defini, provisoire] = [false, false, false];
  const serveur = new FauxServeur();
  serveur.reponses['code-verrou'] = (): Reponse => [200, { defini }];
  serveur.reponses['v2/moi'] = (): Reponse => {
    return [200, { uid: 'awa', profil: { prenom: 'Awa', mdpProvisoire: provisoire } }];
  };
  vi.stubGlobal('fetch', serveur.fetch);
  const isUserVerifyingPlatformAuthenticatorAvailable = () => Promise.resolve(lecteur);
  // `clePossible` wants a function here, a secure context and `credentials` in the navigator; the
  // reader is then probed through the static method added below.
  vi.stubGlobal('PublicKeyCredential', class {});
  Object.assign(PublicKeyCredential, { isUserVerifyingPlatformAuthenticatorAvailable });
  vi.stubGlobal('isSecureContext', true);
  Object.assign(navigator, { credentials: {} });
});
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function ouvrir(role: string): Verrou {
  const session = { jeton: 'j', uid: 'awa', role, groupeId: 'g' };
  // Must be stored before `Verrou` is injected, so that the services find an open session when
  // they are created.
  localStorage.setItem('wonsara_session', JSON.stringify(session));
  return TestBed.inject(Verrou);
}

/** Entre dans l'espace et dit ce qui se montre alors. */
async function entrer(verrou: Verrou, parMdp = false): Promise<string> {
  if (parMdp) verrou.noterConnexionParMdp();
  verrou.entreeGestion();
  return montre(verrou);
}

async function montre(verrou: Verrou): Promise<string> {
  // Matches the 900 ms entry delay. The wait that follows covers the import and the requests,
  // which no timer controls; `decision` falls once they are done.
  await vi.advanceTimersByTimeAsync(900);
  await vi.waitFor(() => expect(verrou.decision()).toBe(false));
  if (verrou.choixCode()) return `code à ${verrou.choixMode()}`;
  const proposition = verrou.proposition();
  if (!proposition) return 'rien';
  return proposition.compte ? 'biométrie, ici aussi' : 'biométrie';
}

/**
 * Records biometrics for the account without writing a local key: the state of someone protected
 * on another device.
 */
const ailleurs = () => TestBed.inject(MemoireVerrou).garderCompte('awa', { bio: true });
const avecLecteur = () => void (lecteur = true);

it.each([
  { role: 'tresorier', parMdp: false, cas: 'sans lecteur', attendu: 'code à choisir' },
  {
    role: 'tresorier',
    parMdp: false,
    cas: 'avec lecteur',
    avant: avecLecteur,
    attendu: 'biométrie',
  },
  {
    role: 'tresorier',
    parMdp: true,
    cas: 'au code déjà choisi ailleurs',
    avant: () => void (defini = true),
    attendu: 'code à saisir',
  },
  {
    role: 'tresorier',
    parMdp: true,
    cas: 'au mot de passe provisoire',
    // A provisional password ends `proposer` before the reader is even probed, so a treasurer sees
    // nothing here.
    avant: () => void (provisoire = true),
    attendu: 'rien',
  },
  {
    role: 'superviseur',
    parMdp: true,
    cas: 'avec lecteur',
    avant: avecLecteur,
    attendu: 'biométrie',
  },
  { role: 'superviseur', parMdp: false, cas: 'avec lecteur', avant: avecLecteur, attendu: 'rien' },
  { role: 'membre', parMdp: true, cas: 'avec lecteur', avant: avecLecteur, attendu: 'rien' },
  {
    role: 'membre',
    parMdp: true,
    cas: 'qui a la biométrie ailleurs',
    avant: () => {
      avecLecteur();
      localStorage.setItem('wonsara_bio_dispo', '1');
      ailleurs();
    },
    attendu: 'biométrie, ici aussi',
  },
])(
  '$role $cas, mot de passe tapé : $parMdp → $attendu',
  async ({ role, parMdp, avant, attendu }) => {
    const verrou = ouvrir(role);
    avant?.();
    expect(await entrer(verrou, parMdp)).toBe(attendu);
  },
);

it('un responsable remet à plus tard dans cet onglet, sauf s’il retape son mot de passe', async () => {
  avecLecteur();
  const verrou = ouvrir('admin');
  expect(await entrer(verrou)).toBe('biométrie');
  // Closing marks the postponement in session storage. The next entry without a password stays
  // silent; the one after it, with a password, ignores that mark.
  TestBed.inject(Propositions).fermerProposition();
  expect(await entrer(verrou)).toBe('rien');
  expect(await entrer(verrou, true)).toBe('biométrie');
  // For a manager, refusing biometrics leads to the code choice, which opens after a server
  // request, hence the wait.
  TestBed.inject(Propositions).refuserTout();
  await vi.waitFor(() => expect(verrou.choixCode()).toBe(true));
  expect(verrou.codeObligatoire()).toBe(true);
});

it('un membre responsable ailleurs doit aussi une sécurité', async () => {
  const verrou = ouvrir('membre');
  // A plain member entering without a password schedules no decision. The link to another group
  // then turns on `gestion`, and with no reader available the code is requested.
  expect(await entrer(verrou)).toBe('rien');
  verrou.noterLienResponsable(true);
  expect(await montre(verrou)).toBe('code à choisir');
});

it('« Non merci » ne se redemande plus sur cet appareil', async () => {
  avecLecteur();
  const verrou = ouvrir('superviseur');
  // A supervisor is not bound to a security, so the refusal is stored for this account and holds
  // even after a new password login.
  expect(await entrer(verrou, true)).toBe('biométrie');
  TestBed.inject(Propositions).refuserTout();
  expect(await entrer(verrou, true)).toBe('rien');
});
