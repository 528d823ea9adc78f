/*
 * Covers the path of an error report: masking and shortening its text, dropping noise, grouping
 * repeats under one signature, then sorting and summarising what was kept. It also checks how a
 * sign of life left by an earlier page is read as a crash or a normal close. Dates and delays are
 * fixed numbers, so no result depends on the real clock.
 */
import {
  fichierEcranNonCharge,
  filtrerErreurs,
  fnv1a,
  ilYA,
  lirePlantage,
  plusFrequents,
  resumeErreurs,
  signatureErreur,
  trierErreurs,
} from './erreurs-app.ts';
import { estBruit, masquer, nettoyerMessage, nettoyerPile, pageDe } from './rapport-erreur.ts';

/**
 * Three parts joined by dots, the shape of a JWT; the Bearer case expects the whole of it to
 * become one [jeton].
 */
const JWT = 'eyJhbGciOiJI.eyJ1aWQiOiJhIn0.c2lnbmF0dXJl';

it.each([
  ['écrire à awa.n+d@ex-emple.sn !', 'écrire à [e-mail] !'],
  [`Bearer ${JWT}`, 'Bearer [jeton]'],
  [`id ${'a1_-'.repeat(8)} perdu`, 'id [jeton] perdu'],
  ['GET /api/flux?jeton=abc&b=c) puis ?', 'GET /api/flux?…) puis ?'],
  ['appeler +221 77-123.45\u00a067', 'appeler [numéro]'],
  ['code 123 456 et 12.345.6', 'code 123 456 et 12.345.6'],
  ['<b>"a"</b>\n `x`', 'ba/b x'],
])('masque « %s »', (texte, masque) => {
  expect(masquer(texte)).toBe(masque);
});

it('borne le message et la pile', () => {
  // 600 characters go in and 300 come out; a message of blanks alone gets a default text instead
  // of staying empty.
  expect(nettoyerMessage('ab '.repeat(200))).toHaveLength(300);
  expect(nettoyerMessage(' \n')).toBe('Erreur sans message');
  const ligne = '  at f (https://app.exemple.sn:8443/main-ABCDEFGH.js:1:2)';
  const pile = nettoyerPile(['', ...Array.from({ length: 20 }, () => ligne)].join('\n'));
  expect(pile.split('\n')).toEqual(
    Array.from({ length: 12 }, () => 'at f (/main-ABCDEFGH.js:1:2)'),
  );
  expect(nettoyerPile('ab '.repeat(100))).toHaveLength(200);
});

// Query, fragment and origin are dropped. Segments that look like ids become :id so that pages
// group together, yet a12b stays while a123 is replaced.
it.each([
  ['https://app.exemple.sn/g/membres?q=awa#x', '/g/membres'],
  ['/m/abcdefghijklmnopqrst/a12b', '/m/:id/a12b'],
  ['/m/a123', '/m/:id'],
  ['https://app.exemple.sn', '/'],
  ['?a', '/'],
])('page de %s : %s', (adresse, page) => {
  expect(pageDe(adresse)).toBe(page);
});

// A file that failed to load is noise when it is the captcha script, but not when it is a chunk or
// a vendor file. The last two rows share a message: only the stack, from an extension or from the
// main script, decides.
it.each([
  ['Script error.', '', true],
  ['TypeError: Failed to fetch', '', true],
  ['Load failed', '', true],
  ['Fichier non chargé : https://captcha.exemple.com/api.js?x', '', true],
  ['Fichier non chargé : https://app.sn/chunk-A1B2C3D4.js?r=1', '', false],
  ['Fichier non chargé : https://app.sn/chunk-CWZLeo_-.js', '', false],
  ['Fichier non chargé : /vendor/tableur.js', '', false],
  ['x is undefined', 'at chrome-extension://abc/x.js', true],
  ['x is undefined', 'at /main-A1B2C3D4.js', false],
])('bruit, « %s » %s : %s', (message, pile, bruit) => {
  expect(estBruit(message, pile)).toBe(bruit);
});

