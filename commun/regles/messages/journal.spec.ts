/*
 * Exercises the activity log's month filter, its twelve-month list and its recipient wording. The
 * filter cases share one fixed set of rows and spread their own criteria over a common group and
 * month, so each expected list also proves the newest-first order.
 */
import type { LigneJournal } from '../enregistrements.ts';
import { douzeDerniersMois, filtrerJournal, textePortee } from './journal.ts';

/**
 * Months count from zero here, so le(2, 9) is 9 March at 09:00 local time.
 */
const le = (mois: number, jour: number) => ({ __ts: new Date(2026, mois, jour, 9).getTime() });

/**
 * The first row has no group and still passes for g1; the last three each fail on group, month or
 * date.
 */
const LIGNES: LigneJournal[] = [
  { id: 'ancienne', type: 'ajout', texte: 'Cotisation', le: le(2, 1) },
  { id: 'locale', groupeId: 'g1', texte: 'Reçu', leLocal: le(2, 5).__ts, parNom: 'Élan Vert' },
  { id: 'cible', groupeId: 'g1', type: 'ajout', cible: { nom: 'Aïda Sow' }, le: le(2, 9) },
  { id: 'autre groupe', groupeId: 'g2', le: le(2, 9) },
  { id: 'autre mois', groupeId: 'g1', le: le(1, 28) },
  { id: 'sans date', groupeId: 'g1' },
];

it.each([
  [{}, ['cible', 'locale', 'ancienne']],
  [{ type: 'ajout' }, ['cible', 'ancienne']],
  [{ recherche: 'elan VERT' }, ['locale']],
  [{ recherche: 'sow aida' }, []],
])('filtre %o', (filtre, attendues) => {
  const lignes = filtrerJournal(LIGNES, { groupeId: 'g1', mois: '2026-03', ...filtre });
  expect(lignes.map(({ e }) => e.id)).toEqual(attendues);
});

// Stepping back from 31 March while keeping the day would give 31 February, which rolls over into
// March and repeats it.
it('remonte douze mois, même un 31', () => {
  const mois = douzeDerniersMois(new Date(2026, 2, 31));
  expect(mois.slice(0, 2)).toEqual([
    { v: '2026-03', l: 'Mars 2026' },
    { v: '2026-02', l: 'Février 2026' },
  ]);
  expect(mois.at(-1)?.v).toBe('2025-04');
});

it.each([
  [{ portee: 'individuel', cible: { nom: 'Awa' }, nb: 1 }, 'individuel · à Awa'],
  [{ portee: 'groupe', nb: 12 }, 'envoi groupé · 12 membres'],
  [{ portee: 'groupe', nb: 12, type: 'ajout' }, ''],
])('portée de %o', (ligne, texte) => {
  expect(textePortee({ id: 'l', type: 'notification', ...ligne })).toBe(texte);
});
