/*
 * Exercises live subscriptions from the outside: a stream is opened, its first message gives an
 * id, a separate request quotes that id to subscribe, and writes made straight in the store must
 * come back as messages in a known order. Each test has a fresh bench, so documents do not pass
 * from one to another. Messages are read one at a time, and one left unread shifts all the
 * following expectations. Several of the later tests build their own `TempsReel` or `Sorties` with
 * small limits to see which stream or response is cut.
 */
import { Hono } from 'hono';
import { sommeVersions, type Champs, type SpecListe } from '../commun/regles/documents.ts';
import { Appelant } from './appelant.ts';
import { FluxLu, ouvrirBanc, type Banc } from './banc.ts';
import { compresser } from './compression.ts';
import { ecouter } from './ecoute.ts';
import { TempsReel } from './flux.ts';
import { Sorties } from './sorties.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
/**
 * The threshold of 1000 is what the tests play with: 2000 is in the list, 10 and 500 are outside
 * it. `plus` adds or replaces keys, mainly `diff: true`, which asks for changes instead of the
 * whole list each time.
 */
const depenses = (plus: Champs = {}) => ({
  collection: 'depenses',
  filtres: [
    ['groupeId', '==', groupeId],
    ['montant', '>=', 1000],
  ],
  ...plus,
});

/** Un abonnement « a1 », ses réponses lues une à une. */
async function suivre(
  qui: string,
  spec: Champs,
): Promise<{ flux: FluxLu; id: unknown; refus: Champs }> {
  const flux = await banc.flux(qui);
  // The first message must be read before subscribing, since the request needs its id. The answer
  // to the subscription itself is left in the stream for the caller to read.
  const id = (await flux.suivant())?.data['flux'];
  const { corps } = await banc.demander(qui, '/api/flux/abonner', { flux: id, ab: 'a1', ...spec });
  return { flux, id, refus: corps };
}

/**
 * Writes straight into the store, without the rights and forms of the HTTP route. One call is one
 * batch, null deletes, and `groupeId` is supplied so that the amount alone decides whether a
 * document belongs to the list.
 */
const ecrire = (...docs: [string, Champs | null][]) =>
  banc.serveur.magasin.ecrire(
    docs.map(([id, data]) =>
      data
        ? { collection: 'depenses', id, type: 'set', data: { groupeId, ...data } }
        : { collection: 'depenses', id, type: 'delete' },
    ),
  );

const ids = (docs: unknown) => (docs as { id: string }[]).map((d) => d.id);

it('envoie la liste entière, puis les seuls changements, un message par lot', async () => {
  const { flux } = await suivre('tresoriere', depenses({ diff: true }));
  const entiere = await flux.suivant();
  expect(entiere?.nom).toBe('snap');
  // `ids` builds a new array on each call, so sorting the second one leaves the first as it was
  // received. With no `orderBy`, the list must arrive in order of id.
  expect(ids(entiere?.data['docs'])).toEqual(ids(entiere?.data['docs']).sort());

  // The three batches are written before anything is read, and still have to give three separate
  // messages. `petite`, at 10, is below the threshold and must not appear.
  ecrire(['petite', { montant: 10 }], ['d1', { montant: 2000 }], ['d2', { montant: 3000 }]);
  ecrire(['d1', { montant: 2500 }], ['d2', { montant: 500 }]);
  ecrire(['d1', null], ['petite', null]);

  const lu = async () => {
    const { nom, data } = (await flux.suivant()) ?? { nom: '', data: {} };
    return [nom, data['ab'], ids(data['docs']), data['suppr']];
  };
  expect(await lu()).toEqual(['chg', 'a1', ['d1', 'd2'], []]);
  // Une dépense qui ne remplit plus les filtres s'en va comme une dépense effacée.
  expect(await lu()).toEqual(['chg', 'a1', ['d1'], ['d2']]);
  // The last batch deletes two documents but announces one: `petite` was not in the list, so its
  // removal concerns nobody following it.
  expect(await lu()).toEqual(['chg', 'a1', [], ['d1']]);
});

