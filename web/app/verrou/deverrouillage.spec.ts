/*
 * Checks how the lock screen reopens, first by code and then by a device key that cannot be
 * created. Each case prepares what the device remembers and what the server answers, shows the
 * lock, makes one attempt and reads the outcome through issue(). The services are the real ones;
 * only fetch and the browser's credential API are replaced.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FauxServeur, type Reponse } from '@commun/donnees/essais/faux-serveur';
import { type EntreeCode } from '@commun/regles/acces/verrou';
import { nouveauCode } from '@commun/regles/acces/ouvrir-verrou';
import { Deverrouillage } from './deverrouillage';
import { MemoireVerrou } from './memoire-verrou';
import { Verrou } from './verrou';
import { Verrouillage } from './verrouillage';

const AWA = { jeton: 'j', uid: 'awa', role: 'membre', groupeId: 'g' };
const BON = '2580';

let serveur: FauxServeur;
/** Ce que le serveur répond à chaque action du code ; sans réponse, le réseau manque. */
let reponses: Record<string, unknown>;
let entree: EntreeCode;
let memoire: MemoireVerrou;
let verrou: Verrou;

// Built once and shared: each case spreads it into a new object with its own essais. Its srv of 1
// is what the server's le is compared with, so le 1 confirms the code and le 2 means it changed
// elsewhere.
beforeAll(async () => void (entree = { ...(await nouveauCode(BON, 1)), srv: 1 }));
beforeEach(() => {
  localStorage.clear();
  localStorage.setItem('wonsara_session', JSON.stringify(AWA));
  serveur = new FauxServeur();
  serveur.reponses['code-verrou'] = ({ action }): Reponse => {
    const corps = reponses[action as string];
    // An action with no prepared answer behaves as a lost request, while a body such as '<html>'
    // still arrives with status 200, as a captive portal would send it.
    return corps === undefined ? null : [200, corps];
  };
  vi.stubGlobal('fetch', serveur.fetch);
  TestBed.configureTestingModule({
    providers: [provideRouter([{ path: 'connexion', children: [] }])],
  });
  memoire = TestBed.inject(MemoireVerrou);
  verrou = TestBed.inject(Verrou);
});
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
});

const fermer = () => {
  TestBed.inject(Verrouillage).afficher('awa', false);
  TestBed.tick();
};

/** Où en est la personne : entrée, renvoyée à son mot de passe, ou devant cette phrase. */
function issue(): string {
  // The session is tested first because being sent back to the password ends it, whatever the lock
  // screen shows.
  if (!TestBed.inject(ClientDonnees).session()) return 'mot de passe';
  return verrou.ecran() ? verrou.aide() : 'ouvert';
}

// For 'changé ailleurs', the typed code matches the device, but le 2 differs from srv 1, so the
// server is asked to verify it; restant 2 then gives the "changed on another device" sentence
// instead of the plain "wrong code" one. For the third wrong attempt, essais goes in at 2 and the
// next failure leaves no entry, hence the password.
it.each([
  { cas: 'connu ici, sans réseau', attendu: 'ouvert' },
  { cas: 'connu ici, derrière un portail', etat: '<html>', attendu: 'ouvert' },
  { cas: 'connu ici et du serveur', etat: { defini: true, le: 1 }, attendu: 'ouvert' },
  {
    cas: 'changé ailleurs',
    etat: { defini: true, le: 2 },
    verifier: { restant: 2 },
    attendu: 'Votre code a changé sur un autre appareil : saisissez le nouveau (encore 2 essais).',
  },
  { cas: 'faux, sans réseau', tape: '1470', attendu: 'Code incorrect — encore 2 essais.' },
  { cas: 'faux une troisième fois', tape: '1470', essais: 2, attendu: 'mot de passe' },
  {
    cas: 'neuf, pas encore appris ici',
    tape: '1470',
    verifier: { ok: true, le: 2 },
    attendu: 'ouvert',
  },
  {
    cas: 'bloqué par le serveur',
    tape: '1470',
    verifier: { bloque: true },
    attendu: 'mot de passe',
  },
  {
    cas: 'jamais vérifié ici, sans réseau',
    inconnu: true,
    attendu: /se vérifie en ligne la première fois/,
  },
  {
    cas: 'jamais vérifié ici, derrière un portail',
    inconnu: true,
    verifier: {},
    attendu: /en ligne/,
  },
  {
    cas: 'retiré du compte, sans rien d’autre ici',
    inconnu: true,
    verifier: { aucun: true },
    attendu: 'mot de passe',
  },
])('code $cas', async ({ tape = BON, essais = 0, inconnu, etat, verifier, attendu }) => {
  reponses = { etat, verifier };
  // The account has a code even when inconnu is set; that flag only leaves out the device's own
  // entry, which forces the check to go online.
  memoire.garderCompte('awa', { code: true });
  if (!inconnu) memoire.ecrireCode('awa', { ...entree, essais });
  fermer();
  await TestBed.inject(Deverrouillage).verifierCode(tape);
  if (typeof attendu === 'string') expect(issue()).toBe(attendu);
  else expect(issue()).toMatch(attendu);
  // Un bon code pardonne les faux d'avant ; trois faux l'effacent d'ici.
  if (issue() === 'ouvert') expect(memoire.codeDe('awa')?.essais).toBe(0);
  // Holds for the cases that never had an entry here too, since nothing may be left behind once
  // the password is required.
  if (issue() === 'mot de passe') expect(memoire.codeDe('awa')).toBeNull();
});

describe('quand l’appareil ne peut pas créer sa clé', () => {
  const creer = vi.fn();
  // Makes the browser look able to create a key, so that the failure comes from create() and not
  // from an earlier capability check.
  beforeEach(() => {
    vi.stubGlobal('PublicKeyCredential', class {});
    vi.stubGlobal('isSecureContext', true);
    Object.assign(navigator, { credentials: { create: creer } });
    localStorage.setItem('wonsara_bio_dispo', '1');
  });

  // The error name decides the path: NotAllowedError is a cancellation and keeps the lock screen
  // with a retry message, while NotSupportedError falls back to the code if the account has one,
  // otherwise to the password.
  it.each([
    {
      cas: 'le code prend le relais',
      code: true,
      erreur: 'NotSupportedError',
      attendu: /saisissez votre code/,
    },
    {
      cas: 'sans code, seul le mot de passe rouvre',
      code: false,
      erreur: 'NotSupportedError',
      attendu: /mot de passe/,
    },
    {
      cas: 'un refus de la personne laisse réessayer',
      code: false,
      erreur: 'NotAllowedError',
      attendu: /annulé/,
    },
  ])('$cas', async ({ code, erreur, attendu }) => {
    reponses = {};
    creer.mockRejectedValue(new DOMException('', erreur));
    // Biometrics are on for the account but no key is stored here, so deverrouiller() tries to
    // create one instead of asking for an existing one.
    memoire.garderCompte('awa', { bio: true, code });
    fermer();
    await TestBed.inject(Deverrouillage).deverrouiller();
    expect(issue()).toMatch(attendu);
  });
});
