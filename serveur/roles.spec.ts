// La place de chacun dans le groupe, attaquée par ceux qui en voudraient une autre.
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
// A new bench is opened before each test and `banc` reassigned, so helpers must read it when
// called. That is why `numero` below is a function: the body of its describe runs before a bench
// exists.
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
/**
 * Passes through the HTTP route, so the answer has a `statut` and the write is made in the name of
 * `qui`, either a bench name such as `admin` or a token just opened. `poser` writes straight to
 * the store instead.
 */
const ecrire = (qui: string, ...ops: OperationEcriture[]) =>
  banc.demander(qui, '/api/bd/ecrire', { ops });
/** Ce que le serveur sait, sans qu'une personne l'ait écrit. */
const poser = (collection: string, id: string, data: Champs) =>
  banc.serveur.magasin.ecrire([{ collection, id, type: 'set', merge: true, data }]);
const lire = (collection: string, id: string) => banc.serveur.magasin.champs(collection, id);

it('désactivé dans une tontine, un membre lit son groupe comme tout membre désactivé', async () => {
  poser('members', DEMO.membreTontine, { profil: 'superviseur', actif: false });
  const { corps } = await banc.demander('membreTontine', '/api/auth/moi');
  expect(corps['role']).toBe('membre');
});

it('désactivée, une trésorière n’apprend plus qui demande un prêt', async () => {
  poser('groupes', groupeId, { prets: { actif: true } });
  poser('members', DEMO.tresoriere, { actif: false });
  const pret = { groupeId, montant: 1000, duree: 1, debut: '2026-04', motif: 'Semences' };
  await banc.demander('membre', '/.netlify/functions/pret', { action: 'demander', ...pret });
  // Rappels are picked by their title, then the whole list of recipients is compared: an extra
  // one, such as the disabled treasurer, would fail the test as surely as a missing administrator.
  const avis = banc.serveur.magasin
    .chercher({ collection: 'rappels' })
    .filter(({ data }) => data['titre'] === 'Demande de prêt');
  expect(avis.map(({ data }) => data['membreId'])).toEqual([DEMO.admin]);
});

it('un rôle donné ou retiré rouvre aussitôt l’application de la personne, dans son groupe', async () => {
  poser('admins', DEMO.superviseur, { clientUid: DEMO.admin });
  const { comptes } = banc.serveur;
  const { jeton } = await comptes.ouvrir(DEMO.superviseur, GROUPES.tontine.id);
  const flux = await banc.flux(jeton);
  // The first event gives the id that the subscription must quote. Reading it here also leaves
  // `doc` as the next event to expect.
  const { flux: id } = (await flux.suivant())!.data;
  const spec = { collection: 'admins', id: DEMO.superviseur };
  await banc.demander(jeton, '/api/flux/abonner', { flux: id, ab: 'a1', ...spec });
  expect((await flux.suivant())?.nom).toBe('doc');
  await ecrire('admin', { ...spec, type: 'delete' });
  const fin = { nom: 'erreur', data: { code: 'auth/id-token-expired' } };
  expect([await flux.suivant(), await flux.suivant()]).toEqual([fin, null]);
  // Un flux demandé avant, ouvert après, n'a rien vu changer : son jeton le dit encore.
  const tardif = await banc.flux(jeton);
  expect([await tardif.suivant(), await tardif.suivant()]).toEqual([fin, null]);
  const { corps } = await banc.demander(jeton, '/api/auth/moi');
  // The old token still gets an answer here: the role that remains once the `admins` record is
  // gone, the home group, and a new `jeton` whose stream opens normally.
  expect(corps).toMatchObject({ role: 'superviseur', groupeId });
  expect((await (await banc.flux(corps['jeton'] as string)).suivant())?.nom).toBe('pret');
});

it('un appareil déconnecté ne revient pas par un autre groupe où il était entré par son mot de passe', async () => {
  const { comptes } = banc.serveur;
  // Each session created here bears the same `appareilId`, `perdu`: that shared value ties
  // together `s1`, `s2` and `s3`, which belong to three different uids.
  const creer = (uid: string, id: string): OperationEcriture => {
    const data = { uid, appareilId: 'perdu' };
    return { collection: 'sessions', id, type: 'set', creer: true, data };
  };
  const revoquer = (motif: string): OperationEcriture => {
    const data = { revoquee: true, motif };
    return { collection: 'sessions', id: 's1', type: 'update', data };
  };
  const entrer = async (uid: string) => (await comptes.ouvrir(uid)).jeton;
  const ouvert = async (jeton: string) =>
    (await banc.demander(jeton, '/api/v2/moi')).statut === 200;
  const [ici, ailleurs, autre] = [DEMO.membre, DEMO.membreTontine, DEMO.superviseur];
  // Two tokens for the same person: `perdue` registers session `s1`, while `sienne` has no session
  // record and plays the device still in hand, from which the other is revoked.
  const [sienne, perdue, liee, voisine] = await Promise.all(
    [ici, ici, ailleurs, autre].map(entrer),
  );
  await ecrire(perdue!, creer(ici, 's1'));
  await ecrire(liee!, creer(ailleurs, 's2'));
  // Un téléphone prêté : les autres personnes qui y sont entrées gardent leur place.
  await ecrire(voisine!, creer(autre, 's3'));

  // Supprimé d'un groupe, on garde les autres.
  await ecrire('admin', revoquer('desactive'));
  expect([await ouvert(liee!), await ouvert(voisine!)]).toEqual([true, true]);
  // The spread's `data` is replaced whole, so only `revoquee: false` is sent. It comes before the
  // second revocation so that `s1` can pass from false to true again, this time with motif
  // `appareil`.
  await ecrire(sienne!, { ...revoquer('appareil'), data: { revoquee: false } });
  await ecrire(sienne!, revoquer('appareil'));
  expect([await ouvert(sienne!), await ouvert(liee!), await ouvert(voisine!)]).toEqual([
    ...[true, false, true],
  ]);
  expect(lire('sessions', 's2')).toMatchObject({ revoquee: true });
});