it('n’envoie que la suite à qui connaît déjà la liste, avec le compte de ce qu’elle contient', async () => {
  const { flux, id } = await suivre('tresoriere', depenses({ diff: true }));
  const docs = (await flux.suivant())?.data['docs'] as { version: number }[];
  // The highest version already received marks the point from which the device wants the rest.
  const depuis = Math.max(...docs.map(({ version }) => version));
  const reprendre = async (spec: Champs) => {
    const demande = { flux: id, ab: 'a2', depuis, ...spec };
    await banc.demander('tresoriere', '/api/flux/abonner', demande);
    const { nom, data } = (await flux.suivant())!;
    return [nom, data['total'], (data['docs'] as unknown[]).length];
  };
  // Nothing has changed since: no document is sent, and `total` equals the number already held,
  // which lets the device confirm that its copy is complete.
  expect(await reprendre(depenses({ diff: true }))).toEqual(['suite', docs.length, 0]);
  // Both subscriptions are closed before the write. Otherwise a `chg` message would come first and
  // be read in place of the `suite` under test.
  await banc.demander('tresoriere', '/api/flux/desabonner', { flux: id, ab: 'a1' });
  await banc.demander('tresoriere', '/api/flux/desabonner', { flux: id, ab: 'a2' });
  ecrire(['d1', { montant: 2000 }], ['petite', { montant: 10 }]);
  // Of the two documents written only `d1`, at 2000, meets the filters, hence one more in the
  // total and one document sent.
  expect(await reprendre(depenses({ diff: true }))).toEqual(['suite', docs.length + 1, 1]);
  // Without `diff`, `depuis` has no effect and the whole list comes back.
  expect((await reprendre(depenses()))[0]).toBe('snap');
});

it('dit d’une liste restaurée qu’elle n’est plus celle que l’appareil connaît', () => {
  const { magasin } = banc.serveur;
  ecrire(['d1', { montant: 2000 }]);
  const spec = depenses({ diff: true }) as unknown as SpecListe;
  const sauvegarde = magasin.lire('depenses', 'd1').version!;
  banc.horloge.avancer(60_000);
  ecrire(['d1', { montant: 9000 }]);
  const connue = magasin.chercher(spec);
  // Imitates a restored backup by putting back the version noted before the second write, directly
  // in SQL because a write through the store would give a new one.
  magasin.base.exec(`UPDATE documents SET version = ${sauvegarde} WHERE id = 'd1'`);
  const { total, somme } = magasin.marque(spec);
  // The number of documents has not moved, so the count alone cannot reveal the restoration; the
  // sum of the versions on the next lines does.
  expect(total).toBe(connue.length);
  expect(somme).not.toBe(sommeVersions(connue));
});

it('renvoie la liste entière à qui demande un nombre limité de documents', async () => {
  const { flux } = await suivre(
    'tresoriere',
    depenses({ diff: true, orderBy: [['montant', 'desc']], limit: 1 }),
  );
  await flux.suivant();
  ecrire(['d1', { montant: 9_000_000 }]);
  const suite = await flux.suivant();
  // At 9,000,000 `d1` takes the only place and pushes another document out. The answer is a
  // complete `snap` even though `diff` was asked for.
  expect([suite?.nom, ids(suite?.data['docs'])]).toEqual(['snap', ['d1']]);
});

it('abonne plusieurs fois d’une seule demande ; un refus ne regarde que le sien', async () => {
  const flux = await banc.flux('membre');
  const id = (await flux.suivant())?.data['flux'];
  const { corps } = await banc.demander('membre', '/api/flux/abonner', {
    flux: id,
    demandes: [
      { ab: 'a1', collection: 'members', id: DEMO.membre },
      { ab: 'a2', ...depenses({ diff: true }) },
      { ab: 'a3', collection: 'groupes', id: groupeId },
    ],
  });
  expect(corps['refus']).toMatchObject([{ ab: 'a2', code: 'permission-denied', statut: 403 }]);
  // Nothing is sent on the stream for `a2`: its refusal is in the body of the request, and the
  // next two messages belong to `a1` and `a3`, in the order asked.
  const suivants = [await flux.suivant(), await flux.suivant()];
  expect(suivants.map((e) => [e?.nom, e?.data['ab']])).toEqual([
    ['doc', 'a1'],
    ['doc', 'a3'],
  ]);
});

