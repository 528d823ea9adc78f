/*
 * Mounts the loans page for an administrator over the fake data source kept by GestionTenue, then
 * plays a refusal, a retry and two successive lists. The tab is read from the rendered
 * aria-selected element, so each check covers the signals and the template together. The address
 * names loan b from the start, before that loan is in the list.
 */
import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { PretsGestion } from './prets-gestion';

const pret = (id: string, statut: string) => ({
  id,
  membreNom: `Modou ${id}`,
  montant: 1000,
  total: 1000,
  demandeMs: 1,
  statut,
});

it('s’ouvre sur ce qui se rembourse quand rien n’attend, n’en bouge plus, et ouvre le prêt de l’adresse', async () => {
  const tenue = new GestionTenue('admin');
  const adresse = { snapshot: { queryParamMap: convertToParamMap({ pret: 'b' }) } };
  // Without its import the header's tag is unknown to the template; the schema makes Angular
  // accept it.
  TestBed.overrideComponent(PretsGestion, {
    remove: { imports: [EnteteGestion] },
    add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  await tenue.ouvrir({ type: 'association' }, { provide: ActivatedRoute, useValue: adresse });
  tenue.remplir();
  const monte = TestBed.createComponent(PretsGestion);
  const ecran = new EcranMonte(monte);
  const onglet = () => {
    monte.detectChanges();
    return ecran.textes('[aria-selected=true]')[0];
  };

  monte.detectChanges();
  tenue.refuser('prets');
  expect(onglet()).toBeUndefined();
  expect(ecran.dit()).toContain('Chargement impossible');

  ecran.toucher('Réessayer');
  tenue.repondre('prets', [pret('a', 'accorde')]);
  expect(onglet()).toBe('En cours 1');
  // A request has now arrived, yet the tab stays: its source is still the same group id.
  tenue.repondre('prets', [pret('a', 'accorde'), pret('b', 'demande')]);
  expect(onglet()).toBe('En cours 1');
  expect(ecran.textes('w-volet-pret h2')).toEqual(['Modou b']);
  tenue.fermer();
});
