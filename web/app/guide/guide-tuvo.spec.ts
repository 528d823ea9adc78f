/*
 * Tests the guide service through the real router and TestBed, with the data client replaced by a
 * small double. A bare component plays the panels, and its DestroyRef plays the life of whoever
 * plugs the guide in. The platform settings are a signal the tests write to, and the assistant's
 * server is a mock whose answers can be held back. The tests cover open panels, prepared entries,
 * seen visits, allowed pages, the one-thing-at-a-time display and the change of group.
 */
import { Component, DestroyRef, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { TYPES_GROUPE } from '@commun/regles/groupe/types-groupe';
import { GuideTuvo, suivreVolet } from './guide-tuvo';
import { tuvoActifGroupe, tuvoAffiche } from './modes-groupe';
import type { PropositionTuvo } from './proposition-tuvo';

@Component({ template: '' })
class Volet {
  /**
   * Writable, so a test can rename the panel or close it with null without destroying the
   * component.
   */
  readonly id = signal<string | null>('v-cotiser');

  constructor() {
    suivreVolet(this.id);
  }
}

const carte: PropositionTuvo = {
  type: 'carte',
  membreId: 'm',
  nom: 'Modou',
  matricule: '',
  montant: 2000,
  annee: 2026,
  mode: 'Espèces',
  date: '2026-03-10',
};
let guide: GuideTuvo;
/**
 * Shared by each listening the double hands out, so setting it acts like a change of the platform
 * document. Undefined counts as not yet answered, and general() is then true.
 */
const doc = signal<{ actif?: unknown; contenu?: unknown } | undefined>(undefined);
/** Ce que le serveur répond à l'assistant. */
const appel = vi.fn((_m: string, _c: string, corps: { action: string }): Promise<object> =>
  Promise.resolve(corps.action === 'etat' ? { disponible: true } : { texte: 'Oui' }),
);
const arreter = vi.fn();

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'g/cotisations', component: Volet },
        { path: 'g/accueil', component: Volet },
      ]),
      {
        provide: ClientDonnees,
        useValue: { ecouterDoc: () => ({ doc, arreter }), appel, session: () => null },
      },
    ],
  });
  // These doubles live outside TestBed and would carry one test's values into the next. Clearing
  // the mocks resets their call counts but keeps the implementation of appel.
  doc.set(undefined);
  vi.clearAllMocks();
  guide = TestBed.inject(GuideTuvo);
});

it('connaît les volets ouverts, le dernier à la fin', () => {
  const [un, deux] = [TestBed.createComponent(Volet), TestBed.createComponent(Volet)];
  deux.componentInstance.id.set('v-depense');
  // An effect passes each id to the guide, so a tick is needed before reading volets().
  // Destruction further down needs none, because onDestroy calls poserVolet directly.
  TestBed.tick();
  expect(guide.volets()).toEqual(['v-cotiser', 'v-depense']);
  un.componentInstance.id.set(null);
  TestBed.tick();
  expect(guide.volets()).toEqual(['v-depense']);
  deux.destroy();
  expect(guide.volets()).toEqual([]);
});

it('donne la saisie préparée une seule fois, à son membre, pendant dix secondes', async () => {
  // Only Date is faked: the ten-second life can be skipped over while the navigation awaited by
  // preparer still runs on real timers.
  vi.useFakeTimers({ toFake: ['Date'] });
  await guide.preparer(carte, true);
  expect(TestBed.inject(Router).url).toBe('/g/cotisations?membre=m');
  // Asking for the wrong member or the wrong type must not use up the entry: the next expectation
  // still receives it.
  expect([guide.attendPour('x'), guide.prendre('carte', 'x'), guide.prendre('depense')]).toEqual([
    false,
    null,
    null,
  ]);
  expect([guide.attendPour('m'), guide.prendre('carte', 'm')]).toEqual([
    true,
    { p: carte, auto: true },
  ]);
  expect(guide.prendre('carte', 'm')).toBeNull();
  // L'adresse est déjà la sienne.
  await guide.preparer(carte, false);
  expect(guide.attendPour('m')).toBe(true);

  await guide.preparer({ ...carte, membreId: 'n' }, true);
  // One millisecond past the ten seconds, so the entry for n has expired even for a caller that
  // names no member.
  vi.advanceTimersByTime(10_001);
  expect([guide.attendPour('n'), guide.prendre('carte')]).toEqual([false, null]);
  vi.useRealTimers();
});

