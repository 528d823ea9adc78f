/*
 * Checks the path of a payment as the member lives it: asking to pay, returning from the payment
 * page, and being reminded of a missing proof on a later visit. The data client, server functions,
 * router and browser windows are replaced by fakes, and the tests drive the screens by setting
 * signals, moving fake time and clicking buttons. Results are mostly read from the displayed text,
 * so amounts are chosen to tell which payment is on screen.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, convertToParamMap } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Paiement } from '@commun/regles/enregistrements';
import { DemandePaiement } from './demande-paiement';
import { PaiementsSuivis } from './en-cours/paiements-suivis';
import { RappelPreuve } from './rappel-preuve';
import { RetourPaiementConnecte } from './retour-paiement-connecte';

/**
 * Accepted as a payment id by the return screen, unlike `trop-court` further down.
 */
const id = 'paiement01234';

describe('au retour de la page de paiement', () => {
  // By default `agir` returns a promise that never settles, which lets a test show that the screen
  // does not depend on the capture answering.
  function revenir(
    requete: Record<string, string>,
    agir = vi.fn((): Promise<object> => new Promise(() => undefined)),
  ) {
    // `undefined` means that the listener has delivered nothing yet; tests set the document later
    // to imitate a server update.
    const doc = signal<Partial<Paiement> | null | undefined>(undefined);
    const arreter = vi.fn();
    const ecouterDoc = vi.fn(() => ({ doc, arreter }));
    const navigate = vi.fn(() => Promise.resolve(true));
    const navigateByUrl = vi.fn(() => Promise.resolve(true));
    TestBed.configureTestingModule({
      providers: [
        { provide: ClientDonnees, useValue: { ecouterDoc, session: () => ({ role: 'membre' }) } },
        { provide: FonctionsServeur, useValue: { agir } },
        { provide: Router, useValue: { navigate, navigateByUrl } },
      ],
    });
    const ecran = TestBed.createComponent(RetourPaiementConnecte);
    // The query is set before the first detection, so the first render already knows which payment
    // it concerns.
    ecran.componentRef.setInput('requete', convertToParamMap(requete));
    ecran.detectChanges();
    const vue = new EcranMonte(ecran);
    // Detection runs before each reading, because setting a signal or advancing the clock does not
    // refresh this fixture's text by itself.
    const dit = () => {
      ecran.detectChanges();
      return vue.dit();
    };
    return { doc, arreter, ecouterDoc, navigate, navigateByUrl, agir, vue, dit };
  }
  // Installed before the screen is created, so the timers it starts belong to the fake clock.
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it('se ferme après 90 s, même si la capture ne répond jamais, et apprend la suite', () => {
    const r = revenir({ paiement: id, pp: '1', token: 'commande' });
    expect(r.dit()).toContain('Confirmation de votre paiement…');
    expect(r.vue.bouton('Fermer')).toBeUndefined();
    // The `token` of the return address is sent to the server as `commande`.
    expect(r.agir).toHaveBeenCalledWith('paiement', 'capturer', {
      paiementId: id,
      commande: 'commande',
    });
    vi.advanceTimersByTime(90_000);
    expect(r.dit()).toContain('Pas encore confirmé');
    expect(r.vue.bouton('Fermer')).toBeDefined();
    // The document arrives after the 90 s message, and must still replace it: giving up waiting
    // does not stop the listening.
    r.doc.set({
      statut: 'paye',
      type: 'cotisation',
      montant: 4000,
      mois: ['Mai', 'Juin'],
      annee: 2026,
    });
    expect(r.dit()).toContain('4 000 FCFA — Mai, Juin 2026. Vos mois sont marqués payés.');
    r.vue.bouton('Continuer')!.click();
    // Closing empties the screen and stops the listener exactly once.
    expect([r.dit(), r.arreter.mock.calls.length]).toEqual(['', 1]);
    expect(r.navigateByUrl).toHaveBeenCalledWith('/m/cotisations');
  });

  it('redemande la capture tant que personne n’a répondu, même fermé, jusqu’à une réponse', async () => {
    // Six network failures with status 0, then one 503. Once the list is empty, `shift` gives
    // `undefined` and the call succeeds.
    const pannes = [...Array<string>(6).fill('reseau'), 'unavailable'];
    const agir = vi.fn(() => {
      const code = pannes.shift();
      const erreur = new ErreurApi(code ?? '', '', code === 'reseau' ? 0 : 503);
      return code ? Promise.reject(erreur) : Promise.resolve({});
    });
    const r = revenir({ paiement: id, pp: '1', token: 'commande' }, agir);
    // The asynchronous version is needed: each retry follows a rejected promise, whose handlers
    // must run between timers.
    await vi.advanceTimersByTimeAsync(90_000);
    r.dit();
    r.vue.bouton('Fermer')!.click();
    await vi.advanceTimersByTimeAsync(600_000);
    // 6 + 1 failures + 1 success = 8. Fewer would mean that closing the screen stopped the
    // retries; more, that they went on after an answer.
    expect(agir).toHaveBeenCalledTimes(8);
  });

  it.each([
    { statut: 'annule', dit: 'Paiement annulé' },
    { statut: 'echoue', dit: 'Paiement non abouti' },
    { statut: 'remplace', dit: 'Paiement non abouti' },
  ])('dit un paiement $statut, que le délai ne change plus', ({ statut, dit }) => {
    const r = revenir({ paiement: id });
    // A pending status is not an outcome, so the confirmation text stays.
    r.doc.set({ statut: 'en_attente' });
    expect(r.dit()).toContain('Confirmation');
    r.doc.set({ statut });
    expect(r.dit()).toContain(dit);
    // The 90 s limit passes after the final status, and must not bring « Pas encore confirmé »
    // over it.
    vi.advanceTimersByTime(90_000);
    expect(r.dit()).toContain(dit);
    // Without `pp` and `token` in the address, no capture is requested.
    expect([r.agir.mock.calls.length, r.navigate.mock.calls.length]).toEqual([0, 1]);
  });

  it('n’écoute rien pour une annulation, ni pour une adresse mal formée', () => {
    const annule = revenir({ paiement: id, annule: '1' });
    // No document was set: the cancellation is read from the address alone.
    expect(annule.dit()).toContain('Paiement annulé');
    expect(annule.ecouterDoc).not.toHaveBeenCalled();
    // A test module cannot be configured again once used, hence the reset before a second screen
    // in the same test.
    TestBed.resetTestingModule();
    const faux = revenir({ paiement: 'trop-court' });
    // Running every pending timer first shows that navigation is truly absent, not just delayed.
    vi.runAllTimers();
    expect([faux.dit(), faux.navigate.mock.calls.length]).toEqual(['', 0]);
  });
});

