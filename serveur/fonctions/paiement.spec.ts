/*
 * Checks who may attach a proof image to a pending payment, and which images are accepted. Before
 * each test a fresh bench opens and one payment is written straight into the store, without going
 * through the opening actions. `joindre` then sends the proof as a signed-in person, or with no
 * session, and the assertions read both the HTTP answer and the stored documents.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { IMAGE_ESSAI, ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';
import { jetonDePaiement } from './paiement.ts';

const paiementId = 'paiementWave01';
const image = IMAGE_ESSAI;
/** 71 signes, et quatre gigaoctets chez le trésorier qui l'ouvre. */
const GEANTE = 'data:image/webp;base64,UklGRhoAAABXRUJQVlA4TA0AAAAv/r//DwcQERGIiP4HAA==';
/**
 * The 273 072 base64 characters stand for 273 072 / 4 × 3 = 204 804 bytes, four more than 200 ×
 * 1024.
 */
const lourde = `data:image/jpeg;base64,${'A'.repeat(273_072)}`;
let banc: Banc;

/**
 * With `merge`, a later call such as `noter({ statut: 'paye' })` keeps the group and the member
 * already written.
 */
const noter = (data: Champs) =>
  banc.serveur.magasin.ecrire([
    { collection: 'paiements', id: paiementId, type: 'set', merge: true, data },
  ]);
/**
 * `corps` is spread last, so a test can replace the image or the payment id, or add a token.
 */
const joindre = (qui: string | null, corps: Champs = {}) =>
  banc.demander(qui, '/.netlify/functions/paiement', {
    action: 'preuve',
    paiementId,
    image,
    ...corps,
  });

beforeEach(async () => {
  banc = await ouvrirBanc();
  noter({ groupeId: GROUPES.dahira.id, membreId: DEMO.membre, statut: 'en_attente' });
});
afterEach(() => banc.serveur.fermer());

it('garde la dernière capture du payeur, que ses responsables voient', async () => {
  // Only the declared type changes, which is enough to tell the first capture from the second when
  // the stored one is read back.
  const premiere = IMAGE_ESSAI.replace('webp', 'jpeg');
  expect((await joindre('membre', { image: premiere })).statut).toBe(200);
  const { corps } = await joindre('membre');
  expect(corps).toEqual({ le: expect.any(Number) as number });
  expect(banc.serveur.magasin.champs('paiements', paiementId)).toMatchObject({ preuve: corps });

  const lire = (qui: string) =>
    banc.demander(qui, '/api/bd/get', { collection: 'preuvesPaiement', id: paiementId });
  expect((await lire('tresoriere')).corps).toMatchObject({ data: { data: image } });
  expect((await lire('membreTontine')).statut).toBe(403);
});

// `qui` falls back to 'membre' when absent, but a `null` stays `null` and means no session. Each
// case changes one thing in a request that would otherwise pass.
it.each<{ cas: string; qui?: string | null; corps?: Champs; etat?: Champs; statut: number }>([
  { cas: 'sans session ni jeton', qui: null, statut: 401 },
  { cas: 'avec le jeton d’un autre', qui: null, corps: { jeton: 'faux' }, statut: 401 },
  { cas: 'd’une autre personne', qui: 'tresoriere', statut: 403 },
  { cas: 'pour un paiement inconnu', corps: { paiementId: 'ailleurs' }, statut: 403 },
  { cas: 'de 16 383 pixels de côté', corps: { image: GEANTE }, statut: 400 },
  { cas: 'en PNG', corps: { image: 'data:image/png;base64,iVBO' }, statut: 400 },
  { cas: 'de plus de 200 Ko', corps: { image: lourde }, statut: 400 },
  { cas: 'après la décision', etat: { statut: 'paye' }, statut: 409 },
])('refuse une preuve $cas', async ({ qui = 'membre', corps, etat, statut }) => {
  if (etat) noter(etat);
  expect((await joindre(qui, corps)).statut).toBe(statut);
  // A refusal must leave no image behind, whichever check stopped it.
  expect(banc.serveur.magasin.champs('preuvesPaiement', paiementId)).toBeNull();
});

it('suit le jeton du paiement quand il n’y a pas de session', async () => {
  const jeton = jetonDePaiement(banc.serveur.magasin, paiementId);
  expect((await joindre(null, { jeton })).statut).toBe(200);
  // The same token with another payment id fails the seal. With no session to fall back on, the
  // answer is 401.
  expect((await joindre(null, { jeton, paiementId: 'ailleurs' })).statut).toBe(401);
});
