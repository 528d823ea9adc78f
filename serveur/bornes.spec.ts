/*
 * Pushes the server's limits to their edge and one step beyond, then checks the queues, indexes
 * and costs that keep it responsive. Most cases go through `banc.demander`, hence through the real
 * routes; a few call the store or a function directly, and `repondre` gives their outcome the same
 * shape. A single bench, opened before the first test, serves them all: documents written by one
 * remain for the next, so identifiers must differ and open streams must be given back.
 */
import type { Champs } from '../commun/regles/documents.ts';
import { AdressesPush } from './adresses-push.ts';
import { groupeParCode } from './annuaire.ts';
import { Appelant } from './appelant.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { HACHAGES_EN_ATTENTE_MAX, HACHAGES_MAX } from './bornes.ts';
import { hacherMdp } from './comptes.ts';
import { mdpActuelJuste, reconnaitre } from './connexion.ts';
import { creerGroupe } from './creation-groupe.ts';
import type { Magasin } from './magasin.ts';
import { Refus } from './refus.ts';
import { DEMO, GROUPES } from './semence/index.ts';
import { tourDeRole } from './tour-de-role.ts';

let banc: Banc;
beforeAll(async () => void (banc = await ouvrirBanc()));
afterAll(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
/**
 * Also serves as filler: repeated n times, it makes n valid conditions, so that their number alone
 * can cause a refusal.
 */
const duGroupe = ['groupeId', '==', groupeId];
const chercher = (plus: Champs) =>
  banc.demander('tresoriere', '/api/bd/requete', { collection: 'depenses', ...plus });
const mettreAJour = (data: Champs) => {
  const op = { collection: 'members', id: DEMO.membre, type: 'update', data };
  return banc.demander('admin', '/api/bd/ecrire', { ops: [op] });
};
const abonner = async (ab: string) => {
  const flux = await banc.flux('tresoriere');
  // The stream's first event carries its identifier, without which no subscription can be attached
  // to it.
  const id = (await flux.suivant())?.data['flux'];
  const demande = { flux: id, ab, collection: 'depenses', filtres: [duGroupe] };
  const reponse = await banc.demander('tresoriere', '/api/flux/abonner', demande);
  await flux.fermer();
  return reponse;
};

/** Ce que répondrait le serveur à ce travail, fait sans passer par le réseau. */
const repondre = (travail: () => void) => {
  // A `Refus` becomes a status, as the server would do. Any other error is thrown again, so that a
  // breakdown does not pass for an expected refusal.
  try {
    travail();
    return { statut: 200 };
  } catch (erreur) {
    if (!(erreur instanceof Refus)) throw erreur;
    return { statut: erreur.statut };
  }
};
const participation = (i: number) => ({
  id: `p${i}`,
  montant: 500,
  date: '2026-03-10',
  tresorierId: DEMO.tresoriere,
});
/**
 * Writes straight to the store, with no caller and so no rights to satisfy.
 */
const poserGroupes = (clientUid: string, n: number) => {
  const groupe = (i: number) =>
    ({ collection: 'groupes', id: `${clientUid}${i}`, type: 'set', data: { clientUid } }) as const;
  banc.serveur.magasin.ecrire(Array.from({ length: n }, (_, i) => groupe(i)));
};

/** `faire(n)` réussit à la borne, et se refuse un cran plus loin. */
it.each([
  {
    quoi: 'le nom d’un champ écrit',
    borne: 200,
    // "champs." already takes 7 characters: for 200, 193 letters follow.
    faire: (n: number) => mettreAJour({ [`champs.${'a'.repeat(n - 7)}`]: { __fv: 'delete' } }),
  },
  {
    quoi: 'les conditions d’une liste',
    borne: 6,
    faire: (n: number) => chercher({ filtres: Array.from({ length: n }, () => duGroupe) }),
  },
  {
    quoi: 'le champ d’un filtre',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe, ['a'.repeat(n), '==', 1]] }),
  },
  {
    quoi: 'la valeur d’un filtre',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe, ['motif', '==', 'a'.repeat(n)]] }),
  },
  {
    quoi: 'une des valeurs d’un filtre',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe, ['motif', 'in', ['a'.repeat(n)]]] }),
  },
  {
    quoi: 'le champ qui range une liste',
    borne: 200,
    faire: (n: number) => chercher({ filtres: [duGroupe], orderBy: ['a'.repeat(n)] }),
  },
  { quoi: 'le nom d’un abonnement', borne: 200, faire: (n: number) => abonner('a'.repeat(n)) },
  {
    quoi: 'les abonnements d’une demande',
    borne: 200,
    // The stream does not exist and the entries name no collection, yet the answer is 200:
    // refusals of single entries travel in the body. Only a list that is too long refuses the
    // whole request.
    faire: (n: number) => {
      const demandes = Array.from({ length: n }, (_, i) => ({ ab: `a${i}` }));
      return banc.demander('tresoriere', '/api/flux/abonner', { flux: 'perdu', demandes });
    },
  },
  {
    quoi: 'le poids d’un document',
    borne: 4 * 1024 * 1024,
    refus: 413,
    faire: (n: number) => {
      // The envelope `{"a":""}` weighs 8 characters, deducted so that the document's JSON measures
      // exactly n.
      const data = { a: 'a'.repeat(n - '{"a":""}'.length) };
      const op = { collection: 'parametres', id: 'lourd', type: 'set', data } as const;
      return repondre(() => banc.serveur.magasin.ecrire([op]));
    },
  },
  {
    quoi: 'les valeurs d’une demande',
    borne: 200_000,
    refus: 413,
    faire: (n: number) => {
      // Un texte n'en est qu'une, quoi qu'il énumère.
      const texte = '"Awa", [Modou], {Fatou}\\'.repeat(100_000);
      // Four values are already there: the body, `texte`, `ops` and `plein`. With 199,996 zeros
      // the total is 200,000. The text is full of commas, brackets and quotes, which must not be
      // counted as values, and the empty `ops` leaves nothing to write.
      const corps = { texte, ops: [], plein: Array.from({ length: n - 4 }, () => 0) };
      return banc.demander('tresoriere', '/api/bd/ecrire', corps);
    },
  },
  {
    quoi: 'les étages d’une valeur',
    borne: 50,
    faire: (n: number) => {
      const fiche = { collection: 'journal', id: 'absente', type: 'delete' };
      // La fiche est le premier étage.
      const texte = JSON.parse('['.repeat(n - 1) + '0' + ']'.repeat(n - 1)) as unknown;
      return banc.demander('tresoriere', '/api/bd/ecrire', {
        ops: [{ ...fiche, data: { texte } }],
      });
    },
  },
  {
    quoi: 'les participations d’un événement',
    borne: 10_000,
    faire: (n: number) => {
      const contributions = Array.from({ length: n }, (_, i) => participation(i));
      const data = { groupeId, nom: 'Magal', contributions };
      // The identifier contains n, so the second call creates another event instead of modifying
      // the first.
      const op = { collection: 'evenements', id: `e${n}`, type: 'set', data };
      return banc.demander('tresoriere', '/api/bd/ecrire', { ops: [op] });
    },
  },
  {
    quoi: 'les groupes d’un compte',
    borne: 100,
    faire: (n: number) => {
      const groupe = { nom: 'Daara', type: 'dahira', prixCarte: 0 };
      // Leaves one place free: 99 groups are laid down, then `creerGroupe` adds the hundredth. For
      // 101, 100 are already there and the creation is refused.
      poserGroupes(`compte${n}`, n - 1);
      return repondre(() => {
        const { magasin } = banc.serveur;
        magasin.transaction(() => creerGroupe(magasin, `compte${n}`, groupe));
      });
    },
  },
  {
    quoi: 'les noms d’appareil d’une connexion',
    borne: 300,
    refus: 429,
    faire: async (n: number) => {
      // A new connection for each call, since the names are counted per connection. The token
      // `demander` keeps for a demo account would carry the 300 names of the first call into the
      // second.
      const jeton = await banc.jeton('membreTontine');
      const fiche = (i: number) => ({
        collection: 'sessions',
        id: `nom${n}-${i}`,
        type: 'set',
        data: { uid: DEMO.membreTontine, appareilId: `nom${i}` },
      });
      const ops = Array.from({ length: n }, (_, i) => fiche(i));
      return banc.demander(jeton, '/api/bd/ecrire', { ops });
    },
  },
])('$quoi : $borne', async ({ borne, faire, refus = 400 }) => {
  // Both calls share one test, and `refus` is 400 unless the case says otherwise.
  expect((await faire(borne)).statut).toBe(200);
  expect((await faire(borne + 1)).statut).toBe(refus);
});

