/*
 * Checks how device records are judged, grouped, replaced and cleared away, then how they are
 * worded for the person and how a browser's agent string is described. Records are built by fiche
 * around one fixed instant, MAINTENANT, with ages in minutes through ilYA, so no result depends on
 * the real clock. The identity moi stands for the device in use: session s1, browser app1, and a
 * phone signature.
 */
import {
  appareilsActifs,
  doubleARemplacer,
  fichesARanger,
  sessionActive,
  sessionOuverte,
  type FicheAppareil,
  type IdentiteAppareil,
  type SignatureAppareil,
} from './appareils.ts';
import { decrireAppareil } from './signature-appareil.ts';
import { activiteAppareil, dateHeureAppareil, lieuAppareil } from './appareil-lisible.ts';

/**
 * Months count from 0 in Date.UTC, so 2 is March. The hours expected further down are printed in
 * local time and match only when the tests run at UTC+0.
 */
const MAINTENANT = Date.UTC(2026, 2, 12, 14, 5);
const ilYA = (minutes: number) => ({ __ts: MAINTENANT - minutes * 60_000 });
const JOUR = 24 * 60;

const telephone: SignatureAppareil = {
  appareil: 'Android SM-A127F',
  navigateur: 'Chrome',
  type: 'telephone',
};
const moi: IdentiteAppareil = { sid: 's1', appareilId: 'app1', signature: telephone };
/**
 * Seen one minute ago unless told otherwise; champs is spread last, so a case can even replace
 * vuLe with null.
 */
const fiche = (id: string, champs: Partial<FicheAppareil> = {}): FicheAppareil => ({
  id,
  vuLe: ilYA(1),
  ...champs,
});

// The two booleans are active, then open. A kept record closed nine days ago is still active but
// not open. « Revue » was closed 5 minutes ago and seen 1 minute ago by default, so that closing
// no longer counts. Revocation wins over garde.
it.each<[string, Partial<FicheAppareil>, boolean, boolean]>([
  ['sans heure encore', { vuLe: null }, true, true],
  [
    'gardée, fermée il y a 10 jours',
    { garde: true, vuLe: ilYA(10 * JOUR), fermeLe: ilYA(9 * JOUR) },
    true,
    false,
  ],
  ['gardée, muette depuis 30 jours', { garde: true, vuLe: ilYA(30 * JOUR) }, false, false],
  ['non gardée, fermée il y a une minute', { vuLe: ilYA(2), fermeLe: ilYA(1) }, false, false],
  ['non gardée, muette depuis 25 minutes', { vuLe: ilYA(25) }, true, false],
  ['revue depuis sa fermeture', { fermeLe: ilYA(5) }, true, true],
  ['révoquée', { revoquee: true, garde: true }, false, false],
])('fiche %s', (_cas, champs, active, ouverte) => {
  const x = fiche('x', champs);
  expect([sessionActive(x, MAINTENANT), sessionOuverte(x, MAINTENANT)]).toEqual([active, ouverte]);
});

it('réunit ce navigateur et ses anciennes fiches, derrière la session courante', () => {
  // « vieille » has no appareilId and joins s1 through its signature alone, while the two app9
  // records join by identifier. The group of the current session comes first although « autre »
  // was seen more recently, and s1 represents it although « vieille » precedes it in ids.
  const fiches = [
    fiche('autre', { appareilId: 'app9', vuLe: ilYA(0) }),
    fiche('vieille', { ...telephone, garde: true, vuLe: ilYA(JOUR), fermeLe: ilYA(JOUR - 1) }),
    fiche('s1', { appareilId: 'app1', vuLe: ilYA(3) }),
    fiche('autre2', { appareilId: 'app9', vuLe: ilYA(2) }),
  ];
  const groupes = appareilsActifs(fiches, moi, MAINTENANT);
  expect(groupes.map((g) => [g.ici, g.x.id, g.ids])).toEqual([
    [true, 's1', ['vieille', 's1']],
    [false, 'autre', ['autre', 'autre2']],
  ]);
});

it('remplace le plus ancien appareil semblable, jamais sans signature', () => {
  const fiches = [
    fiche('recent', { ...telephone, appareilId: 'a' }),
    fiche('ancien', {
      ...telephone,
      appareil: ' android sm-a127f ',
      appareilId: 'b',
      vuLe: ilYA(9),
    }),
    fiche('tout-autre', { appareilId: 'c', vuLe: ilYA(15) }),
  ];
  // Without identifier or signature, the current identity absorbs none of the three records, which
  // stay as separate groups.
  const groupes = appareilsActifs(
    fiches,
    { ...moi, appareilId: null, signature: null },
    MAINTENANT,
  );
  // « ancien » matches despite its case and surrounding blanks, and at 9 minutes is older than «
  // recent ». « tout-autre » is older still, but has no signature to compare.
  expect(doubleARemplacer(groupes, moi, MAINTENANT)?.x.id).toBe('ancien');
  expect(doubleARemplacer(groupes, { ...moi, signature: null }, MAINTENANT)).toBeNull();
});

