/*
 * Reads documents over the HTTP route of a server opened anew for each test. One case writes a
 * message straight into the store, reads it as three callers, one of them without a session, then
 * moves the clock to its end. The other expects 401 for other documents and for a query on the
 * same messages.
 */
import { ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const lire = (qui: string | null, collection: string, id: string) =>
  banc.demander(qui, '/api/bd/get', { collection, id });

it('un message s’ouvre par son lien, sans session, sans rien dire du membre, jusqu’à sa fin', async () => {
  const expireLe = { __ts: banc.horloge.maintenant() + 60_000 };
  const secret = { membreId: DEMO.membre, prenom: 'Khady', lu: false };
  const montre = { titre: 'Réunion', texte: 'À 17 h', groupeId: GROUPES.dahira.id, expireLe };
  const data = { ...secret, ...montre };
  banc.serveur.magasin.ecrire([{ collection: 'rappels', id: 'message1', type: 'set', data }]);

  for (const qui of [null, 'jeton-perime', 'membreTontine']) {
    const { statut, corps } = await lire(qui, 'rappels', 'message1');
    expect([statut, corps['exists'], corps['data']]).toEqual([200, true, montre]);
  }
  // The clock lands exactly on expireLe, and the reader compares with <=, so the message is
  // already gone at that very millisecond.
  banc.horloge.avancer(60_000);
  expect((await lire(null, 'rappels', 'message1')).corps).toMatchObject({
    exists: false,
    data: {},
  });
});

it.each([
  ['members', DEMO.membre],
  ['groupes', GROUPES.dahira.id],
  ['paiements', 'x'],
])('rien d’autre ne se lit sans session : %s', async (collection, id) => {
  expect((await lire(null, collection, id)).statut).toBe(401);
  const liste = { collection: 'rappels', filtres: [['membreId', '==', DEMO.membre]] };
  expect((await banc.demander(null, '/api/bd/requete', liste)).statut).toBe(401);
});
