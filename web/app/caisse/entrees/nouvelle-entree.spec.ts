import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Entree } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { NouvelleEntree } from './nouvelle-entree';

it('ne prend pas une liste qui manque pour une caisse vide', () => {
  const entrees = listeTenue<Entree>();
  const [cotisations, depenses, evenements] = [
    listeTenue([{ montant: 700 }]),
    listeTenue([]),
    listeTenue([]),
  ];
  const g = {
    listes: { cotisations, depenses, evenements, entrees },
    entrees: entrees.docs,
    evenements: evenements.docs,
    erreur: signal(null),
    fonctions: signal({ depenses: true }),
    groupe: signal({ id: 'g' }),
    groupeId: signal('g'),
  };
  const sans = { suivre: () => undefined, entreesCaisse: () => 0, sortiesCaisse: () => 0 };
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: ClientDonnees, useValue: { session: () => null } },
      { provide: PretsGroupe, useValue: { ...listeTenue(), ...sans, groupeId: signal(null) } },
      { provide: TontinesGroupe, useValue: { ...listeTenue(), ...sans, groupeId: signal(null) } },
    ],
  });
  const ecran = TestBed.createComponent(NouvelleEntree);
  const vue = new EcranMonte(ecran);
  const lu = () => {
    ecran.detectChanges();
    return [...vue.textes('[aria-pressed="true"]'), ...vue.textes('.w-total b')];
  };

  expect(lu()).toEqual(['Dons', 'Chargement…']);
  entrees.erreur.set(new ErreurApi('permission-denied', 'Accès refusé'));
  entrees.docs.set([]);
  expect(lu()).toEqual(['Dons', 'Chargement impossible']);
  entrees.erreur.set(null);
  expect(lu()).toEqual(['Dépôt initial', '700 FCFA']);
  entrees.docs.set([{ id: 'e', montant: 300 }]);
  vue.taper({ en_mt: '12a500' });
  expect(lu()).toEqual(['Dons', '13 500 FCFA']);
  expect(vue.champ('en_mt').value).toBe('12\u00a0500');
});
