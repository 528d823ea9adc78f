import { CUSTOM_ELEMENTS_SCHEMA, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap, provideRouter } from '@angular/router';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { PretsGroupe } from '@commun/donnees/prets';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Pret } from '@commun/regles/prets/enregistrements';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { PretsGestion } from './prets-gestion';

const pret = (id: string, statut: Pret['statut']): Pret => ({
  id,
  membreNom: `Modou ${id}`,
  montant: 1000,
  total: 1000,
  demandeMs: 1,
  ...(statut && { statut }),
});

it('s’ouvre sur ce qui se rembourse quand rien n’attend, n’en bouge plus, et ouvre le prêt de l’adresse', () => {
  const prets = signal<Pret[]>([]);
  const charge = signal(false);
  const erreur = signal<ErreurApi | null>(null);
  const docs = () => (charge() ? prets() : undefined);
  const store = { prets, charge, erreur, docs, reessayer: vi.fn<() => void>(), suivre: () => 0 };
  const g = {
    uid: 'awa',
    estGestion: true,
    estAdmin: true,
    lectureSeule: signal(false),
    groupeId: signal('g'),
    groupe: signal({ id: 'g' }),
    fonctions: signal({ prets: true }),
    listes: { essentielles: [] },
  };
  const adresse = { snapshot: { queryParamMap: convertToParamMap({ pret: 'b' }) } };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: ActivatedRoute, useValue: adresse },
      { provide: EspaceGestion, useValue: g },
      { provide: PretsGroupe, useValue: store },
    ],
  }).overrideComponent(PretsGestion, {
    remove: { imports: [EnteteGestion] },
    add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  const monte = TestBed.createComponent(PretsGestion);
  const ecran = new EcranMonte(monte);
  const onglet = () => {
    monte.detectChanges();
    return ecran.textes('[aria-selected=true]')[0];
  };

  erreur.set(new ErreurApi('permission-denied', 'Non'));
  charge.set(true);
  expect(onglet()).toBeUndefined();
  expect(ecran.dit()).toContain('Chargement impossible');

  erreur.set(null);
  prets.set([pret('a', 'accorde')]);
  expect(onglet()).toBe('En cours 1');
  prets.set([pret('a', 'accorde'), pret('b', 'demande')]);
  expect(onglet()).toBe('En cours 1');
  expect(ecran.textes('w-volet-pret h2')).toEqual(['Modou b']);
});