describe('un inconnu, avec le matricule du groupe et le numéro de l’administrateur', () => {
  const { code } = GROUPES.dahira;
  const numero = () => banc.comptes.admin.identifiant;
  const entrer = async (appareilId: string, mdp = MDP_ESSAI) =>
    (await banc.demander(null, '/api/v2/connexion', { code, id: numero(), mdp, appareilId })).corps;
  const demander = async (plus: Champs = {}) => {
    const corps = { action: 'demander', code, canal: 'whatsapp', tel: numero(), ...plus };
    return (await banc.demander(null, '/.netlify/functions/mdp-oublie', corps)).corps;
  };
  // The default is evaluated at each call: without `recu`, the latest code sent is tried. The
  // result is undefined when the answer has no `comptes`, which is how a refusal shows.
  const ouvre = async (ref: unknown, recu = banc.serveur.boite.dernier()?.code) => {
    const corps = { action: 'verifier-code', ref, code: recu };
    const { corps: dit } = await banc.demander(null, '/.netlify/functions/mdp-oublie', corps);
    return (dit['comptes'] as Champs[] | undefined)?.map(({ prenom }) => prenom);
  };
  /** Le téléphone de l'administrateur, qui s'en sert depuis longtemps. */
  beforeEach(async () => {
    const { jeton } = await entrer('le sien');
    const data = { uid: DEMO.admin, appareilId: 'le sien' };
    const fiche = { collection: 'sessions', id: 's1', type: 'set', creer: true, data } as const;
    expect((await ecrire(String(jeton), fiche)).statut).toBe(200);
  });

  it('n’use pas les essais du téléphone où il entre d’habitude, qui a les siens', async () => {
    // Twelve wrong passwords, each from a new device id, so the count that blocks `autre` cannot
    // be held per device. `le sien` still enters, then is blocked in turn by ten failures of its
    // own.
    for (let essai = 0; essai < 12; essai++) await entrer(`inconnu ${essai}`, 'au hasard');
    expect((await entrer('autre'))['code']).toBe('auth/too-many-requests');
    expect((await entrer('le sien'))['uid']).toBe(DEMO.admin);
    for (let essai = 0; essai < 10; essai++) await entrer('le sien', 'au hasard');
    expect((await entrer('le sien'))['code']).toBe('auth/too-many-requests');
  });

  it('n’use pas ses codes, et n’annule pas celui qu’il vient de recevoir', async () => {
    const { ref } = await demander({ appareilId: 'le sien' });
    // Kept now, because the requests that follow may send other codes and `dernier()` would then
    // return one of those.
    const recu = banc.serveur.boite.dernier()?.code;
    for (let essai = 0; essai < 5; essai++) await demander();
    expect((await demander())['code']).toBe('auth/too-many-requests');
    expect(await ouvre(ref, recu)).toEqual(['Mamadou Ndiaye']);
    const { ref: nouveau } = await demander({ appareilId: 'le sien' });
    expect(await ouvre(nouveau)).toEqual(['Mamadou Ndiaye']);
  });

  it('ne reçoit pas ces codes-là pour lui, même en prenant ce numéro sur sa propre fiche', async () => {
    // The member's record now holds the same number as the administrator's, and the member's own
    // device is registered next. A code asked from that device must open the member's account
    // only.
    poser('members', DEMO.membre, { tel: numero(), indicatif: '221', email: '' });
    const data = { uid: DEMO.membre, appareilId: 'le mien' };
    await ecrire('membre', { collection: 'sessions', id: 's2', type: 'set', creer: true, data });
    for (let essai = 0; essai < 5; essai++) await demander();
    const { ref } = await demander({ appareilId: 'le mien' });
    expect(await ouvre(ref)).toEqual(['Khady Diop']);
  });

  it('après quarante matricules inconnus, n’arrête pas les codes du quartier, et n’apprend plus rien', async () => {
    for (let essai = 0; essai < 40; essai++) await demander({ code: `DAH-${essai}` });
    const juste = await demander();
    expect(await ouvre(juste['ref'])).toEqual(['Mamadou Ndiaye']);
    // Counted after the genuine request, so that the two false ones, a wrong number then a wrong
    // matricule, must add no message.
    const envois = banc.serveur.boite.envois.length;
    for (const plus of [{ tel: '70 999 99 99' }, { code: 'DAH-0000' }]) {
      const faux = await demander(plus);
      // `ref` is blanked on both sides: it is the one field allowed to differ between a real
      // request and a false one.
      expect({ ...faux, ref: '' }).toEqual({ ...juste, ref: '' });
      // Sa référence se refuse comme une vraie.
      const essais = await Promise.all(Array.from({ length: 6 }, () => ouvre(faux['ref'], 'x')));
      expect(essais.filter(Boolean)).toEqual([]);
    }
    expect(banc.serveur.boite.envois).toHaveLength(envois);
  });
});
