/*
 * Drives a store of JSON documents through its public methods on real SQLite databases and checks
 * what is stored, refused, announced or found. Write cases start from a fresh in-memory store
 * holding one member under a frozen clock, while query cases share one store that they only read.
 * A temporary file replaces memory where a second connection must hold the lock or where a killed
 * process must leave its data behind. Those two tests close the store before deleting its folder
 * and compare the final results afterwards.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { DatabaseSync } from 'node:sqlite';
import type { Champs, Filtre, OperationEcriture } from '../commun/regles/documents.ts';
import { Magasin, type Changement } from './magasin.ts';

const A_MIDI = Date.parse('2026-03-05T12:00:00Z');
/**
 * The `v` key appears only when values are given: `fv('delete')` is `{ __fv: 'delete' }`, and
 * `fv('arrayUnion', 1)` adds `v: [1]`.
 */
const fv = (marque: string, ...v: unknown[]) => ({ __fv: marque, ...(v.length ? { v } : {}) });

describe('une écriture', () => {
  let magasin: Magasin;
  const ecrire = (type: OperationEcriture['type'], data: Champs = {}, plus = {}) =>
    magasin.ecrire([{ collection: 'members', id: 'm1', type, data, ...plus }]);
  const champs = () => magasin.champs('members', 'm1');

  beforeEach(() => {
    // Time stands still, yet versions still climb: each lot takes the larger of the clock and the
    // last version plus one.
    magasin = new Magasin(':memory:', { maintenant: () => A_MIDI });
    ecrire('set', {
      nom: 'Diop',
      liste: [{ a: 1, b: 2 }, 'x'],
      annonce: { statut: 'prevue', le: { __ts: 5 }, n: 1 },
    });
  });

  // Cases hold functions because the table is built before `beforeEach` has assigned `magasin`.
  it.each<{ cas: string; faire: () => void; attendu: Champs | null }>([
    {
      cas: 'set remplace tout le document',
      faire: () => ecrire('set', { nom: 'Fall' }),
      attendu: { nom: 'Fall' },
    },
    {
      cas: 'merge mêle les fiches imbriquées et remplace les listes et les heures',
      faire: () =>
        ecrire('set', { liste: [], annonce: { n: 2, le: { __ts: 9 } } }, { merge: true }),
      attendu: { nom: 'Diop', liste: [], annonce: { statut: 'prevue', le: { __ts: 9 }, n: 2 } },
    },
    {
      cas: 'update change un champ imbriqué par son chemin, et crée ce qui manque sur ce chemin',
      // A dotted key touches only the end of its path, so `le` and `n` survive beside the new
      // `statut`.
      faire: () => ecrire('update', { 'annonce.statut': 'envoyee', 'a.b.c': 1, nom: fv('delete') }),
      attendu: {
        liste: [{ a: 1, b: 2 }, 'x'],
        annonce: { statut: 'envoyee', le: { __ts: 5 }, n: 1 },
        a: { b: { c: 1 } },
      },
    },
    {
      cas: 'update remplace la fiche donnée sous un nom simple',
      // Without a dot the whole map is replaced: `statut` and `le` disappear, where a merge would
      // have kept them.
      faire: () => ecrire('update', { liste: fv('delete'), annonce: { n: 3 } }),
      attendu: { nom: 'Diop', annonce: { n: 3 } },
    },
    {
      cas: 'les listes se complètent et se vident par contenu, quel que soit l’ordre des champs',
      faire: () => {
        // `{ b: 2, a: 1 }` equals the stored `{ a: 1, b: 2 }` and is not added again; the repeated
        // 'y' enters once, and the absent `neuf` starts as an empty list.
        ecrire('update', {
          liste: fv('arrayUnion', { b: 2, a: 1 }, 'y', 'y'),
          neuf: fv('arrayUnion', 1),
        });
        ecrire('update', { liste: fv('arrayRemove', 'x'), annonce: fv('delete') });
      },
      attendu: { nom: 'Diop', liste: [{ a: 1, b: 2 }, 'y'], neuf: [1] },
    },
    {
      cas: 'l’heure du serveur se pose à toute profondeur, la même pour tout le lot',
      faire: () =>
        ecrire('set', {
          le: fv('serverTimestamp'),
          l: [{ le: fv('serverTimestamp'), x: fv('delete') }],
        }),
      attendu: { le: { __ts: A_MIDI }, l: [{ le: { __ts: A_MIDI } }] },
    },
    { cas: 'delete efface', faire: () => ecrire('delete'), attendu: null },
  ])('$cas', ({ faire, attendu }) => {
    faire();
    expect(champs()).toEqual(attendu);
  });

  it.each([
    {
      cas: 'creer sur un document présent',
      op: { type: 'set', creer: true },
      code: 'already-exists',
    },
    { cas: 'update d’un document absent', op: { id: 'm9', type: 'update' }, code: 'not-found' },
  ] as const)('$cas refuse tout le lot', ({ op, code }) => {
    const avant = magasin.lire('members', 'm1');
    // `op` is spread last, so its `id: 'm9'` replaces 'm1' in the second case. The valid write to
    // m2 comes first, so its absence afterwards shows that nothing was kept.
    const lot = [
      { collection: 'members', id: 'm2', type: 'set', data: {} },
      { collection: 'members', id: 'm1', data: {}, ...op },
    ] as OperationEcriture[];
    expect(() => magasin.ecrire(lot)).toThrow(expect.objectContaining({ code }));
    expect(magasin.lire('members', 'm1')).toEqual(avant);
    expect(magasin.champs('members', 'm2')).toBeNull();
  });

  it('refuse le lot quand une version a changé, même après un effacement suivi d’une création', () => {
    const { version } = magasin.lire('members', 'm1');
    const lot = [{ collection: 'members', id: 'm2', type: 'set', data: {} }] as OperationEcriture[];
    // Version 0 stands for a document that does not exist.
    const avec = (v = 0) => ({ preconditions: [{ collection: 'members', id: 'm1', version: v }] });
    magasin.ecrire(lot, avec(version));
    ecrire('delete');
    magasin.ecrire(lot, avec(0));
    ecrire('set', { nom: 'Diop' });
    // m1 was first written at version A_MIDI; the four lots since then bring its recreated form to
    // A_MIDI + 4, so the remembered version no longer matches.
    expect(() => magasin.ecrire(lot, avec(version))).toThrow(
      expect.objectContaining({ code: 'aborted' }),
    );
  });

  it('annonce une fois le lot accordé, et rien d’un lot refusé', () => {
    const annonces: (readonly Changement[])[] = [];
    magasin.ecouter((c) => annonces.push(c));
    expect(() =>
      magasin.transaction(() => {
        // This write joins the open transaction instead of committing on its own, so the error
        // below undoes it too.
        ecrire('update', { nom: 'Sarr' });
        throw new Error('panne');
      }),
    ).toThrow('panne');
    ecrire('update', { nom: 'Fall' });
    expect(annonces).toHaveLength(1);
    // 'Diop' as the previous name also proves that 'Sarr' was rolled back.
    expect(annonces[0]?.map((c) => [c.avant?.['nom'], c.apres?.['nom']])).toEqual([
      ['Diop', 'Fall'],
    ]);
  });
});

