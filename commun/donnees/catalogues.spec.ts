/*
 * Checks three services, TypesGroupe, TextesApp and ReglagesPublics, against one hand-made client
 * and a scripted event stream. The client is shared by the whole suite: tests open or close an
 * account through `session`, push documents through `suivis`, prepare answers in `reponses` and
 * count requests in `appels`. ReglagesPublics listens to FauxFlux, which takes the place of the
 * global EventSource, while the public group types go through a stubbed `fetch`. Since this state
 * outlives a test, `beforeEach` empties it before the services are injected again.
 */
import 'fake-indexeddb/auto';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from './client-donnees';
import { ReglagesPublics } from './reglages-publics';
import { TextesApp } from './textes-app';
import { TypesGroupe } from './types-groupe';

/**
 * `undefined` is what a followed document holds until a test sets it, so it plays the wait before
 * a first answer.
 */
type Doc = Record<string, unknown> | null | undefined;
/** Le client du serveur : un compte, des documents suivis, des réponses par chemin. */
const session = signal<{ uid: string } | null>(null);
/**
 * Kept in the order the follows began. A stopped one stays in the list with `arrete` set, so a
 * test can still check it by index.
 */
const suivis: { id: string; doc: ReturnType<typeof signal<Doc>>; arrete: boolean }[] = [];
const reponses: Record<string, unknown> = {};
const appels: string[] = [];
const client = {
  session,
  url: (chemin: string) => `//serveur${chemin}`,
  appel: (_: string, chemin: string) => {
    // Noted before the outcome is known, so a failed request counts too. A path with no prepared
    // answer rejects, which is how a test gets an outage without setting anything up.
    appels.push(chemin);
    const reponse = reponses[chemin];
    return reponse ? Promise.resolve(reponse) : Promise.reject(new Error('panne'));
  },
  ecouterDoc: (_: string, id: string) => {
    const suivi = { id, doc: signal<Doc>(undefined), arrete: false };
    suivis.push(suivi);
    return { doc: suivi.doc, arreter: () => (suivi.arrete = true) };
  },
};

class FauxFlux extends EventTarget {
  /**
   * Once this class is the global EventSource, code that reads `EventSource.CLOSED` finds this
   * value; without it the comparison would be with `undefined`.
   */
  static readonly CLOSED = 2;
  static ouverts: FauxFlux[] = [];
  readyState = 1;
  readonly adresse: string;
  constructor(adresse: string) {
    super();
    this.adresse = adresse;
    FauxFlux.ouverts.push(this);
  }
  close() {
    FauxFlux.ouverts = FauxFlux.ouverts.filter((flux) => flux !== this);
  }
  dire(data: string) {
    // Sent as a named event: a listener for the default `message` type would hear nothing.
    this.dispatchEvent(new MessageEvent('reglages', { data }));
  }
  casser(readyState: number) {
    // Set before the event goes out, because a listener reads the state while handling the error.
    this.readyState = readyState;
    this.dispatchEvent(new Event('error'));
  }
}

/**
 * The first tick runs the effects, which may start a request; the two microtask turns let its
 * promise and what follows it settle; the last tick runs the effects that depend on what came
 * back.
 */
const suite = async () => {
  TestBed.tick();
  await Promise.resolve();
  await Promise.resolve();
  TestBed.tick();
};

beforeEach(() => {
  localStorage.clear();
  session.set(null);
  // Emptied in place: the client's functions hold these same arrays and this same object, so they
  // could not be swapped for new ones.
  suivis.length = 0;
  appels.length = 0;
  for (const chemin of Object.keys(reponses)) delete reponses[chemin];
  FauxFlux.ouverts = [];
  vi.stubGlobal('EventSource', FauxFlux);
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: client }] });
});
afterEach(() => vi.unstubAllGlobals());

describe('TypesGroupe', () => {
  const club = { id: 'club', nom: 'Club', prefixe: 'CLU' };

  it('préfère le réglage du compte à la liste publique, et celle-ci aux types intégrés', async () => {
    const types = TestBed.inject(TypesGroupe);
    const premier = () => types.types()[0]?.id;
    expect(premier()).toBe('dahira');
    vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ types: [club] })));
    await types.chargerPublic();
    expect([premier(), types.type('club').nom, types.type('inconnu').id]).toEqual([
      'club',
      'Club',
      'dahira',
    ]);
    // The body is a valid empty list, but the status is 500: the types already received must stay.
    vi.stubGlobal('fetch', () => Promise.resolve(Response.json({ types: [] }, { status: 500 })));
    await types.chargerPublic();
    expect(premier()).toBe('club');

    session.set({ uid: 'awa' });
    types.suivre();
    // The account's document is still `undefined` here, so the public list keeps showing.
    expect(premier()).toBe('club');
    suivis[0]?.doc.set({ types: [{ ...club, id: 'amis', actif: false }] });
    // An inactive type still comes first in `types()`, but `proposes()` leaves it out and its
    // first entry is then `dahira`.
    expect([premier(), types.proposes()[0]?.id]).toEqual(['amis', 'dahira']);
  });

  it('ne suit qu’un compte à la fois', () => {
    const types = TestBed.inject(TypesGroupe);
    types.suivre();
    expect(suivis).toEqual([]);
    for (const uid of ['awa', 'awa', 'omar']) {
      session.set({ uid });
      types.suivre();
    }
    // Three calls make two follows: the second `awa` changes nothing, and `omar` stops the first
    // before its own begins.
    expect(suivis.map((s) => s.arrete)).toEqual([true, false]);
  });
});

