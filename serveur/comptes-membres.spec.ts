/*
 * Exercises, over HTTP against a fresh bench per test, the accounts a group manager opens under an
 * invented address, then who may read the starting passwords. Each account test follows one
 * address through creation, sign-in and removal, reusing the uid and token that creation returned.
 * Member records are written straight to the store, because having one is what changes the answers
 * of the account routes.
 */
import type { Champs } from '../commun/regles/documents.ts';
import { adresseInterneAleatoire } from '../commun/regles/personnes/identite.ts';
import { ouvrirBanc, type Banc } from './banc.ts';
import { GROUPES } from './semence/index.ts';

const MDP = 'depart-2026';
const groupeId = GROUPES.dahira.id;

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const creer = (qui: string | null, email: string, mdp = MDP) =>
  banc.demander(qui, '/api/auth/creer', { email, mdp });
const entrer = (email: string, mdp = MDP) =>
  banc.demander(null, '/api/auth/connexion', { email, mdp });
const supprimer = async (jeton: unknown) => {
  const headers = { Authorization: `Bearer ${String(jeton)}` };
  return (await banc.serveur.app.request('/api/auth/moi', { method: 'DELETE', headers })).status;
};
/**
 * Merging lets a second write change one field: setting `mdpProvisoire` to false later keeps the
 * `groupeId` and `prenom` written first.
 */
const ecrireFiche = (uid: unknown, data: Champs) => {
  const id = String(uid);
  banc.serveur.magasin.ecrire([{ collection: 'members', id, type: 'set', merge: true, data }]);
};

it('un responsable ouvre un compte, le retrouve et le retire tant qu’il n’est à personne', async () => {
  const email = adresseInterneAleatoire();
  for (const qui of ['membre', 'superviseur', null]) {
    expect((await creer(qui, email)).statut).toBeGreaterThanOrEqual(401);
  }
  const { uid, jeton } = (await creer('tresoriere', email)).corps;
  expect(await creer('tresoriere', email)).toMatchObject({
    statut: 409,
    corps: { code: 'auth/email-already-exists' },
  });
  expect((await entrer(email)).corps).toMatchObject({ uid, email });
  expect((await entrer(email, 'autre-2026')).corps['code']).toBe('auth/invalid-credential');

  expect(await supprimer(jeton)).toBe(200);
  // Removal deletes the address row too, so sign-in finds nobody and answers 403, as for a wrong
  // password, and the same address can be opened again.
  expect((await entrer(email)).statut).toBe(403);
  expect((await creer('tresoriere', email)).statut).toBe(200);
});

it('un compte qui a sa fiche ne se retire pas, et ne s’ouvre plus par là une fois à quelqu’un', async () => {
  const email = adresseInterneAleatoire();
  const { uid, jeton } = (await creer('admin', email)).corps;
  ecrireFiche(uid, { groupeId, prenom: 'Binta', mdpProvisoire: true });
  expect(await supprimer(jeton)).toBe(403);
  expect(await supprimer(await banc.jeton('membre'))).toBe(403);
  expect((await entrer(email)).statut).toBe(200);
  // Only an explicit false shuts this entrance: the route drops that person before comparing
  // passwords, so even the right one gets 403.
  ecrireFiche(uid, { mdpProvisoire: false });
  expect((await entrer(email)).statut).toBe(403);
});

it('les mots de passe ne s’y essaient pas sans fin', async () => {
  const email = adresseInterneAleatoire();
  await creer('admin', email);
  // Ten wrong guesses use up the account's tries. The eleventh request carries the right password
  // and still gets 429, since a person held back is never compared.
  for (let essai = 0; essai < 10; essai++) await entrer(email, `au-hasard-${essai}`);
  expect((await entrer(email)).statut).toBe(429);
});

describe('le mot de passe de départ', () => {
  const lire = async (qui: string, id: string) => {
    const { statut, corps } = await banc.demander(qui, '/api/bd/get', {
      collection: 'motsDePasse',
      id,
    });
    // Gives the password on success and the status number on refusal, so 403 means refused while
    // undefined means the read was allowed but held no `mdp`.
    return statut === 200 ? (corps['data'] as Champs)['mdp'] : statut;
  };

  it('est propre à chaque groupe, et seuls ses responsables le lisent', async () => {
    const [dahira, tontine] = [GROUPES.dahira, GROUPES.tontine].map(({ id }) => `groupe_${id}`);
    const premier = await lire('admin', dahira!);
    expect(premier).toMatch(/^[a-z2-9]{4}-[a-z2-9]{4}$/);
    expect(await lire('admin', tontine!)).not.toBe(premier);
    expect(await lire('tresoriere', dahira!)).toBe(premier);
    expect(await lire('membre', dahira!)).toBe(403);

    const neuf = await banc.demander('admin', '/.netlify/functions/gestion', {
      action: 'creer-groupe',
      nom: 'Association Jokko',
      type: 'dahira',
      prixCarte: 0,
    });
    expect(await lire('admin', `groupe_${String(neuf.corps['groupeId'])}`)).toMatch(/-/);
  });

  it('celui de la mise en ligne ne se montre pas aux membres', async () => {
    expect(await lire('tresoriere', 'defaut')).toBeUndefined();
    // `afterEach` closes only the bench that `banc` holds at the end, so the first must be closed
    // before it is replaced.
    banc.serveur.fermer();
    banc = await ouvrirBanc({ mdpDepart: MDP });
    expect(await lire('tresoriere', 'defaut')).toBe(MDP);
    expect(await lire('membre', 'defaut')).toBe(403);
    expect(await lire('superviseur', 'defaut')).toBe(403);
  });
});
