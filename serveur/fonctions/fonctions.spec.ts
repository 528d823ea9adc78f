/*
 * Exercises several functions behind `/.netlify/functions/` on a bench opened anew for each test:
 * how tokens and unknown names are handled, then alerts, reported errors and group icons. The
 * alert tests first write the message and the phones with `attendre`, call `notifier-rappel`, and
 * read what reached the bench's outbox. Icons are requested straight from the app, because their
 * test needs the redirect header.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import type { Champs } from '../../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const appeler = (qui: string | null, nom: string, corps?: Champs) =>
  banc.demander(qui, `/.netlify/functions/${nom}`, corps);

it('une fonction publique ignore un jeton périmé, une autre le refuse', async () => {
  const perime = await banc.jeton('membre');
  // 31 days in milliseconds, enough for the token to expire. `lieu` answers as if there were no
  // token, while `espace` refuses it.
  banc.horloge.avancer(31 * 86_400_000);
  expect(await appeler(perime, 'lieu')).toMatchObject({ statut: 200, corps: { pays: 'SN' } });
  const lister = { action: 'lister' };
  expect((await appeler(perime, 'espace', lister)).corps['code']).toBe('auth/id-token-expired');
  expect((await appeler(null, 'espace', lister)).statut).toBe(401);
  // Ni les fonctions absentes ni les noms de tout objet ne passent pour des fonctions.
  for (const nom of ['constructor', 'inconnue']) {
    expect((await appeler('membre', nom, lister)).corps['code']).toBe('fonction-inconnue');
  }
  const constructeur = await appeler('membre', 'espace', { action: 'constructor' });
  expect(constructeur.corps['code']).toBe('action-inconnue');
});

/** Un message dans la boite du membre, et les téléphones de ceux-ci. */
const attendre = (...uids: string[]) =>
  banc.serveur.magasin.ecrire([
    { collection: 'rappels', id: 'r1', type: 'set', data: { groupeId, membreId: DEMO.membre } },
    ...uids.map((membreId) => ({
      collection: 'jetonsPush',
      id: membreId,
      type: 'set' as const,
      data: { membreId },
    })),
  ]);

it('n’alerte que le téléphone de celui à qui un message vient d’être écrit', async () => {
  const { boite } = banc.serveur;
  // Both phones are registered, but message r1 belongs to the member alone, so the supervisor's
  // alert must be dropped: two requested, one notified.
  attendre(DEMO.membre, DEMO.superviseur);
  const envois = [DEMO.membre, DEMO.superviseur].map((membreId) => {
    return { membreId, rappelId: 'r1', titre: 'Rappel', corps: 'Mars' };
  });
  const demande = { groupeId, envois };
  expect((await appeler('membre', 'notifier-rappel', demande)).statut).toBe(403);
  expect((await appeler('tresoriere', 'notifier-rappel', demande)).corps['notifies']).toBe(1);
  const texte = 'Dahira Nouroul Houda — Rappel — Mars';
  expect(boite.envois).toMatchObject([{ a: DEMO.membre, texte }]);
});

it('une alerte sans fin part coupée, et ne garde pas en mémoire ce qui ne part pas', async () => {
  const { boite } = banc.serveur;
  attendre(DEMO.membre);
  const alerter = (titre: string, corps: string) => {
    const envois = [{ membreId: DEMO.membre, rappelId: 'r1', titre, corps }];
    return appeler('tresoriere', 'notifier-rappel', { groupeId, envois });
  };
  // The flag is set while the process runs, and `gc` appears in contexts created afterwards, hence
  // the new context on the next line.
  setFlagsFromString('--expose-gc');
  const ramasser = runInNewContext('gc') as () => void;
  const occupes = () => {
    // Collecting first leaves in the figure what is still referenced, given in MiB.
    ramasser();
    return process.memoryUsage().heapUsed / 1024 / 1024;
  };
  // The title is cut from 600 to 500 characters. The emoji takes two UTF-16 units, the 5000th and
  // 5001st of the body, so a cut at 5000 would split it; the text stops at 4999.
  await alerter('t'.repeat(600), `${'é'.repeat(4999)}😀 fin`);
  const [envoi] = boite.envois;
  expect(envoi?.texte).toBe(`Dahira Nouroul Houda — ${'t'.repeat(500)} — ${'é'.repeat(4999)}`);
  const avant = occupes();
  // A short slice of a string can keep its whole source in memory. Fifteen bodies of two million
  // characters would then hold nearly 30 MB, well over the 10 allowed below.
  for (let i = 0; i < 15; i++) await alerter('Rappel', 'é'.repeat(2_000_000));
  expect(boite.envois).toHaveLength(16);
  expect(occupes() - avant).toBeLessThan(10);
});

it('garde les erreurs que l’application signale, même sans session', async () => {
  const lot = { erreurs: [{ type: 'erreur', message: 'oups' }], natif: false };
  expect((await appeler(null, 'erreurs-app', lot)).statut).toBe(200);
  // One lot has eleven reports, one over the limit; the other has a single report that is too
  // long. Neither may leave a trace in the list.
  for (const erreurs of [Array(11).fill({}), [{ message: 'x'.repeat(100_000) }]]) {
    expect((await appeler('membre', 'erreurs-app', { erreurs })).statut).toBe(400);
  }
  expect(banc.serveur.erreurs).toEqual([{ ...lot, uid: null }]);
});

it('donne à l’application installée l’icône du groupe, sinon la sienne', async () => {
  const demander = async (g: string, t: string) => {
    const r = await banc.serveur.app.request(`/.netlify/functions/logo-groupe?g=${g}&t=${t}`);
    // A redirect is shown by its target, any other reply by its body.
    return [r.status, r.headers.get('location') ?? (await r.text())];
  };
  const data = `data:image/png;base64,${Buffer.from('image').toString('base64')}`;
  banc.serveur.magasin.ecrire([
    { collection: 'iconesGroupe', id: 'g1-192', type: 'set', data: { data } },
    { collection: 'iconesGroupe', id: 'g2-192', type: 'set', data: { data: 'data:text/html,<p>' } },
  ]);
  expect(await demander('g1', '192')).toEqual([200, 'image']);
  // An icon is stored for g2, but it is not an image, so the default is served as if there were
  // none.
  expect(await demander('g2', '192')).toEqual([302, '/icons/icon-192.png']);
  expect(await demander('g1', 'm512')).toEqual([302, '/icons/icon-maskable-512.png']);
});
