/*
 * Checks on which days the device's own event reminders fall, what they say and when there are
 * none. One event on 15 March 2026, one member and a clock passed in as an argument keep the
 * results repeatable. `GROUPE` turns the server's event reminders off, which is what lets the
 * device give its own; an empty group leaves them to the server.
 */
import type { Evenement } from '../enregistrements.ts';
import { dateIso } from '../mois/mois.ts';
import { notificationsEvenements, rappelsDuJour, texteRappelsEvenement } from './rappels-locaux.ts';

const MEMBRE = { id: 'm1' };
// Sans les rappels du serveur, l'appareil prend le relais.
const GROUPE = { rappelAuto: { evenement: { actif: false, heure: '12:00' } } };
const GAMOU: Evenement = { id: 'e1', nom: 'Gamou', date: '2026-03-15', montant: 5000 };
/**
 * The `membreId` has to match `MEMBRE`, otherwise the payment is not counted as this member's and
 * the daily rhythm applies.
 */
const verse = (montant: number) => ({ contributions: [{ membreId: 'm1', montant }] });
/**
 * Months count from 0, so 2 is March: `le(10, 10)` is 10 March at 10:00, two hours before the
 * reminder hour.
 */
const le = (jour: number, heure: number) => new Date(2026, 2, jour, heure);

const jours = (evenement: Evenement, maintenant: Date) =>
  notificationsEvenements(MEMBRE, GROUPE, [evenement], maintenant).map(({ at, titre }) => [
    at.getDate(),
    titre,
  ]);

it('rappelle chaque jour jusqu’à la limite, puis la veille', () => {
  // The unpaid member is reminded daily up to the 12th, nothing falls on the 13th, and the 14th
  // comes from the separate reminder for the eve.
  const evenement = { ...GAMOU, dateLimite: '2026-03-12' };
  expect(jours(evenement, le(10, 10))).toEqual([
    [10, 'Gamou — dans 5 jours'],
    [11, 'Gamou — dans 4 jours'],
    [12, 'Gamou — dans 3 jours'],
    [14, 'Gamou — demain'],
  ]);
  const textes = notificationsEvenements(MEMBRE, GROUPE, [evenement], le(12, 10)).map(
    (rappel) => rappel.texte,
  );
  expect(textes).toEqual([
    "Vous n'avez pas encore cotisé. Date limite : 12/03/2026. Montant demandé : 5\u00a0000\u00a0FCFA.",
    "C'est demain ! Vous n'avez pas encore cotisé (montant demandé : 5\u00a0000\u00a0FCFA).",
  ]);
});

it('rappelle tous les trois jours à qui a versé, la veille une seule fois', () => {
  const evenement = { ...GAMOU, ...verse(1000) };
  // Steps of three from the 9th give 9, 12 and 15, and the eve adds 14. From the 8th they give 8,
  // 11 and 14, which already is the eve, so it is not added twice.
  expect(jours(evenement, le(9, 10)).map(([jour]) => jour)).toEqual([9, 12, 14, 15]);
  expect(jours(evenement, le(8, 10)).map(([jour]) => jour)).toEqual([8, 11, 14]);
});

it.each([
  { cas: "l'heure est passée le jour même", evenement: GAMOU, maintenant: le(15, 13) },
  { cas: "l'événement est passé", evenement: GAMOU, maintenant: le(16, 10) },
  { cas: 'il est sans rappels', evenement: { ...GAMOU, rappels: false }, maintenant: le(10, 10) },
])('ne programme rien quand $cas', ({ evenement, maintenant }) => {
  expect(jours(evenement, maintenant)).toEqual([]);
});

it('laisse faire le serveur quand il rappelle lui-même', () => {
  expect(notificationsEvenements(MEMBRE, {}, [GAMOU], le(10, 10))).toEqual([]);
});

it('garde les 60 premiers, numérotés dans l’ordre, même pour une date très lointaine', () => {
  const lointain = { ...GAMOU, id: 'e2', date: '9999-12-31' };
  const rappels = notificationsEvenements(MEMBRE, GROUPE, [lointain, GAMOU], le(10, 10));
  expect(rappels.map((rappel) => rappel.id)).toEqual(
    Array.from({ length: 60 }, (_, i) => 7000 + i),
  );
  // The near event takes 10 to 15 March, six reminders. The other 54 go to the distant one, a day
  // apart from 10 March, hence the last on 2 May.
  expect(rappels.filter((rappel) => rappel.evt === 'e1')).toHaveLength(6);
  expect(dateIso(rappels.at(-1)?.at)).toBe('2026-05-02');
});

it('montre sur le web les rappels du jour dont l’heure est venue, minuit compris', () => {
  const cles = (heure: string, maintenant: Date) =>
    rappelsDuJour(MEMBRE, { rappelAuto: { evenement: { heure } } }, [GAMOU], maintenant).map(
      (rappel) => rappel.cle,
    );
  expect(cles('12:00', le(10, 11))).toEqual([]);
  expect(cles('12:00', le(10, 13))).toEqual(['m1|e1|2026-03-10']);
  // Midnight is the edge case: the search starts at 00:00 exactly, so a reminder due at that
  // instant still counts.
  expect(cles('00:00', le(10, 13))).toEqual(['m1|e1|2026-03-10']);
});

it.each([
  { groupe: {}, montant: 1000, texte: "un rappel chaque dimanche à 12 h jusqu'au 15/03/2026, et" },
  { groupe: {}, montant: 5000, texte: 'un rappel de la date chaque dimanche à 12 h, et' },
  { groupe: GROUPE, montant: 1000, texte: "un rappel tous les 3 jours à 12 h jusqu'au jour" },
  { groupe: GROUPE, montant: 0, texte: "un rappel chaque jour à 12 h jusqu'au 15/03/2026" },
])('annonce « $texte… »', ({ groupe, montant, texte }) => {
  expect(texteRappelsEvenement(groupe, montant, GAMOU, le(10, 10))).toContain(texte);
});