it('oublie la saisie quand son écran ne s’ouvre pas', async () => {
  const depense = { motif: 'Eau', montant: 500, categorie: 'Autre', date: '2026-03-10' };
  // No route of this test module matches /g/depenses, so the navigation fails, preparer turns the
  // failure into false and, the address being different, drops the entry.
  await guide.preparer({ type: 'depense', ...depense }, false);
  expect(guide.prendre('depense')).toBeNull();
});

it('suit la plateforme et retient les visites vues, pour chaque compte', () => {
  // Written before brancher, which reads the seen visits from storage once, when the account is
  // plugged in.
  localStorage.setItem('wonsara_tuvo_vues_awa', '{"membres":true}');
  const premier = TestBed.createComponent(Volet);
  guide.brancher('awa', premier.componentRef.injector.get(DestroyRef));
  expect([guide.general(), guide.vues()]).toEqual([true, { membres: true }]);
  doc.set({ actif: false });
  expect(guide.general()).toBe(false);

  guide.marquerVue('depenses');
  expect(localStorage.getItem('wonsara_tuvo_vues_awa')).toBe('{"membres":true,"depenses":true}');
  guide.oublierVues();
  expect(localStorage.getItem('wonsara_tuvo_vues_awa')).toBe('{}');

  // Rebranché entre-temps, la fin du premier n'arrête pas le second.
  guide.brancher('ibou', TestBed.createComponent(Volet).componentRef.injector.get(DestroyRef));
  premier.destroy();
  // The single stop comes from the second brancher. Destroying premier then returns early, because
  // the double gives a new listening object at each call and the guide no longer holds the first
  // one.
  expect([guide.branche(), arreter.mock.calls.length]).toEqual([true, 1]);
  localStorage.clear();
});

// Each pair gives the result for a general setting of true, then false. Only the exact lower-case
// words override it: 'ACTIF' follows the general setting, just like undefined.
it.each([
  { reglage: undefined, general: [true, false] },
  { reglage: 'ACTIF', general: [true, false] },
  { reglage: 'actif', general: [true, true] },
  { reglage: 'inactif', general: [false, false] },
])('le groupe règle « $reglage »', ({ reglage, general }) => {
  expect([true, false].map((g) => tuvoActifGroupe(g, reglage))).toEqual(general);
  expect(tuvoAffiche(true, reglage, true)).toBe(false);
});

const type = (id: string) => TYPES_GROUPE.find((connu) => connu.id === id)!;

it('aide pour le dernier volet qu’il connaît, sinon pour la page', async () => {
  await TestBed.inject(Router).navigateByUrl('/g/accueil?x=1');
  expect(guide.aide()).toBe('accueil');
  guide.typeGroupe.set(type('personnel'));
  expect(guide.aide()).toBe('p-accueil');
  // v-inconnu is opened last but estVolet does not know it, so aide() steps back to v-cotiser. The
  // symbols are the tokens later used to close each panel.
  const volets = ['v-cotiser', 'v-inconnu'].map((id) => [Symbol(id), id] as const);
  volets.forEach(([jeton, id]) => guide.poserVolet(jeton, id));
  expect(guide.aide()).toBe('v-cotiser');
  volets.forEach(([jeton]) => guide.poserVolet(jeton));
  expect(guide.aide()).toBe('p-accueil');
});

it('ne présente que ce que le type du groupe ouvre', () => {
  // No group type is set yet here. The counts follow the real page lists, so a page added to
  // either one may change them.
  expect([guide.pagesPermises(true).length, guide.pagesPermises(false).length]).toEqual([15, 7]);
  guide.typeGroupe.set(type('personnel'));
  expect(guide.pagesPermises(true)).toEqual([
    ...['journal', 'finances', 'business', 'reglages', 'p-accueil'],
  ]);
  guide.typeGroupe.set(type('dahira'));
  expect(guide.pagesPermises(false)).toEqual(
    ['accueil', 'cotisations', 'evenements', 'carte', 'notifications'].map((id) => `m-${id}`),
  );
  // A panel needs the management space and an open page, so v-depense is refused to a member. A
  // null id is refused before any lookup.
  const permise = (gestion: boolean, id: 'v-depense' | 'm-accueil' | 'p-accueil' | null) =>
    guide.aidePermise(gestion, id);
  expect([permise(true, 'v-depense'), permise(false, 'm-accueil')]).toEqual([true, true]);
  expect([permise(false, 'v-depense'), permise(true, 'p-accueil'), permise(true, null)]).toEqual([
    ...[false, false, false],
  ]);
});

