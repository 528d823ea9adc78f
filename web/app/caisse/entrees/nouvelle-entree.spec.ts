import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { NouvelleEntree } from './nouvelle-entree';

let tenue: GestionTenue;
beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

it('ne prend pas une liste qui manque pour une caisse vide', async () => {
  await tenue.ouvrir();
  const ecran = TestBed.createComponent(NouvelleEntree);
  const vue = new EcranMonte(ecran);
  const lu = () => {
    ecran.detectChanges();
    return [...vue.textes('[aria-pressed="true"]'), ...vue.textes('.w-total b')];
  };

  tenue.remplir({ cotisations: [{ id: 'c', montant: 700 }], prets: [], tontines: [] });
  expect(lu()).toEqual(['Dons', 'Chargement…']);
  tenue.refuser('entrees');
  expect(lu()).toEqual(['Dons', 'Chargement impossible']);
  vue.bouton('Réessayer')!.click();
  tenue.repondre('entrees', []);
  expect(lu()).toEqual(['Dépôt initial', '700 FCFA']);
  tenue.repondre('entrees', [{ id: 'e', montant: 300 }]);
  vue.taper({ en_mt: '12a500' });
  expect(lu()).toEqual(['Dons', '13 500 FCFA']);
  expect(vue.champ('en_mt').value).toBe('12\u00a0500');
});

it('ne dit pas qu’il n’y a aucun événement quand leur liste est refusée', async () => {
  await tenue.ouvrir();
  const ecran = TestBed.createComponent(NouvelleEntree);
  const vue = new EcranMonte(ecran);
  tenue.remplir({ entrees: [] });
  tenue.refuser('evenements');
  ecran.detectChanges();
  vue.bouton('Événement')!.click();
  ecran.detectChanges();
  expect(vue.dit()).toContain('Chargement impossible');
  expect(vue.dit()).not.toContain('Aucun événement');
});
