import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Membre } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Comptes } from './comptes';
import { texteReactivation } from './textes-comptes';

afterEach(() => vi.unstubAllGlobals());

it('un profil ne se rechoisit pas avant la réponse, et revient si elle est un refus', async () => {
  const large = { matches: true, addEventListener: () => 0, removeEventListener: () => 0 };
  vi.stubGlobal('matchMedia', () => large);
  const membres = signal<Membre[]>([{ id: 'm1', prenom: 'Modou', profil: 'membre' }]);
  const ecrits: unknown[] = [];
  let refuser: (cause: Error) => void = () => undefined;
  const g = {
    membres,
    membresTous: membres,
    cotisations: signal([]),
    commissions: signal([]),
    pret: signal(true),
    lectureSeule: signal(false),
    officiel: signal(false),
    ecritureNotee: () => (ops: unknown[]) => {
      ecrits.push(...ops);
      return new Promise((_, non) => (refuser = non));
    },
  };
  TestBed.configureTestingModule({ providers: [{ provide: EspaceGestion, useValue: g }] });
  const monte = TestBed.createComponent(Comptes);
  monte.componentRef.setInput('integre', true);
  await monte.whenStable();
  const ecran = new EcranMonte(monte);
  const profil = ecran.hote.querySelector('select')!;

  profil.value = 'superviseur';
  profil.dispatchEvent(new Event('change'));
  expect(ecrits).toMatchObject([{ id: 'm1', data: { profil: 'superviseur' } }]);
  expect(profil.disabled).toBe(true);

  refuser(new Error('Panne'));
  await vi.waitUntil(() => !profil.disabled);
  await monte.whenStable();
  expect([profil.value, ecran.textes('[role=alert]')]).toEqual(['membre', ['Panne']]);
});

it.each([
  [{ quitte: true }, true],
  [{ suppressionCompte: { le: 1 } }, true],
  [{ actif: false }, false],
])('réactiver %o : le mot de passe à lui donner se dit, %s', (parti, dit) => {
  const { texte } = texteReactivation({ id: 'm1', ...parti });
  expect(texte.includes('mot de passe par défaut')).toBe(dit);
});
