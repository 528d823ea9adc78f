/*
 * Exercises the server's test-only gestures: network faults, automatic reminders and the clock.
 * The tests share a bench opened once, so stored entries and clock changes carry over from one to
 * the next. Writes go through a real local port, while their effect is read straight from the
 * store, which still answers when the network is cut.
 */
import { ouvrirBanc, type Banc } from './banc.ts';
import { ecouter, type Ecoute } from './ecoute.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
let ecoute: Ecoute;
beforeAll(async () => {
  banc = await ouvrirBanc({ essais: true });
  // A lost reply is made by destroying the Node response, so these requests need a real
  // connection.
  ecoute = await ecouter(banc.serveur);
});
afterAll(async () => {
  await ecoute.arreter();
  banc.serveur.fermer();
});

/** Le statut reçu, ou « rien » quand la connexion tombe. */
async function ecrire(id: string): Promise<number | 'rien'> {
  const data = { groupeId: GROUPES.dahira.id, montant: 500, par: DEMO.tresoriere };
  const ops = [{ collection: 'entrees', id, type: 'set', creer: true, data }];
  const demande = fetch(`http://127.0.0.1:${ecoute.port}/api/bd/ecrire`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${await banc.jeton('tresoriere')}` },
    body: JSON.stringify({ ops }),
  });
  return demande.then(
    (reponse) => reponse.status,
    () => 'rien',
  );
}
const ecrite = (id: string) => banc.serveur.magasin.lire('entrees', id).exists;

it('perd la réponse après l’écriture, ou la demande avant elle', async () => {
  const { essais } = banc.serveur;
  essais.perdreReponse('/api/bd/ecrire');
  // The fault serves one request: the first d1 is stored without a reply, and its retry gets 409
  // because `creer` refuses an id that exists.
  expect([await ecrire('d1'), ecrite('d1'), await ecrire('d1')]).toEqual(['rien', true, 409]);
  essais.couperReseau();
  expect([await ecrire('d2'), ecrite('d2')]).toEqual(['rien', false]);
  essais.retablir();
  essais.refuser('/api/bd', 'unavailable', 503);
  // The path matches by prefix and the refusal fires once; the 200 also shows that the cut request
  // had stored nothing.
  expect([await ecrire('d2'), await ecrire('d2')]).toEqual([503, 200]);
});

it('dépose dans les boites ce que l’heure des rappels automatiques aurait envoyé', () => {
  const { essais, magasin } = banc.serveur;
  const texte = 'Pensez au mois de mars';
  essais.envoyerRappelsAuto(GROUPES.dahira.id, 'cotisation', texte);
  const filtres: [string, '==', string][] = [
    ['membreId', '==', DEMO.membre],
    ['texte', '==', texte],
  ];
  expect(magasin.chercher({ collection: 'rappels', filtres })).toHaveLength(1);
  expect(magasin.champs('groupes', GROUPES.dahira.id)?.['rappelAutoEtat']).toMatchObject({
    cotisation: {
      dernierEnvoi: '2026-03-10',
      dernierLe: { __ts: expect.any(Number) as number },
      nb: 11,
    },
  });
});

it('n’ouvre ses gestes qu’à un serveur lancé pour les essais', async () => {
  const ouvert = await banc.demander(null, '/essais/horloge', { instant: '2026-04-01T00:00:00Z' });
  expect(ouvert.statut).toBe(200);
  // Months count from zero, so 3 is April. The reminder test expects 10 March and must run before
  // this change.
  expect(new Date(banc.horloge.maintenant()).getUTCMonth()).toBe(3);
  const normal = await ouvrirBanc();
  const { status } = await normal.serveur.app.request('/essais/horloge', { method: 'POST' });
  expect(status).toBe(404);
  normal.serveur.fermer();
});
