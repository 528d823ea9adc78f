import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { Plateforme } from '../../plateforme/plateforme';
import { BehaviorSubject } from 'rxjs';
import { Depenses } from './depenses';

@Component({ selector: 'w-entete-gestion', template: '' })
class Entete {}

it('hors connexion, « Enregistrer » touché dans l’aide dit que rien ne l’est, et pourquoi', async () => {
  const prendre = vi.fn(() => ({ p: {}, auto: true }));
  TestBed.overrideComponent(Depenses, {
    remove: { imports: [EnteteGestion] },
    add: { imports: [Entete] },
  });
  const demande = convertToParamMap({ nouvelle: '1' });
  const tenue = new GestionTenue();
  await tenue.ouvrir(
    {},
    { provide: GuideTuvo, useValue: { prendre } },
    { provide: ActivatedRoute, useValue: { queryParamMap: new BehaviorSubject(demande) } },
  );
  const dire = vi.spyOn(TestBed.inject(Plateforme), 'erreur').mockReturnValue();
  const connecte = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('coupé')));
  window.dispatchEvent(new Event('offline'));
  await vi.waitUntil(() => TestBed.inject(ClientDonnees).horsLigne());
  TestBed.createComponent(Depenses).autoDetectChanges();
  await vi.waitUntil(() => dire.mock.calls.length);
  expect(dire).toHaveBeenCalledWith('Rien n’a été enregistré. Pas de connexion internet.');
  connecte.mockRestore();
  tenue.fermer();
});