describe('TextesApp', () => {
  const titre = (texte: string) => ({ 'connexion.titre': texte });

  it('montre les textes gardés, puis ceux du serveur, puis ceux du compte', async () => {
    localStorage.setItem('wonsara_textes_app', JSON.stringify(titre('Gardé')));
    reponses['/api/public/textes-app'] = { textes: titre('Public') };
    const textes = TestBed.inject(TextesApp);
    const lu = () => textes.t('connexion.titre');
    expect(lu()).toBe('Gardé');
    await suite();
    expect(lu()).toBe('Public');

    session.set({ uid: 'awa' });
    await suite();
    expect(lu()).toBe('Public');
    suivis[0]?.doc.set({ textes: titre('Compte') });
    await suite();
    expect(lu()).toBe('Compte');
    expect(JSON.parse(localStorage.getItem('wonsara_textes_app')!)).toEqual(titre('Compte'));
    suivis[0]?.doc.set({});
    // A document that has arrived without texts gives the built-in wording, not the public one:
    // the fallback differs from the one used during the wait.
    expect(lu()).toBe('Connexion');

    session.set(null);
    await suite();
    expect([lu(), suivis[0]?.arrete]).toEqual(['Public', true]);
  });

  it('garde ses textes en cas de panne, et les redemande quand leur version change', async () => {
    localStorage.setItem('wonsara_textes_app', JSON.stringify(titre('Gardé')));
    const textes = TestBed.inject(TextesApp);
    TestBed.inject(ReglagesPublics).ouvrir();
    const chargements = [];
    for (const data of ['{"textesApp":1}', '{"textesApp":1}', '{}', '{"textesApp":2}']) {
      FauxFlux.ouverts[0]?.dire(data);
      await suite();
      chargements.push(appels.length);
    }
    // No answer is prepared, so each request fails and the stored text stays. The running total is
    // still 1 after version 1, its repeat and a message without a version; version 2 brings it to
    // 2.
    expect([chargements, textes.t('connexion.titre')]).toEqual([[1, 1, 1, 2], 'Gardé']);
  });
});

describe('ReglagesPublics', () => {
  it('partage un flux, fermé quand le dernier détenteur l’a rendu', () => {
    const publics = TestBed.inject(ReglagesPublics);
    const [un, deux] = [publics.ouvrir(), publics.ouvrir()];
    expect(FauxFlux.ouverts.map((f) => f.adresse)).toEqual(['//serveur/api/public/reglages']);
    FauxFlux.ouverts[0]?.dire('{"logo":"l"}');
    FauxFlux.ouverts[0]?.dire('{coupé');
    un();
    // Giving back the same hold twice counts once; otherwise this second call would close the
    // stream `deux` still uses.
    un();
    expect(FauxFlux.ouverts).toHaveLength(1);
    deux();
    // The truncated message did not replace the last good settings, and closing the stream does
    // not erase them.
    expect([FauxFlux.ouverts, publics.reglages()]).toEqual([[], { logo: 'l' }]);
  });

  it('pose une question si le flux se ferme pour de bon sans avoir rien dit', async () => {
    reponses['/.netlify/functions/mdp-oublie'] = { email: true };
    const publics = TestBed.inject(ReglagesPublics);
    publics.ouvrir();
    // State 0 means the browser is reconnecting by itself, so nothing is asked; state 2 is final
    // and triggers the request.
    FauxFlux.ouverts[0]?.casser(0);
    expect(appels).toEqual([]);
    FauxFlux.ouverts[0]?.casser(2);
    await suite();
    expect(publics.reglages()).toEqual({ email: true, logo: null });
    publics.ouvrir();
    FauxFlux.ouverts[1]?.casser(2);
    // Settings are known by now, so another final closure adds no request to the first.
    expect(appels).toHaveLength(1);
  });
});
