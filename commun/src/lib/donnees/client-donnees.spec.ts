/*
 * Signs in through `ClientDonnees` against a stubbed `fetch`, then reads a document, to check that
 * the token received goes out with the next request and that the session is written to
 * `localStorage`.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from './client-donnees';

/** Le serveur vu par `fetch` : une réponse par chemin, et ce qui a été demandé. */
function fauxServeur(reponses: Record<string, (corps: unknown) => [number, unknown] | 'coupe'>) {
  const demandes: { chemin: string; corps: unknown; jeton: string | null }[] = [];
  vi.stubGlobal('fetch', (adresse: string, requete: RequestInit) => {
    const corps: unknown = requete.body ? JSON.parse(requete.body as string) : undefined;
    const jeton = new Headers(requete.headers).get('Authorization');
    demandes.push({ chemin: adresse, corps, jeton });
    // A path with no planned reply answers 200 with an empty object, which is what the read of
    // `members` gets here.
    const reponse = reponses[adresse]?.(corps) ?? [200, {}];
    // `fetch` rejects with a `TypeError` when the network fails; an HTTP error status would
    // resolve.
    if (reponse === 'coupe') return Promise.reject(new TypeError('réseau'));
    return Promise.resolve(new Response(JSON.stringify(reponse[1]), { status: reponse[0] }));
  });
  return demandes;
}

const AWA = { jeton: 'j1', uid: 'awa', role: 'membre', groupeId: 'g1' } as const;

describe('ClientDonnees', () => {
  beforeEach(() => [localStorage, sessionStorage].forEach((magasin) => magasin.clear()));
  afterEach(() => vi.unstubAllGlobals());

  it('ouvre une session et porte son jeton', async () => {
    const demandes = fauxServeur({ '/api/v2/connexion': () => [200, AWA] });
    const w = TestBed.inject(ClientDonnees);
    await w.connexion('DAH-1', ' 77 123 ', 'secret');
    await w.lire('members', 'awa');
    expect(w.session()).toEqual(AWA);
    // The sign-in leaves without a token; the read that follows carries the one it returned.
    expect(demandes.map((d) => d.jeton)).toEqual([null, 'Bearer j1']);
    expect(JSON.parse(localStorage.getItem('wonsara_session')!)).toEqual(AWA);
  });
});
