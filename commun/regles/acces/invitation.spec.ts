/*
 * Checks the invitation rules from the raw text of a form to the message that gets sent: number of
 * places, duration and validity of a link, the token in its address, the person's details, and the
 * wording of the deadline. The cases share a fixed noon, passed in as the current time wherever a
 * function needs one, so the results do not depend on when the tests run.
 */
import {
  cleTelephone,
  dureeDuLien,
  dureeValide,
  echeanceTexte,
  emailNormalise,
  jetonLien,
  lienActif,
  messageInvitation,
  placesLien,
  plafondInscrits,
  tempsRestant,
  verifierAdhesion,
} from './invitation.ts';
import { DOMAINE_INTERNE } from '../produit.ts';

const HEURE = 3_600_000;
/**
 * Months count from 0, so this is 4 March 2026 at noon, built from local parts like the dates
 * further down.
 */
const midi = new Date(2026, 2, 4, 12).getTime();

// Rounding comes before the bounds: '0.5' becomes 1 and is kept, while '0', negatives and text
// fall back to 50, and 600 is cut to 500.
it.each([
  ['', 50],
  ['abc', 50],
  ['0', 50],
  [-3, 50],
  ['0.5', 1],
  ['499.6', 500],
  [600, 500],
  [' 25 ', 25],
])('places demandées %j : %j', (saisie, attendu) => expect(plafondInscrits(saisie)).toBe(attendu));

it('ramène toute durée à l’un des choix', () => {
  expect([48, '72', null].map(dureeValide)).toEqual([12, 72, 12]);
  const lien = (heures: number) => ({ creeMs: midi, expireMs: midi + heures * HEURE });
  // Five hours is not one of the offered durations, so it gives 12, as does a link without a
  // creation time.
  expect([lien(6), lien(5), { expireMs: midi }, null].map(dureeDuLien)).toEqual([6, 12, 12, 12]);
});

it('un lien vaut jusqu’à son échéance, et compte ses places', () => {
  expect(lienActif({ actif: true, expireMs: midi + 1 }, midi)).toBe(true);
  expect(lienActif({ actif: true, expireMs: midi }, midi)).toBe(false);
  expect(lienActif({ actif: 'true' as unknown as boolean, expireMs: midi + 1 }, midi)).toBe(false);
  expect(placesLien(null)).toEqual({ inscrits: 0, plafond: 50, restantes: 50 });
  expect(placesLien({ inscrits: 60, plafond: 50 }).restantes).toBe(0);
});

it('lit le jeton au bout de l’adresse, ou rien', () => {
  // Ten characters, a dot, then 4 × 10 + 3 = 43 characters: the shortest first part allowed, so
  // removing one character breaks it.
  const jeton = `abcdefghij.${'x-_9'.repeat(10)}abc`;
  expect(jetonLien(`#${jeton}`)).toBe(jeton);
  expect([`${jeton}a`, jeton.slice(1), jeton.replace('.', ''), null].map(jetonLien)).toEqual(
    Array(4).fill(''),
  );
});

const bonne = { nom: '  Awa   Ndiaye-Fall ', tel: '70 123 45 67', email: '' };
it.each([
  ['', {}],
  ['Indiquez votre prénom et votre nom.', { nom: 'A' }],
  ['Indiquez votre vrai prénom et votre vrai nom (pas une adresse e-mail).', { nom: 'awa.fall' }],
  ['Indiquez votre vrai prénom et votre vrai nom (pas une adresse e-mail).', { nom: 'awa_fall2' }],
  ['Le nom ne peut pas contenir < > " ou `.', { nom: 'Awa <Fall' }],
  ['Indiquez votre numéro WhatsApp.', { tel: '0001234' }],
  ['Adresse e-mail invalide.', { email: `AWA@${DOMAINE_INTERNE.toUpperCase()}` }],
])('inscription : « %s »', (message, champs) => {
  expect(verifierAdhesion({ ...bonne, ...champs })).toBe(message);
});

it('donne la même clé à deux écritures du même numéro entier', () => {
  expect(cleTelephone('70 123 45 67', '+221')).toBe('221|701234567');
  expect(cleTelephone('0701234567', '221')).toBe('221|701234567');
  // Eight digits where this country code needs nine: the lenient flag has no effect when the
  // length is known.
  expect(cleTelephone('70 123 45 6', '221', true)).toBe('');
  // Le Cap-Vert n'a pas de longueur connue.
  expect([8, 6, 15].map((n) => cleTelephone('9'.repeat(n), '238', true) !== '')).toEqual([
    true,
    false,
    false,
  ]);
  // Without the lenient flag, an unknown length never gives a key, even for eight digits that
  // passed above.
  expect(cleTelephone('99999999', '238')).toBe('');
  expect(emailNormalise(' Awa@Exemple.SN ')).toBe('awa@exemple.sn');
});

it('dit le temps qui reste et l’échéance', () => {
  const durees = [-5, 59_999, 60_000, HEURE, HEURE + 300_000, 24 * HEURE, 25 * HEURE];
  expect(durees.map(tempsRestant)).toEqual([
    ...['expiré', "moins d'une minute", '1 min', '1 h', '1 h 05', '1 j', '1 j 1 h'],
  ]);
  const a = (jour: number, heure: number, minute: number) =>
    echeanceTexte(new Date(2026, 2, jour, heure, minute).getTime(), midi);
  // Days follow the calendar, not 24-hour spans: 00:10 is only 12 h 10 min after noon, yet it
  // reads as tomorrow. A past date gets the dated form.
  expect([a(4, 23, 59), a(5, 0, 10), a(3, 9, 5)]).toEqual([
    "aujourd'hui à 23:59",
    'demain à 00:10',
    'le 3 mars à 09:05',
  ]);
});

it('invite au nom du groupe, sur deux lignes', () => {
  expect(messageInvitation('  ', 'https://w.test/adhesion#x', midi + HEURE, midi)).toBe(
    "Bonjour ! Devenez membre de «\u00a0notre groupe\u00a0» sur Wonsara, l'application de nos cotisations : https://w.test/adhesion#x\n" +
      "Indiquez votre nom et votre numéro WhatsApp : vous recevrez un code pour créer votre compte. Ce lien expire aujourd'hui à 13:00.",
  );
});
