/*
 * Checks the expenses page when it opens on an expense prepared by the guide with `auto: true`,
 * which is sent without any further touch. `demander` sets up the session, the guide and the
 * address; each test then fixes the network before creating the page, because the sending starts
 * with it.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Reponse } from '@commun/donnees/essais/faux-serveur';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { Plateforme } from '../../plateforme/plateforme';
import { BehaviorSubject } from 'rxjs';
import { Depenses } from './depenses';

/**
 * Keeps the real header's selector, so the page's template still finds its element, with nothing
 * inside.
 */
@Component({ selector: 'w-entete-gestion', template: '' })
class Entete {}

/** La page va s'ouvrir sur une dépense que ce guide a préparée. */
async function demander(guide: object): Promise<GestionTenue> {
  // Must come before any `createComponent(Depenses)`, which would otherwise use the real header.
  TestBed.overrideComponent(Depenses, {
    remove: { imports: [EnteteGestion] },
    add: { imports: [Entete] },
  });
  // A `BehaviorSubject` hands its value to each new subscriber, so the page finds `nouvelle` as
  // soon as it listens.
  const queryParamMap = new BehaviorSubject(convertToParamMap({ nouvelle: '1' }));
  const tenue = new GestionTenue();
  await tenue.ouvrir(
    {},
    { provide: GuideTuvo, useValue: guide },
    { provide: ActivatedRoute, useValue: { queryParamMap } },
  );
  return tenue;
}

it('hors connexion, « Enregistrer » touché dans l’aide dit que rien ne l’est, et pourquoi', async () => {
  const prendre = vi.fn(() => ({ p: {}, auto: true }));
  const tenue = await demander({ prendre });
  const dire = vi.spyOn(TestBed.inject(Plateforme), 'erreur').mockReturnValue();
  const connecte = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('coupé')));
  // Sent after `onLine` and `fetch` are replaced, so whoever reacts to it already finds the
  // network down.
  window.dispatchEvent(new Event('offline'));
  // The page is created only once the client knows it is offline.
  await vi.waitUntil(() => TestBed.inject(ClientDonnees).horsLigne());
  TestBed.createComponent(Depenses).autoDetectChanges();
  // Zero calls is falsy, so this waits for the first message.
  await vi.waitUntil(() => dire.mock.calls.length);
  expect(dire).toHaveBeenCalledWith('Rien n’a été enregistré. Pas de connexion internet.');
  connecte.mockRestore();
  tenue.fermer();
});

// The second reply never settles: the page must change month without waiting for an answer.
it.each([
  { cas: 'enregistrée', reponse: (): Reponse => [200, {}] },
  { cas: 'restée sans réponse', reponse: () => new Promise<Reponse>(() => undefined) },
])('une dépense d’octobre $cas se voit aussitôt : la page passe à son mois', async (cas) => {
  const p = { motif: 'Bâches', montant: 40_000, categorie: 'Transport', date: '2025-10-08' };
  const tenue = await demander({
    prendre: () => ({ p, auto: true }),
    poserVolet: () => 0,
    noterEnregistree: () => 0,
  });
  tenue.serveur.reponses['bd/ecrire'] = cas.reponse;
  tenue.remplir();
  const ecran = TestBed.createComponent(Depenses);
  ecran.autoDetectChanges();
  const vue = new EcranMonte(ecran);
  const periode = () => vue.textes('.w-page [aria-pressed=true]');
  // The pressed year and month, joined by a comma, prove that the page moved to the expense's
  // date.
  await vi.waitUntil(() => periode().join() === '2025,Oct');
  // A stored expense names its reason `evenement`, where the guide says `motif`.
  const { motif: evenement, ...champs } = p;
  tenue.repondre('depenses', [{ id: 'd', evenement, ...champs }]);
  await ecran.whenStable();
  expect(vue.dit()).toContain('Bâches');
  tenue.fermer();
});