it('regroupe une même erreur d’une version à l’autre', () => {
  const signature = (n: number, hash: string) =>
    signatureErreur('erreur', `ligne ${n} absente`, `Error\n at f (/main-${hash}.js:${n}:7)`);
  // Both calls reduce to "ligne # absente" and "at f (/main.js)": digits, line positions and the
  // file hash are removed before hashing.
  expect(signature(12, 'ABCDEFGH')).toBe(signature(345, 'Z9Z9Z9Z9'));
  // A build hash may itself contain a hyphen or an underscore, and must still be removed whole.
  expect(signature(12, 'q3Cin-J_')).toBe(signature(345, 'Z9Z9Z9Z9'));
  // For a crash only the page counts, so message and stack may differ.
  expect(signatureErreur('plantage', 'a', 'b', '/g')).toBe(
    signatureErreur('plantage', '', '', '/g'),
  );
  expect(signature(1, 'ABCDEFGH')).toMatch(/^er-[0-9a-f]{8}$/);
  // Valeurs de référence du hachage.
  expect([fnv1a(''), fnv1a('a'), fnv1a('foobar')]).toEqual(['811c9dc5', 'e40c292c', 'bf9cf968']);
});

describe('rapports gardés', () => {
  const jour = 86_400_000;
  // The three reports mix a plain number with a timestamp object, and the second has no status,
  // which counts as nouvelle.
  const erreurs = [
    { type: 'erreur', derniere: jour, statut: 'resolue' },
    { type: 'plantage', derniere: { __ts: 3 * jour } },
    { type: 'erreur', derniere: 2 * jour, statut: 'vue' },
  ];
  it('se trient, se filtrent et se résument', () => {
    expect(trierErreurs(erreurs).map((e) => e.statut)).toEqual([undefined, 'vue', 'resolue']);
    const nombres = ['toutes', 'actives', 'nouvelle'].map(
      (s) => filtrerErreurs(erreurs, s, '').length,
    );
    expect(nombres).toEqual([3, 2, 1]);
    expect(filtrerErreurs(erreurs, 'toutes', 'erreur')).toHaveLength(2);
    // The report dated 2 days is exactly one day old at day 3 and still counts, hence 2 for the
    // day.
    expect(resumeErreurs(erreurs, 3 * jour)).toEqual({
      nouvelles: 1,
      jour: 2,
      plantages: 1,
      derniere: 3 * jour,
    });
    // A count that isn't a number is read as 0, so b falls to the end.
    expect(plusFrequents({ a: 1, b: 'x', c: 5, d: 2 }, 2)).toEqual([
      { cle: 'c', nb: 5 },
      { cle: 'd', nb: 2 },
    ]);
  });
  it.each([
    [29_000, "à l'instant"],
    [90_000, 'il y a 2 min'],
    [2 * 3_600_000, 'il y a 2 h'],
    [3 * jour, 'il y a 3 j'],
  ])('%i ms : %s', (ecart, texte) => {
    // Starts from 1 because 0 means no date and would give a dash. 90 s is 1.5 min, rounded to 2.
    expect(ilYA(1, 1 + ecart)).toBe(texte);
  });
});

describe('signe de vie', () => {
  const debut = 1_000_000;
  // The page lived 180 000 ms, then the next start comes ecart milliseconds after its last sign.
  const lu = (ecart: number, noeuds = 0) =>
    lirePlantage({ debut, vu: debut + 180_000, noeuds }, debut + 180_000 + ecart);
  it('ne voit pas de plantage dans une page fermée depuis plus de 2 minutes', () => {
    expect(lu(180_000)).toEqual({ plantage: false, detail: '' });
    expect(lirePlantage(null, 0).plantage).toBe(false);
    // A sign without a last-seen time still means a crash, only with nothing to describe.
    expect(lirePlantage({}, 0)).toEqual({ plantage: true, detail: '' });
  });
  it('décrit l’arrêt', () => {
    expect(lu(30_000, 812.4).detail).toBe(
      'Arrêt moins de 30 s après le dernier signe de vie · page ouverte depuis 3 min · 812 éléments dans la page',
    );
    // Signs are 5 s apart, so a 2 s gap is raised to 5: the text can't claim finer precision.
    expect(lu(2_000).detail).toContain('moins de 5 s');
  });
});

it('reconnaît un écran dont le code n’est pas venu', () => {
  const cas = [
    new TypeError('Failed to fetch dynamically imported module: /chunk-A1B2C3D4.js'),
    { message: 'ng0750: …' },
    'Importing a module script failed.',
    new Error('autre'),
    null,
  ];
  // The message is matched whatever its case, and a bare string is tested as it is; null becomes
  // the text "null", which matches nothing.
  expect(cas.map(fichierEcranNonCharge)).toEqual([true, true, true, false, false]);
});