it('suit un document de son absence à son effacement', async () => {
  const { flux } = await suivre('tresoriere', { collection: 'depenses', id: 'd1' });
  // Another document of the same collection must produce no message; if it did, the three states
  // read below would be shifted by one.
  ecrire(['autre', { montant: 1 }]);
  ecrire(['d1', { montant: 1 }]);
  ecrire(['d1', null]);
  const etats = [await flux.suivant(), await flux.suivant(), await flux.suivant()];
  expect(etats.map((e) => (e?.data['doc'] as Champs)['exists'])).toEqual([false, true, false]);
});

it('d’un document écrit plusieurs fois dans un même lot, n’annonce que le dernier état', async () => {
  const { flux, id } = await suivre('tresoriere', { collection: 'depenses', id: 'd1' });
  await flux.suivant();
  await banc.demander('tresoriere', '/api/flux/abonner', {
    ...{ flux: id, ab: 'a2' },
    ...depenses({ diff: true }),
  });
  await flux.suivant();
  // The writes inside the transaction form a single batch, announced once when it ends, although
  // `ecrire` is called for each amount.
  const lot = (...montants: number[]) =>
    banc.serveur.magasin.transaction(() => {
      for (const montant of montants) ecrire(['d1', { montant }]);
    });
  lot(2000, 3000);
  // Sortie de la liste, puis revenue : elle y est.
  lot(10, 4000);
  // Each batch gives two messages, in the order of the subscriptions: the document for `a1`, then
  // the list for `a2`. Neither 2000 nor 10 is seen, and `suppr` stays empty because `d1` ends the
  // second batch inside the list.
  for (const montant of [3000, 4000]) {
    expect((await flux.suivant())?.data['doc']).toMatchObject({ data: { montant } });
    const { docs, suppr } = (await flux.suivant())!.data;
    expect([docs, suppr]).toMatchObject([[{ data: { montant } }], []]);
  }
});

it('remplace l’abonnement qui reprend le même nom, et se tait après un désabonnement', async () => {
  const { flux, id } = await suivre('tresoriere', depenses({ diff: true }));
  await flux.suivant();
  const demande = { flux: id, ab: 'a1' };
  await banc.demander('tresoriere', '/api/flux/abonner', {
    ...demande,
    collection: 'depenses',
    id: 'd1',
  });
  expect((await flux.suivant())?.nom).toBe('doc');
  await banc.demander('tresoriere', '/api/flux/desabonner', demande);
  ecrire(['d1', { montant: 5000 }]);
  // Proves silence without waiting for a delay. The sign of life is asked for after the write, so
  // an announcement of `d1` would be read before `vie`.
  await banc.demander('tresoriere', '/api/flux/signe', demande);
  expect((await flux.suivant())?.nom).toBe('vie');
});

it('ferme ce qu’un groupe cédé ne permet plus de suivre, avant d’y envoyer quoi que ce soit', async () => {
  const { flux } = await suivre('admin', depenses({ diff: true }));
  await flux.suivant();
  const data = { clientUid: DEMO.perso };
  // The group changes hands in the same batch as the expense. The next message must be the error,
  // not the expense of 9999: the right to follow is judged on the state after the batch.
  banc.serveur.magasin.ecrire([
    { collection: 'groupes', id: groupeId, type: 'update', data },
    { collection: 'depenses', id: 'd1', type: 'set', data: { groupeId, montant: 9999 } },
  ]);
  expect(await flux.suivant()).toMatchObject({
    nom: 'erreur',
    data: { ab: 'a1', code: 'permission-denied' },
  });
  ecrire(['d2', { montant: 5000 }]);
  // Cutting the streams gives a definite end to read. A null straight after the error shows that
  // nothing was sent for `d2`.
  banc.serveur.tempsReel.couper();
  expect(await flux.suivant()).toBeNull();
});

