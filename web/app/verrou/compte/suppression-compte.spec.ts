/*
 * Runs the deletion screen against a fake server and checks that the device ends up with no
 * session, no stored code and no stored access entry. The fake server closes the session while the
 * deletion request is still pending, then either answers or loses the answer. Both cases must end
 * the same way, so the cleanup cannot depend on the reply arriving.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { SESSION_FERMEE } from '@commun/donnees/erreur-api';
import { FauxServeur, type Reponse } from '@commun/donnees/essais/faux-serveur';
import { SuppressionCompte } from './suppression-compte';

afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
});

it.each<{ cas: string; reponse: Reponse }>([
  { cas: 'arrive après la fin de la session', reponse: [200, { role: 'membre' }] },
  { cas: 'se perd', reponse: null },
])('l’appareil oublie le compte supprimé, même quand la réponse $cas', async ({ reponse }) => {
  const awa = { jeton: 'j', uid: 'awa', role: 'membre', groupeId: 'g' };
  localStorage.setItem('wonsara_session', JSON.stringify(awa));
  localStorage.setItem('dunevarosi_code', 'DAH-7K2P');
  localStorage.setItem('dunevarosi_acces', JSON.stringify({ uid: 'awa', identifiant: '77' }));
  const serveur = new FauxServeur();
  vi.stubGlobal('fetch', serveur.fetch);
  TestBed.configureTestingModule({
    providers: [provideRouter([{ path: 'connexion', children: [] }])],
  });
  const k = TestBed.inject(ClientDonnees);
  // This runs in the middle of the request. The session has just been ended, yet connecte() must
  // still be true, because supprimer() called retenirFin(true) before sending; the departure only
  // takes effect once supprimer() is done.
  serveur.reponses['compte-suppression'] = () => {
    k.noterMotifServeur('suppression');
    k.terminer(SESSION_FERMEE);
    expect(k.connecte()).toBe(true);
    return reponse;
  };
  const ecran = TestBed.createComponent(SuppressionCompte);
  ecran.componentRef.setInput('roleConnu', 'membre');
  await ecran.whenStable();
  ecran.componentInstance.ouvrir();
  await ecran.whenStable();
  const mdp = (ecran.nativeElement as HTMLElement).querySelector<HTMLInputElement>('#sc_mdp')!;
  mdp.value = 'secret-1';
  // Needed before supprimer(), which returns without sending anything while its password signal is
  // empty.
  mdp.dispatchEvent(new Event('input'));
  await ecran.componentInstance.supprimer();
  expect(k.connecte()).toBe(false);
  expect([
    localStorage.getItem('dunevarosi_code'),
    localStorage.getItem('dunevarosi_acces'),
  ]).toEqual([null, null]);
});
