/*
 * Feeds the watcher a series of account records and checks when it logs the session out. The
 * client is a stub made of two signals and a spy, so a test drives everything by setting the
 * record or the session and then letting effects run. What the watcher learned lives in
 * localStorage and in the service instance, and the cases play on both.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Membre } from '@commun/regles/enregistrements';
import { MOTIF_IDENTIFIANT } from '@commun/regles/acces/motifs-session';
import { VeilleCompte } from './veille-compte';

/**
 * Only the middle segment holds data; changing s stands for a new login of the same account.
 */
const jeton = (s: string) => `a.${btoa(JSON.stringify({ s }))}.c`;

const fiche = signal<Membre | null | undefined>(undefined);
const session = signal({ uid: 'awa', role: 'membre', jeton: jeton('s1') });
const deconnexion = vi.fn(() => Promise.resolve());

/** Ce que la veille fait quand la fiche arrive avec cet identifiant. */
function recevoir(identifiant: string | undefined): string[] {
  deconnexion.mockClear();
  fiche.set({ id: 'awa', ...(identifiant !== undefined && { identifiant }) });
  TestBed.tick();
  return deconnexion.mock.calls.flat();
}

beforeEach(() => {
  localStorage.clear();
  fiche.set(undefined);
  // The stub ignores the selector it is given and hands back fiche whatever the role, so the
  // choice of collection is not exercised here.
  const client = { session, deconnexion, ecouterDocSelon: () => fiche };
  TestBed.configureTestingModule({ providers: [{ provide: ClientDonnees, useValue: client }] });
  TestBed.inject(VeilleCompte).demarrer();
});

// A missing identifier counts as empty, and empty may be replaced without a logout. With
// undefined, 'awa', 'fall', the first is learned, the second replaces it, and the third differs
// from 'awa', so the session closes.
it.each<{ cas: string; suite: (string | undefined)[]; sort: boolean }>([
  { cas: 'le premier vu', suite: ['awa'], sort: false },
  { cas: 'écrit autrement', suite: ['awa', ' AWA '], sort: false },
  { cas: 'changé', suite: ['awa', 'awa.fall'], sort: true },
  { cas: 'retiré', suite: ['awa', undefined], sort: true },
  { cas: 'donné à qui n’en avait pas', suite: [undefined, 'awa'], sort: false },
  { cas: 'donné, puis changé', suite: [undefined, 'awa', 'fall'], sort: true },
])('identifiant $cas : déconnecte, $sort', ({ suite, sort }) => {
  const avant = suite.slice(0, -1).flatMap(recevoir);
  expect([...avant, ...recevoir(suite.at(-1))]).toEqual(sort ? [MOTIF_IDENTIFIANT] : []);
});

it('une nouvelle connexion apprend le nouvel identifiant, sans stockage aussi', () => {
  recevoir('awa');
  session.update((s) => ({ ...s, jeton: jeton('s2') }));
  expect(recevoir('fall')).toEqual([]);
  // With storage wiped, only the copy held in memory still knows 'fall', and that is enough for
  // 'autre' to close the session.
  localStorage.clear();
  expect(recevoir('autre')).toEqual([MOTIF_IDENTIFIANT]);
});

// The admin fingerprint is kept under its own key, so 'A12' is not compared with the member
// record. Back as a member, the empty identifier is learned first, then 'awa' replaces it.
it('un administrateur redevenu membre garde sa session : sa fiche de membre a son propre identifiant', () => {
  session.update((s) => ({ ...s, role: 'admin' }));
  recevoir('A12');
  session.update((s) => ({ ...s, role: 'membre' }));
  expect([...recevoir(''), ...recevoir('awa')]).toEqual([]);
});