it('refuse un abonnement d’un statut que l’application ne prend pas pour une panne', async () => {
  const { id, refus } = await suivre('membre', depenses());
  expect(refus['code']).toBe('permission-denied');
  const demander = (qui: string, flux: unknown) =>
    banc.demander(qui, '/api/flux/abonner', { flux, ab: 'a', collection: 'parametres', id: 'x' });
  // The stream outlives the earlier refusal: its owner can still subscribe with the same id.
  expect((await demander('membre', id)).statut).toBe(200);
  // Le flux d'un autre, ou un flux oublié : l'application en ouvrira un neuf.
  expect(await demander('tresoriere', id)).toMatchObject({
    statut: 404,
    corps: { code: 'not-found' },
  });
});

it('part compressé, événement par événement, et s’oublie avec la page fermée', async () => {
  const ecoute = await ecouter(banc.serveur);
  const page = new AbortController();
  const adresse = `http://127.0.0.1:${ecoute.port}/api/flux?jeton=${await banc.jeton('membre')}`;
  const { status, headers, body } = await fetch(adresse, { signal: page.signal });
  expect([status, headers.get('cache-control'), headers.get('content-encoding')]).toEqual([
    200,
    'no-store',
    'gzip',
  ]);
  // `fetch` undoes the gzip by itself, so events are read as plain text. Receiving the first one
  // while the connection stays open shows that it is not held back until the end.
  const flux = new FluxLu(body!);
  const id = (await flux.suivant())?.data['flux'];
  await banc.demander('membre', '/api/flux/signe', { flux: id });
  expect((await flux.suivant())?.nom).toBe('vie');
  expect(banc.serveur.tempsReel.ouverts).toBe(1);
  page.abort();
  // The server learns of the closed page a little later, through the connection, so the count is
  // polled for up to ten seconds.
  await vi.waitFor(() => expect(banc.serveur.tempsReel.ouverts).toBe(0), 10_000);
  await ecoute.arreter();
});

it('personne ne fait refaire mille listes à chaque écriture', async () => {
  const flux = await banc.flux('admin');
  const id = (await flux.suivant())?.data['flux'];
  const abonner = async (ab: number, plus: Champs) => {
    const corps = { flux: id, ab: `l${ab}`, ...depenses(plus) };
    return (await banc.demander('admin', '/api/flux/abonner', corps)).statut;
  };
  const statuts = [];
  for (let ab = 0; ab < 5; ab++) statuts.push(await abonner(ab, { limit: 5 }));
  // Lists with a `limit` are rationed on a stream: the fourth is accepted and the fifth gets 429.
  // A `diff` list is still accepted after that. The names all differ, so no subscription frees a
  // place by replacing another.
  expect([statuts[3], statuts[4], await abonner(50, { diff: true })]).toEqual([200, 429, 200]);
  await flux.fermer();
});

it('le plus ancien de 50 flux laisse sa place, et seulement chez ce compte', async () => {
  const { magasin } = banc.serveur;
  const tempsReel = new TempsReel(magasin);
  const ouvrir = (uid: string) => new FluxLu(tempsReel.ouvrir(Appelant.titulaire(magasin, uid)));
  ouvrir(DEMO.tresoriere);
  const siens = Array.from({ length: 51 }, () => ouvrir(DEMO.membre));
  // One stream for the treasurer and 51 for the member make 52, of which one is closed. The
  // treasurer's is older than all the others and stays, since places are counted by account.
  expect(tempsReel.ouverts).toBe(51);
  const [premier, ...restent] = siens;
  expect([(await premier!.suivant())?.nom, await premier!.suivant()]).toEqual(['pret', null]);
  // Perdus sur une mauvaise ligne, ils n'ôtent pas ses listes au dernier.
  const qui = Appelant.titulaire(magasin, DEMO.membre);
  for (const flux of restent) {
    const id = (await flux.suivant())?.data['flux'];
    const suivre = (ab: number) =>
      tempsReel.abonner(id, `a${ab}`, { collection: 'members', id: DEMO.membre }, qui);
    // 50 streams with 30 subscriptions each make 1500 for one account. There is no assertion: the
    // test passes if none of these calls throws.
    for (let ab = 0; ab < 30; ab++) suivre(ab);
  }
  tempsReel.fermer();
});

