// Ce qu'un seul lot peut coûter : rien ne s'y calcule deux fois, et ce qui serait refusé ne se calcule pas.
import type { Champs } from '../commun/regles/documents.ts';
import { ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
// One server is shared by the whole file, so what a test stores is still there for the next ones:
// a new test needs document ids of its own.
beforeAll(async () => void (banc = await ouvrirBanc()));
afterAll(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const participation = (i: number, plus: Champs = {}) => ({
  id: `p${i}`,
  membreId: DEMO.membre,
  montant: 5000,
  date: '2026-03-10',
  type: 'Espèces',
  tresorierId: DEMO.tresoriere,
  ...plus,
});
/**
 * The offset keeps ids apart between batches: plusieurs(1000, 2001) gives p2001 to p3000, so a
 * union finds no equal element to leave out.
 */
const plusieurs = (n: number, debut = 0) =>
  Array.from({ length: n }, (_, i) => participation(debut + i));
/**
 * A set creates the event and so carries its group and name; an update sends the contributions
 * alone.
 */
const evenement = (id: string, type: string, contributions: unknown) => {
  const data = type === 'set' ? { groupeId, nom: 'Magal', contributions } : { contributions };
  return { collection: 'evenements', id, type, data };
};
const ajouter = (id: string, v: unknown[]) => evenement(id, 'update', { __fv: 'arrayUnion', v });
const retirer = (id: string, v: unknown[]) => evenement(id, 'update', { __fv: 'arrayRemove', v });

/** Le statut de la réponse, et le temps du processeur, en millisecondes. */
async function ecrire(ops: Champs[], qui = 'tresoriere'): Promise<[statut: number, ms: number]> {
  // Given the earlier reading, cpuUsage returns the difference in microseconds, hence the division
  // by 1000. The server runs in this same process, so its work is counted, while time spent
  // waiting is not.
  const debut = process.cpuUsage();
  const { statut } = await banc.demander(qui, '/api/bd/ecrire', { ops });
  const { user, system } = process.cpuUsage(debut);
  return [statut, (user + system) / 1000];
}
const lus = (id: string) =>
  (banc.serveur.magasin.champs('evenements', id)?.['contributions'] as unknown[]).length;

it('un événement de 2 000 participations en reçoit autant, une à une, d’un coup ou par lots', async () => {
  expect((await ecrire([evenement('magal', 'set', plusieurs(2000))]))[0]).toBe(200);
  expect((await ecrire([ajouter('magal', [participation(2000)])]))[0]).toBe(200);
  expect((await ecrire([ajouter('magal', plusieurs(1000, 2001))]))[0]).toBe(200);
  // Here 450 separate operations reach the same document in one request, where the line above put
  // 1000 entries in a single operation.
  const lot = plusieurs(450, 3001).map((une) => ajouter('magal', [une]));
  expect((await ecrire(lot))[0]).toBe(200);
  // 2000 + 1 + 1000 + 450 = 3451, so no entry was lost or merged.
  expect(lus('magal')).toBe(3451);
  // The entry is read back from the store because a removal has to match the whole stored value,
  // not just its id.
  const [une] = banc.serveur.magasin.champs('evenements', 'magal')!['contributions'] as unknown[];
  expect((await ecrire([retirer('magal', [une])], 'admin'))[0]).toBe(200);
  expect(lus('magal')).toBe(3450);
});

it.each([
  {
    cas: 'une longue liste, puis cinq cents ajouts',
    // One set and 499 updates make a batch of 500 operations.
    ops: () => [
      evenement(
        'long',
        'set',
        Array.from({ length: 100_000 }, (_, i) => i),
      ),
      ...Array.from({ length: 499 }, (_, i) => ajouter('long', [-i])),
    ],
  },
  {
    cas: 'cinq cents retraits d’une longue liste',
    // The values to remove are numbers and the list holds objects, so nothing matches and the list
    // would stay at 9000 entries for every removal.
    ops: () => [
      evenement('long', 'set', plusieurs(9000)),
      ...Array.from({ length: 499 }, (_, i) => retirer('long', [i])),
    ],
  },
  {
    cas: 'cinq cents retraits d’une liste de très longs textes',
    // Each é takes two bytes in UTF-8, so these 100 texts weigh about 10 MB for very few values.
    ops: () => [
      evenement(
        'long',
        'set',
        Array.from({ length: 100 }, (_, i) => `${i}${'é'.repeat(50_000)}`),
      ),
      ...Array.from({ length: 499 }, (_, i) => retirer('long', [i])),
    ],
  },
  {
    cas: 'cinq cents champs posés dans une fiche qui en a cent mille',
    // Both ways of setting one nested key are mixed, a dotted path and a merged set: 1 + 250 + 249
    // = 500 operations on one record.
    ops: () => {
      const champs = Object.fromEntries(Array.from({ length: 100_000 }, (_, i) => [`k${i}`, 'x']));
      const membre = { collection: 'members', id: DEMO.membre };
      return [
        { ...membre, type: 'update', data: { champs } },
        ...Array.from({ length: 250 }, (_, i) => ({
          ...membre,
          type: 'update',
          data: { [`champs.n${i}`]: 'x' },
        })),
        ...Array.from({ length: 249 }, (_, i) => ({
          ...membre,
          type: 'set',
          merge: true,
          data: { champs: { [`m${i}`]: 'x' } },
        })),
      ];
    },
  },
])(
  '$cas : refusé sans arrêter personne',
  async ({ ops }) => {
    const [statut, ms] = await ecrire(ops());
    // Which limit answers first may differ from case to case; what counts is that the batch is
    // refused and costs less than 1.5 s of processor time.
    expect([403, 400, 413]).toContain(statut);
    expect(ms).toBeLessThan(1500);
  },
  120_000,
);

it('un lot ne touche pas cent événements dont chacun se relit longtemps', async () => {
  const contributions = plusieurs(10_000);
  const ids = Array.from({ length: 14 }, (_, i) => `lourd${i}`);
  for (const id of ids) {
    const data = { groupeId, nom: 'Magal', contributions };
    // The 14 events, 140,000 contributions in all, go straight into the store, so the requests
    // under test carry only the new names.
    banc.serveur.magasin.ecrire([{ collection: 'evenements', id, type: 'set', data }]);
  }
  const renommer = (id: string) => ({
    collection: 'evenements',
    id,
    type: 'update',
    data: { nom: 'Gamou' },
  });
  // A single heavy event is accepted, which shows that the 413 below comes from touching 14 of
  // them together.
  expect((await ecrire([renommer('lourd0')]))[0]).toBe(200);
  expect((await ecrire(ids.map(renommer)))[0]).toBe(413);
});

it('un champ ou une collection que personne n’écrit se refuse avant de se calculer', async () => {
  const { magasin } = banc.serveur;
  // Each batch below has two operations. The first must already be refused, so the second id,
  // jamais-lu, must never appear among the reads this spy records.
  const lire = vi.spyOn(magasin, 'champs');
  const inconnu = (collection: string, data: Champs) =>
    ecrire([
      { collection, id: 'x', type: 'set', data },
      { collection, id: 'jamais-lu', type: 'set', data },
    ]);
  expect((await inconnu('depenses', { groupeId, surprise: [1] }))[0]).toBe(403);
  expect((await inconnu('paiements', { groupeId }))[0]).toBe(403);
  expect((await inconnu('nImporteQuoi', { a: 1 }))[0]).toBe(403);
  expect(lire.mock.calls.map(([, id]) => id)).not.toContain('jamais-lu');
  // The server outlives this test, so its own method is put back.
  lire.mockRestore();
});