it('range les fiches périmées et les anciennes de ce navigateur, jamais la session ni une ouverte', () => {
  // Records of app1 differ by state: s1 stays as the current session though silent for a day, «
  // ouverte » stays because it was just seen, « quittee » goes after 40 minutes. At eight days,
  // garde alone separates « gardee » from « perimee ». A revoked record stays after one day, even
  // from this browser, and goes after 31.
  const fiches = [
    fiche('s1', { appareilId: 'app1', vuLe: ilYA(JOUR) }),
    fiche('ouverte', { appareilId: 'app1' }),
    fiche('quittee', { appareilId: 'app1', vuLe: ilYA(40) }),
    fiche('perimee', { vuLe: ilYA(8 * JOUR) }),
    fiche('gardee', { vuLe: ilYA(8 * JOUR), garde: true }),
    fiche('revoquee', { revoquee: true, revoqueeLe: ilYA(31 * JOUR) }),
    fiche('revoquee-hier', { revoquee: true, revoqueeLe: ilYA(JOUR), appareilId: 'app1' }),
  ];
  // Sorted so that the test does not depend on the order returned.
  expect(fichesARanger(fiches, moi, MAINTENANT).sort()).toEqual(['perimee', 'quittee', 'revoquee']);
});

it.each([
  [0, "actif à l'instant"],
  [1, "actif à l'instant"],
  [59, 'actif il y a 59 min'],
  [60, "actif aujourd'hui à 13:05"],
  [JOUR, 'actif le 11 mars à 14:05'],
])('dit l’activité d’il y a %i minutes', (minutes, texte) => {
  // The record's id is x, not s1, so the « actif maintenant » shortcut is not taken and the age is
  // really computed.
  expect(activiteAppareil(fiche('x', { vuLe: ilYA(minutes) }), 's1', new Date(MAINTENANT))).toBe(
    texte,
  );
});

it('dit une date sans « le », et rien sans heure', () => {
  const date = new Date(MAINTENANT);
  expect(dateHeureAppareil({ __ts: Date.UTC(2026, 0, 3, 8) }, date, false)).toBe('3 janv. à 08:00');
  expect(dateHeureAppareil(null, date)).toBe('');
});

// « ? » is not a valid region code, so the name comes from paysNom instead of the French list.
it.each([
  [{ ville: 'Dakar', region: 'Dakar', pays: 'SN' }, 'Dakar, Sénégal'],
  [
    { ville: 'Touba', region: 'Diourbel', pays: '?', paysNom: 'Senegal' },
    'Touba, Diourbel, Senegal',
  ],
  [null, 'Lieu inconnu'],
])('lieu de %j', (lieu, texte) => expect(lieuAppareil(fiche('x', { lieu }))).toBe(texte));

/**
 * suite goes just before Safari, where « Mobile » appears in phone agents; the Android case
 * without it is expected to be a tablet.
 */
const chrome = (systeme: string, suite = '') =>
  `Mozilla/5.0 (${systeme}) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/120.0.0.0 ${suite}Safari/537.36`;
const mac =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 Version/17.0 Safari/605.1.15';

// Agent strings overlap: Edge's also contains Chrome and Safari, so the more specific name has to
// win. « K » is not reported as a model, and the modele hint fills the gap. The same Mac string
// becomes an iPad only through ipadTactile.
it.each([
  [chrome('Linux; Android 12; SM-A127F', 'Mobile '), {}, 'Android SM-A127F', 'Chrome', 'telephone'],
  [chrome('Linux; Android 10; K', 'Mobile '), {}, 'Android', 'Chrome', 'telephone'],
  [
    chrome('Linux; Android 10; K', 'Mobile '),
    { modele: 'TECNO KG5' },
    'Android TECNO KG5',
    'Chrome',
    'telephone',
  ],
  [
    chrome('Linux; Android 13; SM-X200'),
    { natif: true },
    'Android SM-X200',
    'Application',
    'tablette',
  ],
  [chrome('Windows NT 10.0; Win64; x64') + ' Edg/120.0', {}, 'Windows', 'Edge', 'ordinateur'],
  [mac, {}, 'Mac', 'Safari', 'ordinateur'],
  [mac, { ipadTactile: true }, 'iPad', 'Safari', 'tablette'],
  ['', {}, 'Appareil', 'Navigateur', 'ordinateur'],
])('décrit %s %j', (agent, indices, appareil, navigateur, type) =>
  expect(decrireAppareil(agent, indices)).toEqual({ appareil, navigateur, type }),
);
