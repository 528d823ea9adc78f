// La place de chacun dans le groupe, attaquée par ceux qui en voudraient une autre.
import type { Champs, OperationEcriture } from '../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const ecrire = (qui: string, ...ops: OperationEcriture[]) =>
  banc.demander(qui, '/api/bd/ecrire', { ops });
/** Ce que le serveur sait, sans qu'une personne l'ait écrit. */
const poser = (collection: string, id: string, data: Champs) =>
  banc.serveur.magasin.ecrire([{ collection, id, type: 'set', merge: true, data }]);
const lire = (collection: string, id: string) => banc.serveur.magasin.champs(collection, id);

describe('nommer un administrateur', () => {
  const nommer = (uid: string, plus: Champs = {}): OperationEcriture[] => {
    const { tel = '', indicatif = '', email = '' } = lire('members', uid) ?? {};
    const data = { clientUid: DEMO.admin, groupeId, tel, indicatif, email, ...plus };
    return [
      { collection: 'admins', id: uid, type: 'set', creer: true, data },
      { collection: 'members', id: uid, type: 'update', data: { profil: 'admin' } },
    ];
  };

  it('n’est pas à celui d’un seul groupe, qui ne pourrait pas le défaire', async () => {
    poser('admins', DEMO.superviseur, { clientUid: DEMO.admin, groupeId });
    expect((await ecrire('superviseur', ...nommer(DEMO.membre))).statut).toBe(403);
    expect((await ecrire('admin', ...nommer(DEMO.membre))).statut).toBe(200);
  });
});

it('désactivé dans une tontine, un membre lit son groupe comme tout membre désactivé', async () => {
  poser('members', DEMO.membreTontine, { profil: 'superviseur', actif: false });
  const { corps } = await banc.demander('membreTontine', '/api/auth/moi');
  expect(corps['role']).toBe('membre');
});

it('un rôle donné ou retiré rouvre aussitôt l’application de la personne, dans son groupe', async () => {
  poser('admins', DEMO.superviseur, { clientUid: DEMO.admin });
  const { comptes } = banc.serveur;
  const { jeton } = await comptes.ouvrir(DEMO.superviseur, GROUPES.tontine.id);
  const flux = await banc.flux(jeton);
  const { flux: id } = (await flux.suivant())!.data;
  const spec = { collection: 'admins', id: DEMO.superviseur };
  await banc.demander(jeton, '/api/flux/abonner', { flux: id, ab: 'a1', ...spec });
  expect((await flux.suivant())?.nom).toBe('doc');
  await ecrire('admin', { ...spec, type: 'delete' });
  const fin = { nom: 'erreur', data: { code: 'auth/id-token-expired' } };
  expect([await flux.suivant(), await flux.suivant()]).toEqual([fin, null]);
  const { corps } = await banc.demander(jeton, '/api/auth/moi');
  expect(corps).toMatchObject({ role: 'superviseur', groupeId });
});

it('un appareil déconnecté ne revient pas par un autre groupe où il était entré par son mot de passe', async () => {
  const { comptes } = banc.serveur;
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
  await ecrire(sienne!, { ...revoquer('appareil'), data: { revoquee: false } });
  await ecrire(sienne!, revoquer('appareil'));
  expect([await ouvert(sienne!), await ouvert(liee!), await ouvert(voisine!)]).toEqual([
    ...[true, false, true],
  ]);
  expect(lire('sessions', 's2')).toMatchObject({ revoquee: true });
});
