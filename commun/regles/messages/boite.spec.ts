/*
 * Checks what a member sees in the message box: which messages remain and in what order, how their
 * time, title and icon read, which one opens first, and which links are followed. Times are passed
 * in, so no result depends on the clock.
 */
import {
  heureMessage,
  iconeMessage,
  indiceCirculaire,
  messagesVisibles,
  pageDuMessage,
  premierAMontrer,
  titreMessage,
} from './boite.ts';

it('montre les messages encore valables, le plus récent d’abord', () => {
  const messages = [
    { id: 'sans fin', creeLe: { __ts: 1 } },
    { id: 'à temps', creeLe: { __ts: 2 }, expireLe: { __ts: 101 } },
    { id: 'expiré', creeLe: { __ts: 3 }, expireLe: { __ts: 100 } },
  ];
  // A message expiring exactly at 100 is already gone at 100; the one at 101 stays.
  expect(messagesVisibles(messages, 100).map((m) => m.id)).toEqual(['à temps', 'sans fin']);
});

it.each([
  [new Date(2026, 2, 9, 23, 59), 'Hier, 23:59'],
  [new Date(2026, 2, 10, 0, 0), "Aujourd'hui, 00:00"],
  [new Date(2026, 2, 11, 8, 5), '11 mars, 08:05'],
])('heure de %s', (date, texte) => {
  // Two minutes after 23:59 it is already « Hier »: the calendar day decides, not the hours
  // elapsed.
  const minuitUne = new Date(2026, 2, 10, 0, 1);
  expect(heureMessage({ __ts: date.getTime() }, minuitUne)).toBe(texte);
});

it('donne un titre et une icône à tout message', () => {
  expect(titreMessage({ type: 'recu' })).toBe('Reçu à confirmer');
  expect(titreMessage({})).toBe('Message du trésorier');
  expect(iconeMessage('nouveau')).toEqual(iconeMessage(undefined));
});

it.each([
  ['b', 1],
  ['absent', 2],
  ['', 2],
])('ouvre « %s » au rang %i', (id, rang) => {
  const messages = [
    { id: 'a', lu: true },
    { id: 'b', lu: true },
    { id: 'c', lu: false },
  ];
  expect(premierAMontrer(messages, id)).toBe(rang);
  // With everything read, the search for an unread message gives -1, which is brought back to 0.
  expect(premierAMontrer(messages.slice(0, 1), '')).toBe(0);
});

it('tourne en rond', () => {
  // Stepping back from 0 gives -1, then 4 once 5 is added; an empty list gives 0 instead of NaN.
  expect([
    indiceCirculaire(0, -1, 5),
    indiceCirculaire(4, 1, 5),
    indiceCirculaire(3, 1, 0),
  ]).toEqual([4, 0, 0]);
});

it.each([
  ['/m/cotisations', true],
  ['/m/evenements?evt=a1B2&cotiser=1', true],
  ['/g/nouveau-groupe', true],
  ['//ailleurs.example/m/accueil', false],
  ['https://ailleurs.example/m/accueil', false],
  ['/m/../connexion', false],
  ['/m/Accueil', false],
  ['/m/accueil#haut', false],
  ['/m/accueil?x=//a', false],
  ['/m/accueil\n', false],
  [undefined, false],
])('mène à « %s » : %s', (lien, suivi) => {
  // A refused link gives an empty string, never a repaired address.
  expect(pageDuMessage(lien)).toBe(suivi ? lien : '');
});