it('une base occupée un instant ne fait échouer que ce qui s’écrivait à cet instant', () => {
  const dossier = mkdtempSync(join(tmpdir(), 'magasin-'));
  const chemin = join(dossier, 'base.sqlite');
  const magasin = new Magasin(chemin);
  const autre = new DatabaseSync(chemin);
  // Replaces the two-second wait set by the constructor, so the locked write fails at once.
  magasin.base.exec('PRAGMA busy_timeout = 0');
  const annonces: string[] = [];
  magasin.ecouter((changements) => annonces.push(...changements.map((c) => c.id)));
  const creer = (id: string) =>
    magasin.ecrire([{ collection: 'depenses', id, type: 'set', creer: true, data: {} }]);

  autre.exec('BEGIN IMMEDIATE');
  // The refusal comes from BEGIN, before the store marks a transaction as open. Marked too early,
  // it would make the next write run as a nested one, never announced.
  expect(() => creer('pendant')).toThrow('locked');
  autre.exec('ROLLBACK');
  creer('apres');
  const refuse = () =>
    magasin.transaction(() => {
      creer('refusee');
      throw new Error('refus');
    });
  expect(refuse).toThrow('refus');
  const ecrites = magasin.chercher({ collection: 'depenses' }).map((d) => d.id);
  autre.close();
  magasin.fermer();
  rmSync(dossier, { recursive: true });
  expect({ annonces, ecrites }).toEqual({ annonces: ['apres'], ecrites: ['apres'] });
});

