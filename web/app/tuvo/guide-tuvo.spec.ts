import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { GuideTuvo, suivreVolet } from './guide-tuvo';
import type { PropositionTuvo } from './proposition-tuvo';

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

beforeEach(() => {
  TestBed.configureTestingModule({
    providers: [provideRouter([{ path: 'g/cotisations', component: Volet }])],
  });
  guide = TestBed.inject(GuideTuvo);
});

it('connaît les volets ouverts, le dernier à la fin', () => {
  const [un, deux] = [TestBed.createComponent(Volet), TestBed.createComponent(Volet)];
  deux.componentInstance.id.set('v-depense');
  TestBed.tick();
  expect(guide.volets()).toEqual(['v-cotiser', 'v-depense']);
  un.componentInstance.id.set(null);
  TestBed.tick();
  expect(guide.volets()).toEqual(['v-depense']);
  deux.destroy();
  expect(guide.volets()).toEqual([]);
});

it('donne la saisie préparée une seule fois, à son membre, pendant dix secondes', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await guide.preparer(carte, true);
  expect(TestBed.inject(Router).url).toBe('/g/cotisations?membre=m');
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

  await guide.preparer({ ...carte, membreId: 'n' }, true);
  vi.advanceTimersByTime(10_001);
  expect([guide.attendPour('n'), guide.prendre('carte')]).toEqual([false, null]);
  vi.useRealTimers();
});

it('oublie la saisie quand son écran ne s’ouvre pas', async () => {
  const depense = { motif: 'Eau', montant: 500, categorie: 'Autre', date: '2026-03-10' };
  await guide.preparer({ type: 'depense', ...depense }, false);
  expect(guide.prendre('depense')).toBeNull();
});
