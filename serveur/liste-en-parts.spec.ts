/*
 * Follows lists over a live stream and checks that a client applying each event ends with what the
 * database holds, even when documents change, the stream is cut or the list is stopped on the way.
 * Tenue plays that client: it applies parts and changes in order, and checks count and version sum
 * when the closing event comes. Other cases measure how the server shares its time between long
 * lists, repeated requests and several accounts. Each test opens its own bench and closes the
 * server afterwards.
 */
import { sommeVersions, type Champs, type SpecListe } from '../commun/regles/documents.ts';
import { ouvrirBanc, type Banc, type Evenement, type FluxLu } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';
import { chacunSonTour } from './tour-de-role.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const spec: SpecListe = {
  collection: 'entrees',
  filtres: [['groupeId', '==', groupeId]],
  diff: true,
};
/** Quarante tiennent dans une part. */
const entree = (id: string, plus: Champs = {}) => ({
  collection: 'entrees',
  id,
  type: 'set' as const,
  data: { groupeId, note: 'a'.repeat(300), ...plus },
});
const ecrire = (...ids: string[]) => banc.serveur.magasin.ecrire(ids.map((id) => entree(id)));
const effacer = (id: string) =>
  banc.serveur.magasin.ecrire([{ collection: 'entrees', id, type: 'delete' }]);
/**
 * Padded to four digits, so that the byte order of ids within one version is also their numeric
 * order: e0007 comes before e0010.
 */
const nom = (n: number) => `e${String(n).padStart(4, '0')}`;
const plusieurs = (nombre: number, debut = 0) =>
  Array.from({ length: nombre }, (_, n) => nom(debut + n));

/** La liste telle qu'une application la tient, événement après événement. */
class Tenue {
  readonly docs = new Map<string, number>();
  dernier: { version: number; id: string } | undefined;
  /** Les ids dans l'ordre où les parts les ont apportés. */
  readonly venus: string[] = [];
  finie = false;

  /**
   * The order matters: a new list first empties what was held, then documents are set, then
   * removals apply. A chg event stops there, since it belongs to no part and must not move the
   * resume point.
   */
  appliquer({ nom, data }: Evenement): void {
    const docs = data['docs'] as { id: string; version: number }[];
    if (data['neuve']) this.docs.clear();
    for (const { id, version } of docs) this.docs.set(id, version);
    for (const id of (data['suppr'] ?? []) as string[]) this.docs.delete(id);
    if (nom === 'chg') return;
    this.venus.push(...docs.map(({ id }) => id));
    // A part may bring no document; the previous resume point then stands.
    this.dernier = docs.at(-1) ?? this.dernier;
    this.finie = nom === 'suite';
    if (!this.finie) return;
    const versions = [...this.docs.values()].map((version) => ({ version }));
    expect([data['total'], data['somme']]).toEqual([versions.length, sommeVersions(versions)]);
  }

  async finir(flux: FluxLu): Promise<void> {
    while (!this.finie) this.appliquer((await flux.suivant())!);
  }
}

/**
 * The first event of a stream carries its id, which the subscription must quote. The resume fields
 * are spread last, so a caller can also replace the filters of the usual list.
 */
async function demander(reprise: Champs = {}): Promise<{ flux: FluxLu; id: unknown }> {
  const flux = await banc.flux('admin');
  const id = (await flux.suivant())?.data['flux'];
  const demande = { flux: id, ab: 'a1', parts: true, ...spec, ...reprise };
  await banc.demander('admin', '/api/flux/abonner', demande);
  return { flux, id };
}

/**
 * Asked of the database at the time of the check, so expected totals follow every write made by
 * the test and include whatever the group already held.
 */
const attendue = () => banc.serveur.magasin.marque(spec);

