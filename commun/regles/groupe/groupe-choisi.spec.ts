/*
 * Checks which group the management space opens, how groups awaiting deletion are hidden and how a
 * name shortens to initials.
 */
import type { Groupe } from '../enregistrements.ts';
import { groupeChoisi, initialesGroupe, sansGroupesSupprimes } from './groupe-choisi.ts';

const a = { id: 'a' };
const b = { id: 'b' };
/**
 * Counts only for the account whose uid it carries: the row with uid 'v' ignores groupeId 'b' and
 * gets a, the first of the list.
 */
const principal = { uid: 'u', groupeId: 'b' };

it.each([
  { cas: 'le choix retenu', groupes: [a, b], choisi: 'b', connue: false, attendu: b },
  { cas: 'le seul groupe', groupes: [a], choisi: 'x', connue: false, attendu: a },
  { cas: 'aucun groupe', groupes: [], choisi: 'x', connue: true, attendu: null },
  { cas: 'choix perdu, rien encore', groupes: [a, b], choisi: 'x', connue: false },
  { cas: 'choix perdu, le principal', groupes: [a, b], choisi: 'x', connue: true, attendu: b },
  { cas: "principal d'un autre", groupes: [a, b], choisi: 'x', connue: true, uid: 'v', attendu: a },
  { cas: 'liste en route', groupes: undefined, choisi: 'a', connue: true },
])('$cas', ({ groupes, choisi, connue, uid = 'u', attendu }) => {
  // Compared by identity, so the very object of the list must come back. Rows without attendu
  // expect undefined, meaning wait, while null means the account has no group.
  expect(groupeChoisi(groupes, choisi, principal, uid, connue)).toBe(attendu);
});

it('cache les groupes dont la suppression est demandée, quand on le veut', () => {
  const groupes: Groupe[] = [a, { ...b, suppression: { statut: 'demandee' } }];
  expect(sansGroupesSupprimes(groupes, true)).toEqual([a]);
  expect(sansGroupesSupprimes(groupes, false)).toHaveLength(2);
});

it('abrège le nom du groupe', () => {
  expect(initialesGroupe('  dahira  élèves de Thiès')).toBe('DÉ');
  expect(initialesGroupe('')).toBe('');
});
