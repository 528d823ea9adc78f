// Ce que pèsent, sur le réseau, les listes d'un groupe de 300 membres suivi depuis deux ans : telles
// quelles, puis compressées comme le navigateur les demande.
/* eslint-disable boundaries/dependencies -- la mesure interroge le vrai serveur */
import { get, type IncomingMessage } from 'node:http';
import { createGunzip } from 'node:zlib';
import { once } from 'node:events';
import { creerApplication } from '../../../serveur/application.ts';
import { ecouter } from '../../../serveur/ecoute.ts';
import { HorlogeReglable } from '../../../serveur/horloge.ts';
import { Magasin } from '../../../serveur/magasin.ts';
import { DEMO, GROUPES, semer } from '../../../serveur/semence/index.ts';
import { aBlanc } from '../promesses.ts';

const horloge = new HorlogeReglable('2026-03-10T10:00:00Z');
const magasin = new Magasin(':memory:', horloge);
const serveur = creerApplication({ magasin, horloge });
// Seeding ends before the server listens and before any list is weighed, so both passes over a
// collection read the same data. A dry run makes do with 12 members over one month.
await semer({ ...serveur, mdp: 'baobab 2026', taille: aBlanc ? 12 : 300, mois: aBlanc ? 1 : 24 });
const ecoute = await ecouter(serveur);
const adresse = `http://127.0.0.1:${ecoute.port}`;
const { jeton } = await serveur.comptes.ouvrir(DEMO.admin);

/** Suit une liste sur un flux neuf ; rend les octets reçus jusqu'à ce qu'elle soit entière. */
async function peser(collection: string, compresse: boolean): Promise<number> {
  // Node's http.get neither asks for compression nor undoes it by itself, unlike fetch. The header
  // therefore decides alone, and the compressed body has to go through createGunzip below before
  // its events can be read.
  const headers = compresse ? { 'Accept-Encoding': 'gzip' } : {};
  const demande = get(`${adresse}/api/flux?jeton=${encodeURIComponent(jeton)}`, { headers });
  const [reponse] = (await once(demande, 'response')) as [IncomingMessage];
  let octets = 0;
  reponse.on('data', (morceau: Buffer) => (octets += morceau.length));
  const clair = compresse ? reponse.pipe(createGunzip()) : reponse;
  let texte = '';
  for await (const morceau of clair.setEncoding('utf8') as AsyncIterable<string>) {
    texte += morceau;
    // A blank line ends an event in the stream. A chunk that stops elsewhere leaves an event cut
    // in the middle, so nothing is decided until the rest has come.
    if (!morceau.endsWith('\n\n')) continue;
    // The search covers the accumulated text, because a large snapshot arrives in several chunks
    // and only the first of them need hold its name.
    if (texte.includes('event: snap')) break;
    const flux = /"flux":"([^"]+)"/.exec(texte)?.[1];
    const filtres = [['groupeId', '==', GROUPES.dahira.id]];
    // The answer to this request is not read: the list itself arrives on the stream that is
    // already open, which flux designates.
    await fetch(`${adresse}/api/flux/abonner`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${jeton}` },
      body: JSON.stringify({ flux, ab: 'a1', collection, filtres, diff: true }),
    });
  }
  // The stream would otherwise stay open after the snapshot. Leaving the loop destroys only what
  // it was reading, which is the decompressor in the gzip case, so the request is closed
  // explicitly.
  demande.destroy();
  return octets;
}

const ko = (octets: number) => `${Math.round(octets / 1024)} Ko`;
const lignes: Record<string, Record<string, string>> = {};
for (const collection of ['members', 'cotisations']) {
  // The two passes run one after the other, each on its own stream. With 400 Ko plain and 40 Ko
  // compressed, the table shows 10 %.
  const [avant, apres] = [await peser(collection, false), await peser(collection, true)];
  lignes[collection] = {
    'sans compression': ko(avant),
    compressée: `${ko(apres)} (${((apres / avant) * 100).toFixed(0)} %)`,
  };
}
console.table(lignes);
await ecoute.arreter();
serveur.fermer();
