/*
 * Tests the guide service with a real router holding one route and a stub data client whose
 * document is a signal. The cases follow open panels, the handover of a prepared entry, the tours
 * seen by each account and the group setting. The document signal and the arreter spy live at file
 * level, while the guide is taken from TestBed before each case.
 */
import { Component, DestroyRef, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { GuideTuvo, suivreVolet } from './guide-tuvo';
import { tuvoActifGroupe, tuvoAffiche } from './modes-groupe';
import type { PropositionTuvo } from './proposition-tuvo';

/**
 * Calls suivreVolet from a constructor, as a real panel would, and also serves as the screen of
 * the only route.
 */
@Component({ template: '' })
class Volet {
  readonly id = signal<string | null>('v-cotiser');

  constructor() {
    suivreVolet(this.id);
  }
}

const carte: PropositionTuvo = {
  ...{ type: 'carte', membreId: 'm', nom: 'Modou', matricule: '', montant: 2000 },
  ...{ annee: 2026, mode: 'Espèces', date: '2026-03-10' },
};
let guide: GuideTuvo;
/**
 * Undefined stands for a document not yet received; the guide counts as active until one says
 * otherwise.
 */
const doc = signal<{ actif?: unknown } | undefined>(undefined);
const arreter = vi.fn();

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'g/cotisations', component: Volet }]),
      { provide: ClientDonnees, useValue: { ecouterDoc: () => ({ doc, arreter }) } },
    ],
  });
  guide = TestBed.inject(GuideTuvo);
});

it('connaît les volets ouverts, le dernier à la fin', () => {
  const [un, deux] = [TestBed.createComponent(Volet), TestBed.createComponent(Volet)];
  deux.componentInstance.id.set('v-depense');
  // A changed id is checked after a tick, whereas the destroy at the end is checked at once.
  TestBed.tick();
  expect(guide.volets()).toEqual(['v-cotiser', 'v-depense']);
  un.componentInstance.id.set(null);
  TestBed.tick();
  expect(guide.volets()).toEqual(['v-depense']);
  // Its id is still v-depense: destruction alone must take the panel off the list.
  deux.destroy();
  expect(guide.volets()).toEqual([]);
});

it('donne la saisie préparée une seule fois, à son membre, pendant dix secondes', async () => {
  // Only Date is faked, so the awaited navigation keeps its real timers.
  vi.useFakeTimers({ toFake: ['Date'] });
  await guide.preparer(carte, true);
  expect(TestBed.inject(Router).url).toBe('/g/cotisations?membre=m');
  // Asking for another member or another type gives nothing and does not use up the entry, which
  // the next check still receives.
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
  // By default the router ignores a navigation to the current address; the entry must be kept all
  // the same.
  expect(guide.attendPour('m')).toBe(true);

  await guide.preparer({ ...carte, membreId: 'n' }, true);
  // One millisecond past ten seconds: the entry is refused even when no member is given.
  vi.advanceTimersByTime(10_001);
  expect([guide.attendPour('n'), guide.prendre('carte')]).toEqual([false, null]);
  vi.useRealTimers();
});

it('oublie la saisie quand son écran ne s’ouvre pas', async () => {
  const depense = { motif: 'Eau', montant: 500, categorie: 'Autre', date: '2026-03-10' };
  // Only g/cotisations has a route, so the navigation fails; preparer must still resolve and drop
  // the entry.
  await guide.preparer({ type: 'depense', ...depense }, false);
  expect(guide.prendre('depense')).toBeNull();
});

it('suit la plateforme et retient les visites vues, pour chaque compte', () => {
  // Written before brancher, which reads the tours seen under the key ending with the account id.
  localStorage.setItem('wonsara_tuvo_vues_awa', '{"membres":true}');
  const premier = TestBed.createComponent(Volet);
  guide.brancher('awa', premier.componentRef.injector.get(DestroyRef));
  expect([guide.general(), guide.vues()]).toEqual([true, { membres: true }]);
  // The document is followed live: no new brancher is needed for the change to count.
  doc.set({ actif: false });
  expect(guide.general()).toBe(false);

  guide.marquerVue('depenses');
  // The exact string is compared, so the page just marked must come after the one loaded.
  expect(localStorage.getItem('wonsara_tuvo_vues_awa')).toBe('{"membres":true,"depenses":true}');
  guide.oublierVues();
  expect(localStorage.getItem('wonsara_tuvo_vues_awa')).toBe('{}');

  // Rebranché entre-temps, la fin du premier n'arrête pas le second.
  guide.brancher('ibou', TestBed.createComponent(Volet).componentRef.injector.get(DestroyRef));
  premier.destroy();
  // One stop in all is expected after the second brancher and this destroy, and ibou stays
  // connected.
  expect([guide.branche(), arreter.mock.calls.length]).toEqual([true, 1]);
  // Browser storage outlives the case, unlike the guide.
  localStorage.clear();
});

// general gives the results expected with the first argument true, then false. No setting follows
// that argument, and so does ACTIF, because case matters; actif and inactif override it both ways.
it.each([
  { reglage: undefined, general: [true, false] },
  { reglage: 'ACTIF', general: [true, false] },
  { reglage: 'actif', general: [true, true] },
  { reglage: 'inactif', general: [false, false] },
])('le groupe règle « $reglage »', ({ reglage, general }) => {
  expect([true, false].map((g) => tuvoActifGroupe(g, reglage))).toEqual(general);
  // With the third argument true, the guide stays hidden under all four settings.
  expect(tuvoAffiche(true, reglage, true)).toBe(false);
});