describe('demander à payer', () => {
  const demande = { groupeId: 'g', annee: 2026, mois: ['Mai'], moyen: 'wave-lien' };
  // Prepares one payment request. An `Error` as `reponse` makes the server call fail, and
  // `ongletPermis = false` imitates a browser that blocks new tabs.
  function demander(reponse: object | Error, ongletPermis = true) {
    const onglet = {
      opener: {},
      document: document.implementation.createHTMLDocument(),
      location: { replace: vi.fn() },
      close: vi.fn(),
    };
    const open = vi.fn(() => (ongletPermis ? onglet : null));
    const location = { origin: 'http://localhost:4300', assign: vi.fn() };
    vi.stubGlobal('open', open);
    vi.stubGlobal('location', location);
    const agir = () =>
      reponse instanceof Error ? Promise.reject(reponse) : Promise.resolve(reponse);
    const client = {
      session: () => ({ uid: 'moi' }),
      ecouterSelon: () => ({ docs: signal([]) }),
      sait: () => Promise.resolve(true),
      base: '',
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: ClientDonnees, useValue: client },
        { provide: FonctionsServeur, useValue: { agir } },
      ],
    });
    // The object is created with `new`, outside any component, so the injection context has to be
    // supplied here.
    const paiement = TestBed.runInInjectionContext(() => new DemandePaiement());
    return { paiement, onglet, open, location, suivis: TestBed.inject(PaiementsSuivis) };
  }
  // Restores the real globals and empties storage, so that nothing one test leaves behind reaches
  // the next.
  afterEach(() => {
    vi.unstubAllGlobals();
    localStorage.clear();
  });
  // The address is relative; the tests expect it completed with the fake origin before it is
  // opened.
  const lien = { attente: true, paiementId: id, url: '/api/guichet/x', montant: 2000 };

  it('remplit l’onglet ouvert dans le toucher, coupé de l’application', async () => {
    const { paiement, onglet, suivis } = demander(lien);
    expect(await paiement.payer('cotisation', demande)).toBe(true);
    expect(onglet.opener).toBeNull();
    expect(onglet.location.replace).toHaveBeenCalledWith('http://localhost:4300/api/guichet/x');
    // The payment is now followed, with its amount, so it can be found again after the tab opens.
    expect([suivis.ids(), suivis.ouPayer(id)?.montant]).toEqual([[id], 2000]);
  });

  it('sans onglet permis, en ouvre un autre ; pour Orange Money, aucun', async () => {
    const { paiement, open } = demander(lien, false);
    await paiement.payer('cotisation', demande);
    // Only the last call is checked: the blocked attempt returned `null`, and this one opens the
    // final address directly with `noopener`.
    expect(open).toHaveBeenLastCalledWith(
      'http://localhost:4300/api/guichet/x',
      '_blank',
      'noopener',
    );
    TestBed.resetTestingModule();
    // An answer carrying `om` is followed by instructions in the application, so no tab is
    // expected.
    const om = demander({ ...lien, om: { numero: '7' } });
    await om.paiement.payer('cotisation', { ...demande, moyen: 'om-lien' });
    expect(om.open).not.toHaveBeenCalled();
  });

  it('emmène toute l’application à la passerelle, jamais à une adresse qui n’est pas sûre', async () => {
    const carte = { ...demande, moyen: 'carte' };
    const sure = demander({ url: 'https://passerelle.example/p' });
    // `false` although nothing failed: the whole application leaves for the gateway, and no link
    // payment remains to be followed here.
    expect(await sure.paiement.payer('cotisation', carte)).toBe(false);
    expect(sure.location.assign).toHaveBeenCalledWith('https://passerelle.example/p');
    TestBed.resetTestingModule();
    // A `javascript:` address would run code in the page, so it must never reach `assign`; the
    // member gets an error instead.
    const fausse = demander({ url: 'javascript:alert(1)' });
    await fausse.paiement.payer('cotisation', carte);
    expect(fausse.location.assign).not.toHaveBeenCalled();
    expect(fausse.paiement.erreur()).toBe("Le paiement n'a pas pu s'ouvrir");
    TestBed.resetTestingModule();
    const wave = demander({ ...lien, url: 'http://ailleurs.example/p' });
    expect(await wave.paiement.payer('cotisation', demande)).toBe(false);
    // The tab was opened before the answer came, so refusing the address must also close it, and
    // no payment is recorded as new.
    expect([wave.suivis.neuf(), wave.onglet.close.mock.calls.length]).toEqual([null, 1]);
  });

  it('refusé, ferme l’onglet et dit pourquoi', async () => {
    const { paiement, onglet } = demander(new ErreurApi('deja-paye', 'Mai est déjà enregistré.'));
    await paiement.payer('cotisation', demande);
    // After a refusal, the server's message is shown and `envoi` returns to false, which ends the
    // sending state.
    expect([onglet.close.mock.calls.length, paiement.erreur(), paiement.envoi()]).toEqual([
      1,
      'Mai est déjà enregistré.',
      false,
    ]);
  });
});