it('la plus ancienne de 300 fiches d’appareils laisse sa place, et l’appareil qui arrive garde la sienne', async () => {
  const { magasin } = banc.serveur;
  const uid = DEMO.membre;
  const fiche = (id: string, vuLe: number) =>
    ({ collection: 'sessions', id, type: 'set', data: { uid, vuLe: { __ts: vuLe } } }) as const;
  // Une heure à venir, écrite par l'appareil, ne fait pas passer les autres pour anciens.
  for (let i = 0; i < 300; i++) magasin.ecrire([fiche(`s${i}`, 9e12)]);
  // The 301st record. It claims a very old `vuLe`, yet it must stay, because age is judged by the
  // version given by the server: `s0`, written first, goes.
  const ops = [fiche('neuve', 1)];
  expect((await banc.demander('membre', '/api/bd/ecrire', { ops })).statut).toBe(200);
  const restent = magasin.chercher({ collection: 'sessions', filtres: [['uid', '==', uid]] });
  const ids = restent.map(({ id }) => id);
  expect([ids.length, ids.includes('neuve'), ids.includes('s299')]).toEqual([300, true, true]);
  expect(ids).not.toContain('s0');
});

it.each([
  { cas: 'un inconnu, 64 Ko', qui: null, ou: 'inscription', ko: 63, statut: 400 },
  { cas: 'un inconnu, davantage', qui: null, ou: 'inscription', ko: 65, statut: 413 },
  { cas: 'la preuve d’un payeur sans session', qui: null, ou: 'paiement', ko: 299, statut: 401 },
  { cas: 'une preuve trop lourde', qui: null, ou: 'paiement', ko: 301, statut: 413 },
  { cas: 'un vieux jeton', qui: 'vieux', ou: 'inscription', ko: 65, statut: 401 },
  { cas: 'un membre', qui: 'membre', ou: 'inscription', ko: 15_000, statut: 400 },
  { cas: 'un membre, plus de 16 Mo', qui: 'membre', ou: 'inscription', ko: 17_000, statut: 413 },
  { cas: 'ce qu’il suit, 256 Ko', qui: 'membre', ou: '/api/flux/abonner', ko: 255, statut: 400 },
  { cas: 'ce qu’il suit, davantage', qui: 'membre', ou: '/api/flux/abonner', ko: 257, statut: 413 },
])('le poids d’une demande, $cas : $statut', async ({ qui, ou, ko, statut }) => {
  // The filler is `ko` × 1024 characters and the rest adds a few dozen bytes, hence sizes chosen 1
  // KB either side of a limit. A 400 or 401 shows that the weight passed and that something else
  // refused.
  const corps = { action: 'preuve', plein: 'a'.repeat(ko * 1024) };
  // A name starting with "/" is a full path; the others name a function.
  const chemin = ou.startsWith('/') ? ou : `/.netlify/functions/${ou}`;
  const recu = await banc.demander(qui, chemin, corps);
  expect(recu.statut).toBe(statut);
});