describe('une requête', () => {
  const magasin = new Magasin();
  magasin.ecrire(
    Object.entries({
      a: { groupeId: 'g1', membreId: 'm1', verification: { leMs: 10 }, statut: 'paye' },
      // Un caractère hors du plan de base vient après tous ceux du plan de base.
      '😀': { groupeId: 'g1', membreId: 'm2', verification: { leMs: 20 } },
      '\uff21': { groupeId: 'g1', statut: 'paye' },
      d: { groupeId: 'g2', membreId: 'm1' },
    }).map(([id, data]) => ({ collection: 'paiements', id, type: 'set', data })),
  );

  it.each<{ filtres: Filtre[]; plus?: object; ids: string[] }>([
    { filtres: [['groupeId', '==', 'g1']], ids: ['a', '\uff21', '😀'] },
    { filtres: [['membreId', 'in', ['m2', 'm1']]], ids: ['a', 'd', '😀'] },
    {
      filtres: [
        ['groupeId', '==', 'g1'],
        ['verification.leMs', '>=', 11],
      ],
      ids: ['😀'],
    },
    { filtres: [['statut', 'in', ['paye', 'annule']]], ids: ['a', '\uff21'] },
    { filtres: [['groupeId', '==', "g1' OR 1=1"]], ids: [] },
    { filtres: [], plus: { orderBy: [['verification.leMs', 'desc']], limit: 1 }, ids: ['😀'] },
  ])('$filtres', ({ filtres, plus, ids }) => {
    const spec = { collection: 'paiements', filtres, ...plus };
    const trouves = magasin.chercher(spec);
    expect(trouves.map((d) => d.id)).toEqual(ids);
    // `apres` and `marque` ignore `orderBy` and `limit`, so they would cover more than the
    // expected ids.
    if (plus) return;
    // Written versions start at 1 or more, so a mark at version 0 precedes the whole list.
    const suite = [...magasin.apres(spec, { version: 0, id: '' })].map((d) => d.id);
    expect(suite.sort()).toEqual([...ids].sort());
    expect(magasin.marque(spec).total).toBe(ids.length);
  });
});

it('ne perd aucun lot accordé quand le serveur est tué en pleine écriture', async () => {
  const dossier = mkdtempSync(join(tmpdir(), 'magasin-'));
  const chemin = join(dossier, 'base.sqlite');
  // JSON.stringify turns both paths into quoted literals, backslashes escaped. Each number is
  // printed only after `ecrire` returns, so a printed lot is a committed one.
  const programme = `
    import { Magasin } from ${JSON.stringify(join(import.meta.dirname, 'magasin.ts'))};
    const magasin = new Magasin(${JSON.stringify(chemin)});
    for (let lot = 1; ; lot++) {
      magasin.ecrire(['a', 'b', 'c'].map((id) => ({ collection: 'lots', id, type: 'set', data: { lot } })));
      process.stdout.write(lot + '\\n');
    }`;
  const ecrivain = spawn(process.execPath, ['--input-type=module', '-e', programme]);
  let accorde = 0;
  for await (const ligne of createInterface({ input: ecrivain.stdout })) {
    accorde = Number(ligne);
    // The kill is not instantaneous: lines already sent are still read, so `accorde` may end above
    // 40. The loop stops when the output closes.
    if (accorde === 40) ecrivain.kill('SIGKILL');
  }
  const magasin = new Magasin(chemin);
  const lots = magasin.chercher({ collection: 'lots' }).map((d) => d.data['lot'] as number);
  magasin.fermer();
  rmSync(dossier, { recursive: true });

  expect(accorde).toBeGreaterThanOrEqual(40);
  expect(lots).toHaveLength(3);
  expect(new Set(lots).size, 'un lot n’est jamais écrit à moitié').toBe(1);
  // The process can die between a commit and its line: lot 43 may be stored when 42 was the last
  // number read. A smaller stored number would mean a lost lot.
  expect(lots[0]).toBeGreaterThanOrEqual(accorde);
});