// Only the first part, about forty of 400 documents, is read before the changes. They leave the
// list three shorter: one added, two erased for good (1 and 350) and two moved to another group (2
// and 352), while 351 is erased and comes back.
it('ce qui change pendant que la liste vient n’est ni perdu ni en double', async () => {
  ecrire(...plusieurs(400));
  const { flux } = await demander();
  const tenue = new Tenue();
  tenue.appliquer((await flux.suivant())!);
  expect(tenue.finie).toBe(false);

  // Déjà partis, ou pas encore : changés, effacés, sortis du groupe, recréés, ajoutés.
  ecrire(nom(0), nom(399), 'ajoute');
  for (const id of [nom(1), nom(350), nom(351)]) effacer(id);
  ecrire(nom(351));
  banc.serveur.magasin.ecrire([
    entree(nom(2), { groupeId: GROUPES.perso.id }),
    entree(nom(352), { groupeId: GROUPES.perso.id }),
  ]);
  await tenue.finir(flux);
  expect(tenue.docs.size).toBe(attendue().total);
  // Ce qui n'est pas lu ne s'écrit pas d'avance : l'effacé n'est jamais parti.
  expect(tenue.venus).not.toContain(nom(350));
  // Rewritten documents take a newer version, so they move to the end of the list and still arrive
  // in a part.
  expect(tenue.venus).toEqual(expect.arrayContaining([nom(351), nom(399)]));
});

// Each turn reads one event, closes the stream and resumes from the last document received.
// Version alone would not do: many documents can share one, so the id says where to go on inside
// it.
it('reprend après une coupure au milieu d’un lot, et ne renvoie que ce qui manque', async () => {
  ecrire(...plusieurs(200));
  ecrire(...plusieurs(200, 200));
  const tenue = new Tenue();
  for (let coupures = 0; !tenue.finie; coupures++) {
    // About ten parts are enough for 400 documents; the bound stops the loop if resuming makes no
    // progress.
    expect(coupures).toBeLessThan(30);
    const { dernier } = tenue;
    const { flux } = await demander(dernier && { depuis: dernier.version, apres: dernier.id });
    tenue.appliquer((await flux.suivant())!);
    await flux.fermer();
    if (coupures === 3) ecrire(nom(0), 'ajoute');
  }
  expect(tenue.docs.size).toBe(attendue().total);
  const [enDouble] = tenue.venus.filter((id, n) => tenue.venus.indexOf(id) !== n);
  // The document e0000 had already come when it was rewritten after the fourth part, so it is the
  // one id received twice. The added one comes once, hence one arrival more than documents held.
  expect([enDouble, tenue.venus.length]).toEqual([nom(0), tenue.docs.size + 1]);

  // Tout connaître de la dernière version ne fait rien renvoyer.
  const { flux } = await demander({ depuis: Math.max(...tenue.docs.values()) });
  // Without a last id, reading starts at the version after the known one. Nothing is left, and the
  // list is not new because its first document is no later than that version.
  expect(await flux.suivant()).toMatchObject({ nom: 'suite', data: { docs: [], neuve: false } });
});

it('dit à qui revient ce qui a été supprimé, sans reprendre la liste', async () => {
  ecrire(...plusieurs(200));
  const tenue = new Tenue();
  await tenue.finir((await demander()).flux);
  const depuis = Math.max(...tenue.docs.values());
  banc.horloge.avancer(1000);
  // Supprimés ; l'un d'eux revient, un autre groupe en perd un aussi.
  for (const id of [nom(0), nom(7), nom(8)]) effacer(id);
  banc.serveur.magasin.ecrire([entree('ailleurs', { groupeId: GROUPES.perso.id })]);
  effacer('ailleurs');
  ecrire(nom(7), 'ajoute');
  const suite = (await (await demander({ depuis })).flux.suivant())!;
  tenue.appliquer(suite);
  // The document e0007 was erased and then recreated, so it comes back among the documents and not
  // among the removals. The one erased in the other group is not reported either.
  expect([suite.data['neuve'], suite.data['suppr']]).toEqual([false, [nom(0), nom(8)]]);
  expect([tenue.finie, tenue.docs.size]).toEqual([true, attendue().total]);
});

// The 600 documents need about fifteen parts. Seeing the second subscription within four events
// shows that the parts of both lists are interleaved.
it('une courte liste n’attend pas la fin d’une longue', async () => {
  ecrire(...plusieurs(600));
  const { flux, id } = await demander();
  const courte = { ...spec, collection: 'depenses' };
  await banc.demander('admin', '/api/flux/abonner', { flux: id, ab: 'a2', parts: true, ...courte });
  const recus: unknown[] = [];
  while (recus.at(-1) !== 'a2') recus.push((await flux.suivant())?.data['ab']);
  expect(recus.length).toBeLessThan(5);
});

