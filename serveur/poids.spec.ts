/*
 * Exercises the limits on request bodies that are still arriving. The first three tests feed
 * streams by hand into Receptions with tiny limits, so it can be worked out to the byte which one
 * gives way. The last two open real connections to a listening server and check the status it
 * answers.
 */
import { once } from 'node:events';
import { request, type ClientRequest, type IncomingMessage } from 'node:http';
import { ouvrirBanc } from './banc.ts';
import { ecouter } from './ecoute.ts';
import { Receptions } from './poids.ts';
import { GROUPES } from './semence/index.ts';

/** Un envoi que l'on fait avancer à la main. */
function envoyer(receptions: Receptions, uid: string) {
  // The stream calls start during its construction, so source is set before anyone can push.
  let source!: ReadableStreamDefaultController<Uint8Array>;
  const corps = new ReadableStream<Uint8Array>({ start: (c) => void (source = c) });
  const envoi = { fin: 'en cours' };
  // The reading is not awaited: envoi.fin changes by itself when it ends, and a test can look at
  // it at any moment.
  void receptions.lire(uid, corps, 100).then(
    (recu) => (envoi.fin = `${recu.length} octets`),
    (erreur: { code: string }) => (envoi.fin = erreur.code),
  );
  return {
    envoi,
    // Waiting for setImmediate lets the pending promises run first, so the chunk is counted and
    // any cut is done before the test goes on.
    async pousser(octets: number) {
      source.enqueue(new Uint8Array(octets));
      await new Promise(setImmediate);
    },
    async finir() {
      source.close();
      await new Promise(setImmediate);
    },
  };
}

it('au-delà de sa part, un compte perd son plus ancien envoi, jamais le nouveau ni ceux des autres', async () => {
  const receptions = new Receptions(200, 1000);
  const autre = envoyer(receptions, 'awa');
  await autre.pousser(90);
  const siens = Array.from({ length: 5 }, () => envoyer(receptions, 'modou'));
  // Two envois of 90 hold 180 of the 200 allowed. The third makes 270 and cuts the first, the
  // fourth cuts the second, the fifth cuts the third.
  for (const un of siens) await un.pousser(90);
  expect(siens.map((s) => s.envoi.fin)).toEqual([
    ...['unavailable', 'unavailable', 'unavailable'],
    ...['en cours', 'en cours'],
  ]);
  for (const un of [autre, siens.at(-1)!]) await un.finir();
  expect([autre.envoi.fin, siens.at(-1)!.envoi.fin]).toEqual(['90 octets', '90 octets']);
  // Ce qui est fini ne compte plus.
  const suivant = envoyer(receptions, 'modou');
  // Only siens[3] still counts, with 90, so 100 more makes 190 and nobody is cut.
  await suivant.pousser(100);
  expect([siens[3]!.envoi.fin, suivant.envoi.fin]).toEqual(['en cours', 'en cours']);
});

it('un envoi coupé alors qu’un morceau lui arrivait ne compte plus du tout', async () => {
  const receptions = new Receptions(100, 150);
  // If each round left the late 30 bytes counted, five rounds would leave 150, the whole total,
  // and the last 100 bytes could not fit.
  for (let fois = 0; fois < 5; fois++) {
    const [ancien, nouveau] = ['modou', 'modou'].map((u) => envoyer(receptions, u));
    await ancien!.pousser(60);
    // The new one brings the account to 120 over 100, which cuts the old one while its own 30
    // bytes are on their way.
    await Promise.all([nouveau!.pousser(60), ancien!.pousser(30)]);
    expect([ancien!.envoi.fin, nouveau!.envoi.fin]).toEqual(['unavailable', 'en cours']);
    await nouveau!.finir();
  }
  const seul = envoyer(receptions, 'awa');
  await seul.pousser(100);
  await seul.finir();
  expect(seul.envoi.fin).toBe('100 octets');
});

it('quand tous ensemble remplissent la mémoire, celui qui en tient le plus cède', async () => {
  const receptions = new Receptions(200, 300);
  const [petit, gros, grosAussi] = ['awa', 'modou', 'modou'].map((u) => envoyer(receptions, u));
  for (const un of [petit, gros, grosAussi]) await un!.pousser(80);
  // Sans session, toute une ville a le même nom : elle n'a pas de part, elle compte dans le tout.
  const inconnu = envoyer(receptions, '');
  // The total goes from 240 to 320, over 300. The account modou holds the most, 160, so its oldest
  // envoi is cut.
  await inconnu.pousser(80);
  const fins = [petit, gros, grosAussi, inconnu].map((un) => un!.envoi.fin);
  expect(fins).toEqual(['en cours', 'unavailable', 'en cours', 'en cours']);
});

it('un téléphone qui laisse des envois derrière lui enregistre quand même le suivant', async () => {
  const banc = await ouvrirBanc();
  const ecoute = await ecouter(banc.serveur);
  const jeton = await banc.jeton('tresoriere');
  // Announces 15 MB, hands over 9 MB and never ends, so the server goes on holding what it
  // received.
  const laisser = async (): Promise<ClientRequest> => {
    const demande = request({
      port: ecoute.port,
      path: '/api/bd/ecrire',
      method: 'POST',
      headers: { Authorization: `Bearer ${jeton}`, 'Content-Length': 15_000_000 },
    });
    // A connection cut by the server emits an error, which would be thrown if nobody listened.
    demande.on('error', () => undefined);
    await new Promise<void>((parti) => demande.write(Buffer.alloc(9_000_000), () => parti()));
    return demande;
  };
  const ancienne = await laisser();
  // The wait starts before the other envois, so the answer cannot come unheard.
  const coupee = once(ancienne, 'response');
  for (let i = 0; i < 3; i++) await laisser();
  const [reponse] = (await coupee) as [IncomingMessage];
  expect(reponse.statusCode).toBe(503);
  const data = { groupeId: GROUPES.dahira.id, nom: 'Accueil' };
  const ops = [{ collection: 'commissions', id: 'c1', type: 'set', data }];
  // The filler takes this body far above the 4 KB under which a request is not counted at all.
  const suivant = await fetch(`http://127.0.0.1:${ecoute.port}/api/bd/ecrire`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${jeton}` },
    body: JSON.stringify({ ops, plein: 'a'.repeat(1_000_000) }),
  });
  expect(suivant.status).toBe(200);
  await ecoute.arreter();
  banc.serveur.fermer();
});

it('un envoi qui ne dit pas sa taille ne se lit pas : il peut venir en millions de miettes', async () => {
  const banc = await ouvrirBanc();
  const lire = vi.spyOn(banc.serveur.app, 'fetch');
  const ecoute = await ecouter(banc.serveur);
  const demande = request({ port: ecoute.port, path: '/api/v2/connexion', method: 'POST' });
  demande.on('error', () => undefined);
  const repond = once(demande, 'response');
  // Writing with no Content-Length makes Node send the body in chunks, with no size announced.
  demande.write('a');
  const [reponse] = (await repond) as [IncomingMessage];
  expect([reponse.statusCode, lire.mock.calls]).toEqual([411, []]);
  await ecoute.arreter();
  banc.serveur.fermer();
});
