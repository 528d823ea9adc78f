/*
 * Drives the page through its rendered DOM, with a fake ClientDonnees standing in for the server.
 * Each `appel` is recorded in `demandes`, then answered by the `reponses` entry named after its
 * `action`, so a test scripts a refusal or a delay by replacing one entry. Entries replaced before
 * `ouvrir` also affect the calls made on opening. Timers are fake: nothing that waits moves on
 * until `passer` advances them.
 */
import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { ActivatedRoute, Router, convertToParamMap, provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { TextesApp } from '@commun/donnees/textes-app';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { texteApp } from '@commun/regles/application/textes-app';
import { Acces } from '../../partage/acces';
import { MdpOublie } from './mdp-oublie';

type Corps = Record<string, unknown>;
const REF = 'abcdefghij';
/**
 * 10 characters, a dot and 20 more make 31. The page must accept this shape through
 * `cleReinitValide`, otherwise a right code would be reported as wrong.
 */
const JETON = `${REF}.${'x'.repeat(20)}`;

let reponses: Record<string, (corps: Corps) => unknown>;
let demandes: Corps[];
let ecran: ComponentFixture<MdpOublie>;
let naviguer: ReturnType<typeof vi.spyOn>;

let vue: EcranMonte;
const actions = () => demandes.map((d) => d['action']);

beforeEach(() => {
  Element.prototype.scrollIntoView = () => undefined;
  // Installed before the component exists, so that the timeout of the account check is a fake one
  // too.
  vi.useFakeTimers();
  demandes = [];
  reponses = {
    canaux: () => ({ whatsapp: true, turnstile: '' }),
    existe: () => ({ groupe: true, existe: true }),
    demander: () => ({ ok: true, code: true, ref: REF }),
    'verifier-code': () => ({ comptes: [], jeton: JETON }),
    verifier: () => ({ prenom: 'Awa' }),
    changer: () => ({ code: 'DAH-7K3M', identifiant: '701234567' }),
  };
  const client = {
    session: signal(null),
    horsLigne: signal(false),
    idAppareil: () => 'le sien',
    // An entry may return a value, a pending promise or a rejection, and each reaches the page as
    // such. An action with no entry resolves to undefined.
    appel: async (_m: string, _c: string, corps: Corps) => {
      demandes.push(corps);
      return Promise.resolve(reponses[String(corps['action'])]?.(corps));
    },
  };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ActivatedRoute, useValue: { snapshot: { queryParamMap: convertToParamMap({}) } } },
      { provide: ClientDonnees, useValue: client },
      { provide: TextesApp, useValue: { t: (cle: string) => texteApp(cle) } },
    ],
  });
  // Navigation is stubbed, so a test can look at the request without any route being declared.
  naviguer = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The page reads the typed sign-in and the route data in its constructor, so both must be set
 * before `createComponent`. The closing 700 ms equal the pause before the account check, which has
 * therefore been sent on return, except on a first connection, where there is none.
 */
async function ouvrir(identifiant = 'awa@exemple.sn', premiere = false): Promise<void> {
  TestBed.inject(Acces).saisieConnexion.set({ code: 'DAH-7K3M', identifiant });
  TestBed.inject(ActivatedRoute).snapshot.data = { premiere };
  ecran = TestBed.createComponent(MdpOublie);
  vue = new EcranMonte(ecran);
  // The page finds its fields with `document.getElementById`, and an element can only take focus
  // once attached to the document.
  document.body.append(vue.hote);
  await passer(700);
}

/**
 * The first pass runs effects and so starts their timers, and the second renders what the timers
 * and promises changed. Even with 0 ms, the await lets settled promises go through.
 */
async function passer(ms = 0): Promise<void> {
  ecran.detectChanges();
  await vi.advanceTimersByTimeAsync(ms);
  ecran.detectChanges();
}

/**
 * Does not wait for the account check: a test that needs its answer must then call `passer(700)`.
 */
async function taper(id: string, valeur: string): Promise<void> {
  vue.taper({ [id]: valeur });
  await passer();
}

/**
 * A missing label makes the click throw, so each call also proves that the button is there.
 */
async function toucher(libelle: string): Promise<void> {
  vue.bouton(libelle)!.click();
  await passer();
}