it('rappelle le dernier paiement sans preuve des visites d’avant, une seule fois', () => {
  // The number sets the id, the amount and the creation time together: payment 2 is `p2`, 2 000
  // FCFA, created at 2.
  const cotisation = (n: number, champs: Partial<Paiement> = {}): Paiement => ({
    id: `p${n}`,
    type: 'cotisation',
    statut: 'en_attente',
    fournisseur: 'wave-lien',
    montant: 1000 * n,
    creeLe: { __ts: n },
    ...champs,
  });
  const [docs, erreur] = [signal<Paiement[] | undefined>(undefined), signal(null)];
  const client = { session: () => ({ uid: 'moi' }), ecouterSelon: () => ({ docs, erreur }) };
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: client }] });
  const ecran = TestBed.createComponent(RappelPreuve);
  const vue = new EcranMonte(ecran);
  const montrer = (liste: Paiement[]) => {
    docs.set(liste);
    ecran.detectChanges();
    return vue.dit();
  };
  // The third is the most recent but already has its proof, so the second is chosen, hence 2 000.
  const anciens = [cotisation(1), cotisation(2), cotisation(3, { preuve: { le: 5 } })];
  expect(montrer(anciens)).toMatch(/Paiement en attente.*2 000 FCFA/);
  // The proof of the reminded payment has arrived: thanks are shown, although the first one still
  // has none.
  expect(montrer([cotisation(1), cotisation(2, { preuve: { le: 6 } })])).toContain('Merci !');
  // The first payment does not take over when the second leaves the list. The second reappears
  // when it returns, until « Plus tard » dismisses it for good.
  expect(montrer([cotisation(1)])).toBe('');
  expect(montrer(anciens)).toContain('2 000');
  vue.bouton('Plus tard')!.click();
  expect(montrer(anciens)).toBe('');
});