it('mille pages ouvertes à tous, et une place rendue se reprend', async () => {
  const ouvrir = async () => banc.serveur.app.request('/api/public/reglages');
  // The bodies are left open, so each page keeps its place: the 1001st gets 503 until one is
  // cancelled.
  const pages = await Promise.all(Array.from({ length: 1000 }, ouvrir));
  expect([pages.at(-1)!.status, (await ouvrir()).status]).toEqual([200, 503]);
  await pages[0]!.body!.cancel();
  const reprise = await ouvrir();
  expect(reprise.status).toBe(200);
  // Gives every place back for the tests that follow. The first page was already cancelled, hence
  // `slice(1)`.
  await Promise.all([...pages.slice(1), reprise].map((page) => page.body!.cancel()));
});

it('les mots de passe se hachent à tour de rôle, et l’attente a une fin', async () => {
  // Two jobs at once and three waiting: of six launched together, two run, three wait their turn
  // and the sixth hears "complet".
  const { faire: aSonTour } = tourDeRole(2, 3, () => new Error('complet'));
  let [ensemble, plus] = [0, 0];
  const travail = async () => {
    // `plus` keeps the highest number of jobs seen running together, which must stop at 2.
    plus = Math.max(plus, ++ensemble);
    await new Promise((fini) => setTimeout(fini, 1));
    ensemble--;
  };
  const essayer = () =>
    aSonTour(travail).then(
      () => 'fait',
      (e: Error) => e.message,
    );
  const tous = await Promise.all(Array.from({ length: 6 }, essayer));
  expect([plus, tous]).toEqual([2, ['fait', 'fait', 'fait', 'fait', 'fait', 'complet']]);
  // A job that fails passes its own error to whoever asked, and those that come after are still
  // served.
  const echec = aSonTour(() => Promise.reject(new Error('panne')));
  await expect(echec).rejects.toThrow('panne');
  expect(await Promise.all([essayer(), essayer()])).toEqual(['fait', 'fait']);
});