describe('une longue liste où rien ne correspond', () => {
  const vide: Champs = { ...spec, filtres: [...spec.filtres!, ['note', '==', 'rien']] };
  // The offset shifts the subscription names, so that two requests sent together do not reuse each
  // other's: 50 from 0 gives b0 to b49, 50 from 50 gives b50 to b99.
  const abonnerBeaucoup = (flux: unknown, n: number, de = 0) =>
    banc.demander('admin', '/api/flux/abonner', {
      flux,
      demandes: Array.from({ length: n }, (_, i) => ({ ab: `b${de + i}`, parts: true, ...vide })),
    });

  it('se lit une fois par abonnement', async () => {
    ecrire(...plusieurs(50));
    const requete = vi.spyOn(banc.serveur.magasin, 'requete');
    const { flux } = await demander(vide);
    expect((await flux.suivant())?.data).toMatchObject({ total: 0, somme: 0, docs: [] });
    const lectures = requete.mock.calls.filter(([sql]) => /data FROM.*groupeId/s.test(sql));
    requete.mockRestore();
    // The rows read to decide whether the list is new are kept for the first part and for its
    // total and sum, so one read serves all three.
    expect(lectures).toHaveLength(1);
  });

  /** Combien de fois, au plus, `lectures` a grandi sans que le serveur puisse répondre à d'autres. */
  async function daffilee(lectures: () => number, travail: () => Promise<unknown>) {
    let [deja, plus, fini] = [0, 0, false];
    // Runs once per turn of the event loop and keeps the largest growth seen between two turns. A
    // result of 1 means the server gave way after each unit of work.
    const compter = () => {
      const faites = lectures();
      plus = Math.max(plus, faites - deja);
      deja = faites;
      if (!fini) setImmediate(compter);
    };
    compter();
    await travail();
    fini = true;
    return plus;
  }

  it('demandée cent fois, par deux demandes à la fois, laisse passer les autres entre deux', async () => {
    const { id } = await demander();
    // The spy is set after the first subscription, which is therefore not among the 100 calls.
    const { calls } = vi.spyOn(banc.serveur.tempsReel, 'abonner').mock;
    const plus = await daffilee(
      () => calls.length,
      async () => {
        const tous = [abonnerBeaucoup(id, 50), abonnerBeaucoup(id, 50, 50)];
        expect((await Promise.all(tous)).map(({ corps }) => corps['refus'])).toEqual([[], []]);
      },
    );
    expect([calls.length, plus]).toEqual([100, 1]);
  });

  it.each([
    { cas: 'lue', chemin: '/api/bd/requete', lit: 'lignes', corps: vide },
    { cas: 'écrite', chemin: '/api/bd/ecrire', lit: 'ecrire', corps: { ops: [] } },
  ] as const)('$cas par trente demandes de trois comptes, de même', async ({ lit, ...essai }) => {
    const { calls } = vi.spyOn(banc.serveur.magasin, lit).mock;
    // Keeps the calls of this test only: an empty list of operations for the write, or a query
    // holding the word rien for the read.
    const lectures = () =>
      calls.filter(([quoi]) => /^\[\]$|rien/.test(JSON.stringify(quoi))).length;
    const qui = ['admin', 'tresoriere', 'superviseur'];
    const plus = await daffilee(lectures, () =>
      Promise.all(
        Array.from({ length: 30 }, (_, i) => banc.demander(qui[i % 3]!, essai.chemin, essai.corps)),
      ),
    );
    expect([lectures(), plus]).toEqual([30, 1]);
  });

  it('demandée sans fin par un compte, n’en fait attendre qu’une ou deux aux autres', async () => {
    const sonTour = chacunSonTour();
    const faits: string[] = [];
    const travailler = async (qui: string, ms: number) => {
      await sonTour(qui);
      // Holds the thread on purpose, as a long synchronous read would; a timer would let the
      // others through and prove nothing.
      for (const debut = performance.now(); performance.now() - debut < ms;);
      faits.push(qui);
    };
    const longs = Array.from({ length: 10 }, () => travailler('modou', 20));
    const courts = Array.from({ length: 20 }, () => travailler('awa', 0));
    await Promise.all([...longs, ...courts]);
    // Counts the long jobs done before the last short one. Served strictly in order of arrival,
    // all ten would come first.
    const devant = faits.slice(0, faits.lastIndexOf('awa')).filter((qui) => qui === 'modou');
    expect([faits.length, devant.length < 4]).toEqual([30, true]);
  });

  it('suivie en entier, ne repart qu’une fois pour cent changements à la fois', async () => {
    const { flux, id } = await demander();
    await flux.suivant();
    const entiere = { ...spec, limit: 5 };
    await banc.demander('admin', '/api/flux/abonner', { flux: id, ab: 'e', ...entiere });
    await flux.suivant();
    const { calls } = vi.spyOn(banc.serveur.magasin, 'lignes').mock;
    // The hundred writes follow one another without an await, so the server cannot send between
    // them. One read afterwards must be enough, and it must show the last version.
    for (let i = 0; i < 100; i++) ecrire('0');
    const recus = [await flux.suivant()];
    while (recus.at(-1)?.nom !== 'snap') recus.push(await flux.suivant());
    expect(calls).toHaveLength(1);
    const [premier] = recus.at(-1)!.data['docs'] as { version: number }[];
    expect(premier?.version).toBe(banc.serveur.magasin.lire('entrees', '0').version);
  });

  it('quittée aussitôt demandée, elle ne se suit plus', async () => {
    ecrire(...plusieurs(1000));
    const { flux, id } = await demander(vide);
    await flux.suivant();
    const demandes = abonnerBeaucoup(id, 20);
    // La première est servie, les autres attendent leur tour.
    await flux.suivant();
    // Sent while b19 still waits its turn, so its pending subscription must be dropped and not
    // opened later.
    const quitter = banc.demander('admin', '/api/flux/desabonner', { flux: id, ab: 'b19' });
    await Promise.all([demandes, quitter]);
    banc.serveur.magasin.ecrire([entree('neuve', { note: 'rien' })]);
    await banc.demander('admin', '/api/flux/signe', { flux: id });
    const changes: unknown[] = [];
    // The vie event follows the sign asked for after the write, so reading up to it takes in the
    // changes announced before. b18 shows that the write did match the list, which gives the
    // absence of b19 its meaning.
    for (let e = await flux.suivant(); e?.nom !== 'vie'; e = await flux.suivant()) {
      if (e?.nom === 'chg') changes.push(e.data['ab']);
    }
    expect(changes).toContain('b18');
    expect(changes).not.toContain('b19');
  });
});

