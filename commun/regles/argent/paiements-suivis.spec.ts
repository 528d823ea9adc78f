/*
 * Checks what a manager sees of payments: whether one is new to them, which stay in the followed
 * list and in what order, and the short preview of those waiting. Times are counted back from a
 * fixed noon passed as the current time, so the 72-hour limit does not depend on the clock.
 */
import type { Paiement } from '../enregistrements.ts';
import { apercuPaiementsEnAttente, nonVuPar, paiementsSuivis } from './paiements-suivis.ts';

const HEURE = 3_600_000;
const MAINTENANT = Date.UTC(2026, 2, 10, 12);

const attente = (id: string, creeMs: number, vuPar = {}): Paiement => ({
  id,
  statut: 'en_attente',
  vuPar,
  creeLe: { __ts: creeMs },
});
const decide = (id: string, ilYA: number, par: string, vuPar = {}): Paiement => ({
  id,
  statut: 'paye',
  vuPar,
  verification: { leMs: MAINTENANT - ilYA, par },
});

// Seeing a payment counts only until someone else decides it: seen two hours ago and decided one
// hour ago, it is new again.
it.each([
  { cas: 'qui attend, jamais vu', paiement: attente('a', 1), nouveau: true },
  { cas: 'qui attend, déjà vu', paiement: attente('a', 1, { awa: 5 }), nouveau: false },
  { cas: 'décidé par soi-même', paiement: decide('a', HEURE, 'awa'), nouveau: false },
  {
    cas: 'décidé par un autre après avoir été vu',
    paiement: decide('a', HEURE, 'ibou', { awa: MAINTENANT - 2 * HEURE }),
    nouveau: true,
  },
  {
    cas: 'décidé par un autre, revu depuis',
    paiement: decide('a', HEURE, 'ibou', { awa: MAINTENANT }),
    nouveau: false,
  },
  { cas: 'annulé sans décision', paiement: { id: 'a', statut: 'annule' }, nouveau: false },
])('un paiement $cas : nouveau, $nouveau', ({ paiement, nouveau }) => {
  expect(nonVuPar(paiement, 'awa')).toBe(nouveau);
});

it('suit 72 heures ce qui est décidé, le nouveau d’abord, chacun une fois', () => {
  const enAttente = [attente('vu', 1, { awa: 5 }), attente('tard', 9), attente('tot', 2)];
  const decides = [
    { ...attente('tot', 2), statut: 'paye', verification: { leMs: MAINTENANT, par: 'ibou' } },
    decide('fini', 72 * HEURE, 'ibou'),
    decide('presque', 72 * HEURE - 60_000, 'ibou'),
    decide('mien', HEURE, 'awa'),
  ];
  // "tot" is in both lists and its waiting copy, read first, is kept. New ones lead, waiting
  // before decided: "tot" (created at 2), "tard" (9), then "presque". "vu" and "mien" follow in
  // the same way. "fini" is exactly 72 hours old and already out.
  const ids = paiementsSuivis(enAttente, decides, 'awa', MAINTENANT).map(({ id }) => id);
  expect(ids).toEqual(['tot', 'tard', 'presque', 'vu', 'mien']);
});

it('compte tout ce qui attend, même sans en montrer une ligne', () => {
  // "b" and "c" were created at the same time, so the id settles their order; "a" is cut by the
  // limit of 2 but still counted, and "d" is not waiting.
  const paiements = [attente('c', 2), attente('b', 2), attente('a', 3), decide('d', 0, 'awa')];
  const { lignes, total } = apercuPaiementsEnAttente(paiements, 2);
  expect([lignes.map(({ id }) => id), total]).toEqual([['b', 'c'], 3]);
  expect(apercuPaiementsEnAttente(paiements, 0)).toEqual({ lignes: [], total: 3 });
  expect(apercuPaiementsEnAttente(undefined)).toEqual({ lignes: [], total: 0 });
});