it('un mot de passe que le serveur n’a pas eu le temps de lire n’est pas un essai', async () => {
  const { serveur } = banc;
  const uid = DEMO.superviseur;
  // Enough hashes to take the running places and the waiting ones, so that the next password check
  // finds no room.
  const devant = HACHAGES_MAX + HACHAGES_EN_ATTENTE_MAX;
  const attendent = Array.from({ length: devant }, () => hacherMdp('x'));
  const groupe = { id: groupeId };
  // Twelve rounds exceed the ten tries allowed. If these 503s counted as tries, the correct
  // password would be refused at the end.
  const essais = Array.from({ length: 12 }, () => [
    mdpActuelJuste(serveur, uid, MDP_ESSAI),
    reconnaitre(serveur, groupe, 'lui', [{ id: uid }], MDP_ESSAI),
  ]);
  const refus = await Promise.all(essais.flat().map((e) => e.catch((r: Refus) => r.statut)));
  expect(new Set(refus)).toEqual(new Set([503]));
  await Promise.all(attendent);
  expect(await mdpActuelJuste(serveur, uid, MDP_ESSAI)).toBe(true);
  expect(await reconnaitre(serveur, groupe, 'lui', [{ id: uid }], MDP_ESSAI)).toBeTruthy();
});

it.each([
  {
    cas: 'entrer ne lit pas tous les groupes',
    index: 'groupes_code',
    faire: (magasin: Magasin) =>
      expect(groupeParCode(magasin, ` ${GROUPES.dahira.code.toLowerCase()} `)?.id).toBe(groupeId),
  },
  {
    cas: 'déconnecter un appareil ne lit pas toutes les connexions',
    index: 'postes_appareil',
    faire: (magasin: Magasin) => new AdressesPush(magasin).connexionsDe('telephone'),
  },
])('$cas : un index suffit', ({ index, faire }) => {
  const { magasin } = banc.serveur;
  // The spy lets the real query run and merely records its SQL.
  const requete = vi.spyOn(magasin, 'requete');
  faire(magasin);
  const [sql = ''] = requete.mock.calls[0] ?? [];
  requete.mockRestore();
  // SQLite names the index it would use in the plan's `detail`. The bound 'x' fills the parameter;
  // nothing is executed on the data.
  const [plan] = magasin.base.prepare(`EXPLAIN QUERY PLAN ${sql}`).all('x');
  expect(plan?.['detail']).toContain(index);
});

it('à qui sont ses groupes se lit une fois par demande, quoi qu’elle écrive', () => {
  const { magasin } = banc.serveur;
  const qui = Appelant.titulaire(magasin, DEMO.admin);
  const lire = vi.spyOn(magasin, 'champs');
  expect([qui.clients.size, qui.clients.size]).toEqual([1, 1]);
  // `clients` was read twice, but the store must have been asked once per group: the second
  // reading comes from what the first one kept.
  const lus = lire.mock.calls.length;
  lire.mockRestore();
  expect(lus).toBe(qui.groupes.size);
});

it('un texte trop long dit ce qui dépasse, et non que les droits manquent', async () => {
  // One character over the 160 allowed.
  const data = { groupeId, nom: 'a'.repeat(161) };
  const op = { collection: 'commissions', id: 'c1', type: 'set', data };
  const { statut, corps } = await banc.demander('tresoriere', '/api/bd/ecrire', { ops: [op] });
  const erreur = '« nom » est trop long : 160 caractères au plus';
  expect([statut, corps]).toEqual([400, { code: 'trop-long', erreur }]);
});

it('mille champs d’une même fiche ne coûtent pas mille fois la fiche', async () => {
  const champs = Array.from({ length: 8000 }, (_, i) => [`champs.k${i}`, 'x']);
  // Processor time rather than elapsed time, so that waiting does not count. It is given in
  // microseconds, hence the division by 1000 before comparing with 2000 ms.
  const debut = process.cpuUsage();
  await mettreAJour(Object.fromEntries(champs) as Champs);
  const { user, system } = process.cpuUsage(debut);
  expect((user + system) / 1000).toBeLessThan(2000);
}, 120_000);
