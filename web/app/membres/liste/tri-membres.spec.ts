import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TontinesGroupe } from '@commun/donnees/tontines';
import type { Commission, Membre } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { TriMembres } from './tri-membres';

it('un autre groupe s’ouvre sans les filtres de celui d’avant', () => {
  const membres = signal<Membre[]>([{ id: 'm1', commissions: [{ commissionId: 'c1' }] }]);
  const commissions = signal<Commission[] | undefined>([{ id: 'c1', nom: 'Social' }]);
  const groupeId = signal('g');
  const g = {
    uid: 'awa',
    estGestion: true,
    estAdmin: false,
    lectureSeuleRole: false,
    membres,
    membresTous: membres,
    commissions,
    groupeId,
    cotisations: signal([]),
    groupe: signal({}),
    pret: signal(true),
    lectureSeule: signal(false),
    minute: signal(0),
    anCot: signal(2026),
    debutAnnee: signal(0),
    estTontine: signal(false),
    fonctions: signal({ carteMembre: true, tontine: false }),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: TontinesGroupe, useValue: { suivre: () => 0 } },
    ],
  });
  const tri = TestBed.runInInjectionContext(() => new TriMembres());
  const nb = () => tri.sousTitre();
  tri.comm.set('c1');
  tri.etat.set('carte-payee');
  expect(nb()).toBe('0 sur 1 membres');

  groupeId.set('h');
  commissions.set(undefined);
  membres.set([{ id: 'm2', montant: 0 }]);
  commissions.set([{ id: 'c2', nom: 'Accueil' }]);
  expect([tri.comm(), tri.etat(), tri.vide()]).toEqual(['', '', false]);
});