it.each([
  {
    cas: 'un désabonnement',
    arreter: (id: unknown) =>
      banc.demander('admin', '/api/flux/desabonner', { flux: id, ab: 'a1' }),
    dernier: undefined,
  },
  {
    cas: 'un groupe cédé',
    arreter: () => {
      const data = { clientUid: DEMO.perso };
      banc.serveur.magasin.ecrire([{ collection: 'groupes', id: groupeId, type: 'update', data }]);
    },
    dernier: 'erreur',
  },
])('$cas arrête la liste en route', async ({ arreter, dernier }) => {
  ecrire(...plusieurs(600));
  const { flux, id } = await demander();
  await arreter(id);
  await banc.demander('admin', '/api/flux/signe', { flux: id });
  const recus: (string | undefined)[] = [];
  while (recus.at(-1) !== 'vie') recus.push((await flux.suivant())?.nom);
  // Deux parts attendaient déjà d'être lues.
  expect(recus.filter((recu) => recu === 'part').length).toBeLessThan(4);
  // An unsubscription ends the list without a word, so nothing but parts and vie is found; a group
  // that changes hands ends it with an error event.
  expect(recus.find((recu) => recu !== 'part' && recu !== 'vie')).toBe(dernier);
  ecrire('apres');
  banc.serveur.tempsReel.couper();
  // The write made after the stop must announce nothing: the next thing read is the end of the
  // stream.
  expect(await flux.suivant()).toBeNull();
});