it('ne couvre pas la page qui montre déjà ce paiement ; ailleurs, le rappelle s’il reste à prouver', () => {
  const p: Paiement = { id, type: 'cotisation', statut: 'en_attente', fournisseur: 'wave-lien' };
  const [ici, dAilleurs] = [
    { ...p, groupeId: 'g', montant: 1000 },
    { ...p, groupeId: 'autre', id: 'autre', montant: 2000 },
  ];
  // Appears only from the second list on, so it counts as started during the visit.
  const commence = { ...ici, id: 'commence', montant: 3000, creeLe: { __ts: 9 } };
  const [docs, erreur] = [signal<Paiement[]>([]), signal(null)];
  const client = { session: () => ({ uid: 'moi' }), ecouterSelon: () => ({ docs, erreur }) };
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: client }] });
  // Plays one visit, one list per step. Group `g` is on screen at every step but the last, where
  // `montres` becomes null; a visit with a single list therefore starts with nothing shown. Each
  // step returns the amount read, or an empty string.
  const visite = (...listes: Paiement[][]) => {
    const ecran = TestBed.createComponent(RappelPreuve);
    return listes.map((liste, n) => {
      docs.set(liste);
      // Il quitte l'accueil à la fin.
      ecran.componentRef.setInput('montres', n < listes.length - 1 ? 'g' : null);
      ecran.detectChanges();
      return /\d 000/.exec(new EcranMonte(ecran).dit())?.[0] ?? '';
    });
  };
  // `ici` stays silent while its page is open, then is recalled on leaving; the 3 000 one started
  // meanwhile is not.
  expect(visite([ici], [ici, commence], [ici, commence])).toEqual(['', '', '1 000']);
  // The proof came in while the page was open, so leaving it recalls nothing.
  expect(visite([ici], [{ ...ici, preuve: { le: 1 } }], [{ ...ici, preuve: { le: 1 } }])).toEqual([
    '',
    '',
    '',
  ]);
  // The other group's payment is recalled at once, since the page does not show it. When it
  // disappears, `ici` does not replace it.
  expect(visite([ici, dAilleurs], [ici])).toEqual(['2 000', '']);
});

it('ne rappelle pas un paiement commencé pendant la visite, même si l’heure du téléphone avance', () => {
  const p: Paiement = { id, type: 'cotisation', statut: 'en_attente', fournisseur: 'wave-lien' };
  const [docs, erreur] = [signal<Paiement[]>([]), signal(null)];
  const client = { session: () => ({ uid: 'moi' }), ecouterSelon: () => ({ docs, erreur }) };
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: client }] });
  const ecran = TestBed.createComponent(RappelPreuve);
  // This render fixes the starting point: the list has already arrived, and it is empty.
  ecran.detectChanges();
  // The payment has no `creeLe`, so its absence from the first list is what marks it as new,
  // without comparing clocks.
  docs.set([p]);
  ecran.detectChanges();
  expect(new EcranMonte(ecran).dit()).toBe('');
});
