/*
 * Pins down the lock rules: which codes are accepted, how wrong tries add up, how a code is
 * hashed, when the lock closes and what it asks for. Times are passed in as plain numbers, so the
 * limits are tested to the millisecond without a clock. The table helpers are also checked for
 * tolerating bad text and leaving their input unchanged.
 */
import { avecEntree, inactif, issueVerrou, lireTable, nomBio, retourApresDelai } from './verrou.ts';
import {
  apresCodeFaux,
  chiffresCode,
  erreurCode,
  hacherCode,
  nouveauCode,
} from './ouvrir-verrou.ts';
import { versB64u } from '../textes/base64.ts';

it.each([
  ['123', '123', 'Le code doit faire exactement 4 chiffres.'],
  ['7777', '7777', 'Code trop facile à deviner : choisissez-en un autre.'],
  ['4821', '4812', 'Les deux codes ne sont pas identiques.'],
  ['4821', '4821', ''],
])('code %s puis %s : %s', (code, confirmation, erreur) => {
  expect(erreurCode(code, confirmation)).toBe(erreur);
});

it('compte les codes faux jusqu’au retour au mot de passe', () => {
  const entree = { sel: 's', h: 'h', essais: 0, le: 1 };
  const un = apresCodeFaux(entree);
  // Each result feeds the next call, since the count lives in the returned entry; the third wrong
  // code returns none.
  const deux = apresCodeFaux(un.entree!);
  const trois = apresCodeFaux(deux.entree!);
  expect([un, deux, trois].map((r) => [r.entree?.essais, r.restant, r.message])).toEqual([
    [1, 2, 'Code incorrect — encore 2 essais.'],
    [2, 1, 'Code incorrect — encore 1 essai.'],
    [undefined, 0, '3 codes faux : reconnectez-vous avec votre mot de passe'],
  ]);
  // The entry passed in keeps its count: the function works on a copy.
  expect(entree.essais).toBe(0);
});

it('hache un code de la même façon partout', async () => {
  // Valeur calculée par OpenSSL : PBKDF2-HMAC-SHA256, 150 000 tours, sel de 16 octets nuls.
  const sel = versB64u(new Uint8Array(16));
  expect(await hacherCode('4821', sel)).toBe('3gAYy63YH_6hKYLZO9_giXsDwvulBDaRdWU-jBLGy64');
  const entree = await nouveauCode('4821', 12);
  expect(entree).toMatchObject({ essais: 0, le: 12 });
  expect(await hacherCode('4821', entree.sel)).toBe(entree.h);
  // The same code gets a new salt each time, so two entries can't be compared by hash.
  expect(entree.sel).not.toBe((await nouveauCode('4821')).sel);
});

it('se verrouille à 15 minutes pile, et juste après 5 minutes caché', () => {
  expect([inactif(1, 900_000), inactif(0, 900_000)]).toEqual([false, true]);
  // Hidden at 1, so 300 001 is exactly five minutes and still false; one millisecond more locks.
  expect([1, 300_001, 300_002].map((t) => retourApresDelai(1, t))).toEqual([false, false, true]);
  // 0 means visible, not hidden since 1970, so even a huge time gives false.
  expect(retourApresDelai(0, 9e12)).toBe(false);
  const issue = (bio: boolean, code: boolean) => issueVerrou('ouverture', { bio, code });
  expect([issue(true, true), issue(false, true), issue(false, false)]).toEqual([
    'bio',
    'code',
    'direct',
  ]);
});

it('lit une table quoi qu’il y ait dans le stockage', () => {
  // Arrays, strings, null, broken JSON and empty or absent text all fall back to an empty table.
  expect(['[1]', '"a"', 'null', '{', '', null].map(lireTable)).toEqual([{}, {}, {}, {}, {}, {}]);
  const table = lireTable<number>('{"a":1}');
  expect([avecEntree(table, 'b', 2), avecEntree(table, 'a', null), table]).toEqual([
    { a: 1, b: 2 },
    {},
    { a: 1 },
  ]);
  expect(chiffresCode('1a2 3456')).toBe('1234');
});

it.each([
  ['Mozilla/5.0 (Linux; Android 14)', false, 'votre empreinte'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X)', true, 'Face ID'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X)', false, 'Touch ID'],
  ['Mozilla/5.0 (Windows NT 10.0)', false, 'Windows Hello'],
  ['Mozilla/5.0 (X11; Linux x86_64)', false, 'Touch ID ou Windows Hello'],
])('%s, tablette %s : %s', (agent, tablette, nom) => {
  expect(nomBio(agent, tablette)).toBe(nom);
});