// The second number loses its prefix, which goes to the country choice. `awa.fall` has no @ and no
// digit, below the 6 needed for a number, so it is dropped and the e-mail field stays empty.
it.each([
  ['77 123 45 67', 'oubTel', '77 123 45 67'],
  ['+33 6 12 34 56 78', 'oubTel', '6 12 34 56 78'],
  ['awa@exemple.sn', 'oubEmail', 'awa@exemple.sn'],
  ['awa.fall', 'oubEmail', ''],
])('repart de « %s », tapé à la connexion', async (identifiant, id, valeur) => {
  await ouvrir(identifiant);
  expect(vue.champ(id).value).toBe(valeur);
});

it('un numéro d’Italie que l’appareil a retenu sans son pays reste entier : il suffit de choisir le pays', async () => {
  await ouvrir('351 234 5678');
  const pays = vue.hote.querySelector('select')!;
  pays.value = '39';
  pays.dispatchEvent(new Event('change'));
  // Choosing the country changes `saisie` and restarts the check, so the 700 ms must pass again
  // before the new prefix is sent.
  await passer(700);
  const demande = { indicatif: '39', tel: '351 234 5678' };
  expect(vue.champ('oubTel').value).toBe(demande.tel);
  expect(demandes.at(-1)).toMatchObject({ action: 'existe', ...demande });
});

it('seule la dernière vérification du compte compte, et une panne laisse demander', async () => {
  // Holds one resolver per check, in order of departure: index 0 for the first address, 1 for the
  // second. The test can then answer them in reverse.
  const repondre: ((existe: boolean) => void)[] = [];
  reponses['existe'] = () =>
    new Promise((fini) => repondre.push((existe) => fini({ groupe: true, existe })));
  await ouvrir();
  expect(vue.dit()).toContain('Vérification du compte…');
  await taper('oubEmail', 'khady@exemple.sn');
  await passer(700);
  repondre[1]?.(false);
  await passer();
  // This late "yes" belongs to the first address. The effect's cleanup has already set its
  // `derniere` to false, so it must not replace the "no" just shown.
  repondre[0]?.(true);
  await passer();
  expect(vue.dit()).toContain("Cet e-mail n'est enregistré dans aucun compte");
  expect(vue.dit()).not.toContain('Recevoir le code');

  // A failed check becomes 'libre', which `pret` accepts as well as 'oui', so the button comes
  // back.
  reponses['existe'] = () => Promise.reject(new ErreurApi('reseau', 'Pas de connexion internet'));
  await taper('oubEmail', 'awa@exemple.sn');
  await passer(700);
  expect(vue.dit()).toContain('Recevoir le code');
});

it('un code faux ne repart pas tout seul, le bouton le renvoie', async () => {
  await ouvrir();
  reponses['verifier-code'] = () => Promise.reject(new ErreurApi('code-faux', 'Code incorrect'));
  await toucher('Recevoir le code');
  await taper('oubOtp', '123 456');
  expect([vue.champ('oubOtp').value, vue.dit()]).toEqual([
    '123456',
    expect.stringContaining('incorrect'),
  ]);
  // Deleting a digit and typing the same code again must not send it either, so the count stays at
  // 1 until the button is pressed.
  await taper('oubOtp', '12345');
  await taper('oubOtp', '123456');
  const essais = () => actions().filter((a) => a === 'verifier-code').length;
  expect(essais()).toBe(1);
  await toucher('Valider le code');
  expect(essais()).toBe(2);
});

it('le retour du téléphone ramène du code à la demande, puis quitte la page', async () => {
  await ouvrir();
  await toucher('Recevoir le code');
  // `dispatchEvent` returns false once a listener has cancelled the event, so true here means that
  // the page took the return for itself. Without `cancelable` it could never tell.
  const retour = () => !dispatchEvent(new Event('wonsara:retour', { cancelable: true }));
  expect(retour()).toBe(true);
  await passer();
  expect(vue.champ('oubEmail').value).toBe('awa@exemple.sn');
  expect(retour()).toBe(false);
});

it('un code juste dont la suite s’est perdue demande un nouveau code', async () => {
  await ouvrir();
  // `verifier-code` still succeeds, and only the reading of the account that follows it fails. The
  // code is already forgotten by then, so the next tries send nothing and the count stays at 1.
  reponses['verifier'] = () => Promise.reject(new ErreurApi('reseau', 'Pas de connexion internet'));
  await toucher('Recevoir le code');
  await taper('oubOtp', '123456');
  expect(vue.dit()).toContain('Le serveur ne répond pas');
  await taper('oubOtp', '123456');
  await toucher('Valider le code');
  expect(vue.dit()).toContain('demandez un nouveau code');
  expect(actions().filter((a) => a === 'verifier-code')).toHaveLength(1);
});

