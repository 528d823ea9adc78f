/*
 * Checks how the end of a session is explained: reading the token, telling a changed password from
 * mere expiry, spotting a changed identifier through its fingerprint, and keeping the small table
 * of fingerprints bounded.
 */
import {
  MOTIF_IDENTIFIANT,
  MOTIF_MDP,
  MOTIF_SUPPRIME,
  cleIndice,
  empreinte,
  lireJeton,
  motifFinSession,
  motifRevocation,
  rangerIndice,
} from './motifs-session.ts';
import { versB64u } from '../textes/base64.ts';

/**
 * Only the middle part is read, so the other two can be plain letters.
 */
const jeton = (contenu: string) => `a.${versB64u(new TextEncoder().encode(contenu))}.c`;

it('lit le contenu d’un jeton, ou rien', () => {
  expect(lireJeton(jeton('{"s":"é1"}'))).toEqual({ s: 'é1' });
  // Covers wrong part counts, JSON that is not an object, broken JSON, invalid base64, and '_w',
  // which decodes to the byte 0xFF and is not valid UTF-8.
  const illisibles = [null, 'a.b', jeton('12'), jeton('{'), 'a.é.c', 'a._w.c', `${jeton('{}')}.d`];
  expect(illisibles.map(lireJeton)).toEqual(illisibles.map(() => null));
  expect([cleIndice('u', jeton('{"s":7}')), cleIndice('u', 'x')]).toEqual(['u:7', 'u']);
});

it.each([
  { motif: 'suppression', exp: 1, texte: MOTIF_SUPPRIME },
  { motif: 'revocation', exp: 99, texte: null },
  { motif: 'revocation', exp: 100, texte: null },
  { motif: 'revocation', exp: 101, texte: MOTIF_MDP },
  { motif: 'revocation', exp: undefined, texte: MOTIF_MDP },
  { motif: 'autre', exp: 101, texte: null },
])('$motif, jeton valable jusqu’à $exp s : $texte', ({ motif, exp, texte }) => {
  // The clock is in milliseconds and exp in seconds: 100,000 ms equals exp 100, which already
  // counts as expired. Without exp, the password message is given.
  expect(motifRevocation(motif, jeton(JSON.stringify({ exp })), 100_000)).toBe(texte);
});

it('reconnaît un identifiant changé', () => {
  // Empreinte que des appareils gardent déjà.
  expect(empreinte('')).toBe('0bdcb81aee8d83');
  const connue = empreinte('awa.ndiaye');
  expect(motifFinSession({ identifiant: ' Awa.Ndiaye ' }, connue)).toBeNull();
  expect(motifFinSession({ identifiant: 'awa.diop' }, connue)).toBe(MOTIF_IDENTIFIANT);
  expect(motifFinSession({}, connue)).toBe(MOTIF_IDENTIFIANT);
  expect([
    motifFinSession({ identifiant: 'awa' }, empreinte('')),
    motifFinSession(null, connue),
    motifFinSession({}, null),
  ]).toEqual([null, null, null]);
});

it('garde six empreintes au plus, la dernière notée à la fin', () => {
  const table = { a: '1', b: '2', c: 3, d: '4', e: '5', f: '6', g: '7', h: '8' };
  // 'c' is dropped because its value is not text, 'e' moves to the end, and of the other six only
  // the last five stay, so 'a' goes.
  expect(Object.keys(rangerIndice(table, 'e', 'x'))).toEqual(['b', 'd', 'f', 'g', 'h', 'e']);
});