/**
 * Lists what is open instead of answering yes or no, so a second thing left open by mistake would
 * show up in the comparison.
 */
const ouverts = () => [
  ...(guide.bulle() ? ['bulle'] : []),
  ...(guide.feuille() ? ['feuille'] : []),
  ...(guide.visite() ? ['visite'] : []),
  ...(guide.panneauVoix() ? ['voix'] : []),
];

it('ne montre qu’une chose à la fois, et se ferme avec le verrou', async () => {
  const cycle = TestBed.createComponent(Volet);
  guide.brancher('awa', cycle.componentRef.injector.get(DestroyRef));
  // The order matters: each gesture starts from what the previous one left open. The visit to
  // membres is cut short twice, by the voice panel and then by the lock, and neither marks it as
  // seen.
  const gestes: [() => void, string[]][] = [
    [() => guide.bulle.set('membres'), ['bulle']],
    [() => guide.ouvrirFeuille('Comment ?'), ['feuille']],
    [() => guide.ouvrirVoix(), ['voix']],
    [() => guide.ouvrirFeuille(), ['feuille']],
    [() => guide.lancerVisite('membres', []), ['visite']],
    [() => guide.ouvrirVoix(), ['voix']],
    [() => guide.lancerVisite('membres', []), ['visite']],
    [() => dispatchEvent(new Event('wonsara:verrou')), []],
    [() => guide.lancerVisite('depenses', []), ['visite']],
    [() => guide.finirVisite(), []],
    [() => guide.ouvrirVoix(), ['voix']],
  ];
  for (const [geste, attendu] of gestes) {
    geste();
    expect(ouverts()).toEqual(attendu);
  }
  // Seule une visite menée à son terme, ou passée, compte comme vue.
  expect(guide.vues()).toEqual({ depenses: true });
  // The last gesture left the voice panel open; it closes at the end of a navigation.
  await TestBed.inject(Router).navigateByUrl('/g/accueil');
  expect(ouverts()).toEqual([]);
  guide.lancerVisite('accueil', []);
  // The visit closes because page() goes from accueil to cotisations; a navigation that kept the
  // same page would leave it open.
  await TestBed.inject(Router).navigateByUrl('/g/cotisations');
  expect(ouverts()).toEqual([]);
  guide.ouvrirFeuille();
  cycle.destroy();
  expect(ouverts()).toEqual([]);
  localStorage.clear();
});

it('charge ses textes après la page, et un assistant pour chaque groupe', async () => {
  const cycle = TestBed.createComponent(Volet);
  guide.poserGroupe('g1');
  // Nothing is plugged in yet, so the suite is not loaded, there is no assistant to ask, and the
  // call ends without effect.
  await guide.chargerIA();
  expect([guide.contenu().pages, guide.ia()]).toEqual([{}, null]);
  guide.brancher('awa', cycle.componentRef.injector.get(DestroyRef));
  // The suite arrives through an idle wait and a dynamic import, so the state is polled for up to
  // five seconds.
  await vi.waitFor(() => expect(guide.ia()).toEqual({ disponible: true }), 5_000);
  expect(guide.contenu().pages.prets?.nom).toBe('Prêts');
  doc.set({ contenu: { pages: { prets: { nom: 'Avances' } } } });
  expect(guide.contenu().pages.prets?.nom).toBe('Avances');

  let repondre!: (reponse: object) => void;
  // Holds back the next answer only, which keeps the question pending while the group changes.
  appel.mockReturnValueOnce(new Promise((suite) => (repondre = suite)));
  const tardive = guide.demander('Qui est en retard ?');
  expect([guide.reflechit(), guide.conversation().length]).toEqual([true, 1]);
  guide.poserGroupe('g2');
  expect([guide.reflechit(), guide.conversation(), guide.ia()]).toEqual([false, [], null]);
  expect(await guide.demander('Et ici ?')).toMatchObject({ texte: 'Oui', role: 'assistant' });
  repondre({ texte: 'Trop tard' });
  // The late answer belongs to the assistant of g1, no longer the current one, so demander returns
  // null and the conversation of g2 keeps its two messages.
  expect(await tardive).toBeNull();
  expect(guide.conversation().map(({ texte }) => texte)).toEqual(['Et ici ?', 'Oui']);
  cycle.destroy();
  // Destroying the cycle sets the group back to none, and without a group there is no assistant
  // and no conversation.
  expect(guide.conversation()).toEqual([]);
});
