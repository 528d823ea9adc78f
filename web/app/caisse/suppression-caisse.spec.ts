/*
 * Checks what is announced after a deletion whose write gets no answer. supprimerSansReponse runs
 * the whole deletion on a fake setTimeout while dits collects the notices; the tests then answer
 * or refuse the depenses list, and that answer decides whether success is announced.
 */
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { AvisCourant } from '@commun/kit/avis';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { type ASupprimer, SuppressionCaisse } from './suppression-caisse';

const TAXI: ASupprimer = {
  collection: 'depenses',
  fiche: { id: 'd', cle: 'c' },
  dit: 'Taxi supprimée',
  journal: 'Taxi supprimée',
};

let tenue: GestionTenue;
let dits: string[];

/** Toutes les réponses se perdent ; `pendant` arrive entre le premier essai et le deuxième. */
async function supprimerSansReponse(pendant: () => unknown = () => undefined): Promise<void> {
  // SuppressionCaisse calls inject() and effect() while being built, which fails outside an
  // injection context.
  const suppression = TestBed.runInInjectionContext(() => new SuppressionCaisse());
  const garde = { id: 'd', exists: true, version: 1, data: { cle: 'c' } };
  tenue.serveur.reponses['bd/get'] = () => [200, garde];
  tenue.serveur.reponses['bd/ecrire'] = () => null;
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const finie = suppression.supprimer('d', TAXI);
  // One second outlasts the 260 ms departure delay, so the first attempt has been made when
  // pendant runs.
  await vi.advanceTimersByTimeAsync(1_000);
  await pendant();
  await vi.advanceTimersByTimeAsync(20_000);
  await finie;
}

beforeEach(async () => {
  tenue = new GestionTenue('admin');
  await tenue.ouvrir();
  dits = [];
  const montrer = vi.spyOn(TestBed.inject(AvisCourant), 'montrer');
  // Notices are recorded in order instead of being shown.
  montrer.mockImplementation((texte) => void dits.push(texte));
});
afterEach(() => tenue.fermer());

it('sans réponse, c’est la liste qui la dit faite ; refusée, elle n’en dit rien', async () => {
  await supprimerSansReponse();
  // splice(0) empties dits while reading it, so later expectations see new notices alone.
  expect(dits.splice(0)).toEqual([expect.stringContaining('ne répond pas')]);
  tenue.refuser('depenses');
  expect(dits).toEqual([]);
  // The answered list no longer holds 'd', which settles the uncertain deletion.
  tenue.repondre('depenses', []);
  expect(dits).toEqual(['Taxi supprimée']);
});

it('un autre compte s’ouvre avant la réponse : il n’en apprend rien', async () => {
  await supprimerSansReponse(async () => {
    const ibra = { jeton: 'i', uid: 'ibra', role: 'tresorier', groupeId: 'autre' } as const;
    await TestBed.inject(ClientDonnees).adopter(ibra);
    for (const chemin of ['bd/get', 'bd/ecrire'])
      tenue.serveur.reponses[chemin] = () => [403, { code: 'permission-denied' }];
  });
  tenue.repondre('depenses', []);
  expect(dits).toEqual([]);
});