it('plusieurs comptes : la personne choisit le sien, puis entre avec son mot de passe', async () => {
  // The tokens differ only by their last character, 0 or 1, which shows below that the one sent
  // belongs to the account touched.
  const comptes = ['Awa Fall', 'Modou Fall'].map((prenom, i) => {
    return { jeton: `${JETON}${i}`, prenom, identifiant: '701234567' };
  });
  reponses['verifier-code'] = () => ({ comptes });
  await ouvrir();
  await toucher('Recevoir le code');
  await taper('oubOtp', '123456');
  await toucher('Modou');
  for (const id of ['nmNouv', 'nmConf']) await taper(id, 'tabaski-21');
  await toucher('Enregistrer');
  // The chosen account came with its own token and details, so nothing more is read before the
  // password step.
  expect(actions()).not.toContain('verifier');
  expect(demandes.at(-1)).toMatchObject({
    action: 'changer',
    jeton: `${JETON}1`,
    mdp: 'tabaski-21',
  });
  const [code, identifiant] = ['DAH-7K3M', '701234567'];
  const attendu = { code, identifiant, mdp: 'tabaski-21', auto: true };
  expect(TestBed.inject(Acces).prefill()).toEqual(attendu);
});

it('un jeton anti-robot ne sert qu’à une demande', async () => {
  const rendre: ((jeton: string) => void)[] = [];
  const turnstile = {
    render: (_: unknown, options: Record<string, (jeton: string) => void>) => {
      // Keeps the callback given to the widget, so the test decides when the token arrives. Until
      // then the button shows the verification label.
      rendre.push((jeton) => options['callback']?.(jeton));
      return 'w1';
    },
    reset: vi.fn(),
    remove: vi.fn(),
  };
  vi.stubGlobal('turnstile', turnstile);
  reponses['canaux'] = () => ({ whatsapp: true, turnstile: 'cle' });
  await ouvrir();
  expect(vue.dit()).toContain('Vérification…');
  rendre[0]?.('jeton-1');
  await passer();
  await toucher('Recevoir le code');
  const envoi = { action: 'demander', turnstile: 'jeton-1', appareilId: 'le sien' };
  expect(demandes.at(-1)).toMatchObject(envoi);
  await passer(30_000);
  expect(turnstile.reset).toHaveBeenCalled();
  await toucher('Renvoyer un code');
  // The first request used up jeton-1 and no other has been handed over, so the second press must
  // send nothing.
  expect(actions().filter((a) => a === 'demander')).toHaveLength(1);
});

// The code goes along in the address, so that the sign-in page can take it up.
it('sans WhatsApp, la première connexion rend la main à la page de connexion', async () => {
  reponses['canaux'] = () => ({ whatsapp: false });
  await ouvrir('', true);
  const options = { queryParams: { code: 'DAH-7K3M' }, replaceUrl: true };
  expect(naviguer).toHaveBeenCalledWith(['/connexion'], options);
});

it('son adresse est perdue : le code vient sur WhatsApp, et les suivants aussi', async () => {
  reponses['demander'] = ({ canal }) => ({
    ok: true,
    code: true,
    ref: REF,
    whatsapp: canal === 'email',
  });
  await ouvrir('77 123 45 67');
  await toucher('Recevoir le code');
  // Un refus laisse le code déjà parti, et de quoi recommencer.
  reponses['demander'] = () => Promise.reject(new ErreurApi('reseau', 'Coupure'));
  await toucher('Recevoir le code sur WhatsApp');
  expect(vue.textes('[role=alert]')).toHaveLength(1);
  reponses['demander'] = ({ canal }) => ({
    ok: canal === 'email',
    code: true,
    ref: REF,
    whatsapp: true,
  });
  await toucher('Recevoir le code sur WhatsApp');
  await passer(30_000);
  await toucher('Renvoyer un code');
  reponses['demander'] = () => ({ ok: true, code: true, ref: REF });
  await toucher('Recevoir le code sur WhatsApp');
  expect(vue.bouton('Recevoir le code sur WhatsApp')).toBeUndefined();
  await passer(30_000);
  await toucher('Renvoyer un code');
  // Six requests: e-mail accepted, WhatsApp cut off, WhatsApp refused with `ok` false, then a
  // resend that is still by e-mail because no WhatsApp request had succeeded. The fifth is
  // accepted on WhatsApp, so the sixth, a plain resend, follows it there.
  const canaux = demandes.filter((d) => d['action'] === 'demander').map((d) => d['canal']);
  expect(canaux).toEqual(['email', 'whatsapp', 'whatsapp', 'email', 'whatsapp', 'whatsapp']);
});