it('tous les flux ensemble ne remplissent pas la mémoire : celui qui lit le moins se coupe', async () => {
  const finis: string[] = [];
  const sorties = new Sorties(100_000, 60_000);
  const ouvrir = (nom: string) => sorties.ouvrir(() => finis.push(nom));
  const [muet, lent, lu] = [ouvrir('muet'), ouvrir('lent'), ouvrir('lu')];
  const lecteur = new FluxLu(lu.corps);
  muet.envoyer('snap', JSON.stringify('a'.repeat(35_000)));
  lent.envoyer('snap', JSON.stringify('a'.repeat(5_000)));
  // Twenty messages of about 15,000 characters make 300,000 in all, far over the shared limit of
  // 60,000. As each is read before the next is sent, at most 35,000 + 5,000 + 15,000 = 55,000 are
  // waiting and no stream is cut.
  for (let n = 0; n < 20; n++) {
    lu.envoyer('snap', JSON.stringify({ a: 'a'.repeat(15_000) }));
    await lecteur.suivant();
  }
  expect(finis).toEqual([]);
  // Now 35,000 + 5,000 + 22,000 = 62,000 are waiting, over 60,000. The one cut is `muet`, which
  // holds the most, and not `lent`, whose message caused the excess.
  lent.envoyer('snap', JSON.stringify('a'.repeat(22_000)));
  expect(finis).toEqual(['muet']);
});

it('de longues réponses que personne ne lit comptent avec les flux', async () => {
  // The body is a JSON string, and its two quotes count as two bytes, hence the `- 2`: asking for
  // 2,000,000 gives exactly that many.
  const app = new Hono()
    .use(compresser(new Sorties(10e6, 6e6)))
    .get('/:poids', (c) => c.json('a'.repeat(Number(c.req.param('poids')) - 2)));
  const demander = async (poids: number) => app.request(`/${poids}`);
  const lire = async (reponse: Response) => (await reponse.bytes()).length;
  const oubliee = await demander(4e6);
  expect(await lire(await demander(2e6))).toBe(2e6);
  // Lue, elle ne compte plus.
  const suivante = await demander(1.5e6);
  // Unread, 4 + 1.5 + 2.5 = 8 million exceed the 6 million allowed together. The largest,
  // `oubliee`, is given up, which leaves 4 million and keeps `suivante` readable to its end.
  await demander(2.5e6);
  await expect(lire(oubliee)).rejects.toThrow('abandonnée');
  expect(await lire(suivante)).toBe(1.5e6);
});

it('un flux que personne ne lit plus se coupe avant de remplir la mémoire', async () => {
  const { magasin } = banc.serveur;
  // The first number bounds what a single stream may keep waiting; undefined leaves the second
  // parameter of `TempsReel` at its default.
  const tempsReel = new TempsReel(magasin, undefined, new Sorties(10_000));
  const qui = Appelant.titulaire(magasin, DEMO.membre);
  const lu = new FluxLu(tempsReel.ouvrir(qui));
  const id = (await lu.suivant())?.data['flux'];
  const fiche = { collection: 'members', id: DEMO.membre };
  tempsReel.abonner(id, 'a1', fiche, qui);
  // Each call sets a different number, so that each write is a real change and adds a message to
  // the stream, which is not read again after its first one.
  const changer = (mdpMajLe: number) =>
    magasin.ecrire([{ ...fiche, type: 'update', data: { mdpMajLe } }]);
  changer(0);
  // One waiting change fits within 10,000, so the cut seen below comes from accumulation and not
  // from the first message.
  expect(tempsReel.ouverts).toBe(1);
  for (let n = 1; n < 100; n++) changer(n);
  expect(tempsReel.ouverts).toBe(0);
  tempsReel.fermer();
});
