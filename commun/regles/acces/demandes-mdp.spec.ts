/*
 * Checks how password-reset requests are sorted, announced, worded and turned into buttons, plus
 * the WhatsApp link used to write to a member. Times are passed in explicitly and built in local
 * time, so the expected texts do not depend on when the tests run. A small factory supplies a
 * valid waiting request, and each case overrides only the fields it is about.
 */
import {
  type DemandeMdp,
  actionsDemandeMdp,
  etatDemandeMdp,
  demandesMdpVisibles,
  nouvellesDemandesMdp,
  texteDemandeMdp,
} from './demandes-mdp.ts';
import { lienWa } from '../messages/lien-whatsapp.ts';

const MAINTENANT = new Date(2026, 2, 10, 12).getTime();
/**
 * `uid` repeats `id`, so a request named « awa » is Awa's own. By default it expires one
 * millisecond after `MAINTENANT`, just enough to count as live.
 */
const demande = (id: string, champs: Partial<DemandeMdp> = {}): DemandeMdp => ({
  id,
  uid: id,
  statut: 'attente',
  creeMs: 1,
  expireMs: MAINTENANT + 1,
  ...champs,
});

it('montre ce qui attend d’abord, sans les demandes échues ni la sienne', () => {
  // « envoyee » is the newest (9) yet must come last, because waiting status outranks date; dates
  // then put 5 before 1. « echue » expires exactly at `MAINTENANT`, and the comparison is strict,
  // so it is dropped.
  const demandes = [
    demande('envoyee', { statut: 'envoye', creeMs: 9 }),
    demande('vieille'),
    demande('recente', { creeMs: 5 }),
    demande('echue', { expireMs: MAINTENANT }),
    demande('awa'),
  ];
  const visibles = demandesMdpVisibles(demandes, 'awa', MAINTENANT).map(({ id }) => id);
  expect(visibles).toEqual(['recente', 'vieille', 'envoyee']);
  expect(demandesMdpVisibles(undefined, 'awa', MAINTENANT)).toEqual([]);
});

it('n’annonce une demande qu’une fois, et rien à la première liste', () => {
  // `null` stands for « no list seen yet »: nothing is announced, but the returned set of ids must
  // be handed to the next call.
  const premiere = nouvellesDemandesMdp([demande('a')], null, 'awa');
  expect(premiere.nouvelles).toEqual([]);
  // Only « b » qualifies: « a » is already known, « awa » is the reader's own, and « c » is no
  // longer waiting.
  const liste = [demande('a'), demande('b'), demande('awa'), demande('c', { statut: 'envoye' })];
  const suite = nouvellesDemandesMdp(liste, premiere.connues, 'awa');
  expect(suite.nouvelles.map(({ id }) => id)).toEqual(['b']);
  // The known set takes in every id of the list, including those not announced, so the same list
  // yields nothing twice.
  expect(nouvellesDemandesMdp(liste, suite.connues, 'awa').nouvelles).toEqual([]);
});

it.each([
  { jour: 10, moyen: 'email', texte: "Demandé aujourd'hui à 09:05 avec son e-mail" },
  { jour: 9, moyen: 'whatsapp', texte: 'Demandé 9 mars à 09:05 avec son numéro WhatsApp' },
  { jour: 9, moyen: undefined, texte: "Demandé 9 mars à 09:05 depuis l'écran de connexion" },
])('$texte', ({ jour, moyen, texte }) => {
  // Months count from 0, so 2 is March; day 10 falls on the day of `MAINTENANT` and day 9 on the
  // eve.
  const creeMs = new Date(2026, 2, jour, 9, 5).getTime();
  expect(texteDemandeMdp(demande('a', { creeMs, moyen }), MAINTENANT)).toBe(texte);
});

// Without a number the send button gives way to adding one. A sent request can be sent again but
// no longer refused, and a refused one offers nothing.
it.each([
  [
    'attente',
    '77',
    { envoyer: 'Envoyer le lien par WhatsApp', ajouterNumero: false, refuser: true },
  ],
  ['attente', null, { envoyer: null, ajouterNumero: true, refuser: true }],
  ['envoye', '77', { envoyer: 'Renvoyer un lien', ajouterNumero: false, refuser: false }],
  ['refusee', '77', { envoyer: null, ajouterNumero: false, refuser: false }],
] as const)('une demande « %s », numéro %s : %o', (statut, tel, actions) => {
  expect(actionsDemandeMdp(demande('a', { statut, tel }))).toEqual(actions);
});

it('écrit à un numéro saisi de toutes les façons', () => {
  // Plus sign, spaces and dash vanish from the number, while the line break in the text must
  // survive as `%0A`.
  expect(lienWa('+221 77-123 45 67', "L'app\n")).toMatch(/\/221771234567\?text=L'app%0A$/);
});

it('dit ce qu’une demande est devenue, et jusqu’à quand son lien vaut', () => {
  const soir = new Date('2026-03-10T21:30:00').getTime();
  // A waiting request gives `null`, which `?.` turns into `undefined`, hence `toBeUndefined`
  // below.
  const etat = (demande: object) => etatDemandeMdp({ id: 'd', ...demande }, soir)?.texte;
  expect(etat({ statut: 'attente' })).toBeUndefined();
  // The link lasts six hours from sending: 21:30 + 6 h passes midnight and gives 03:30.
  expect(etat({ statut: 'envoye', envoyeMs: soir, envoyeParNom: 'Awa Fall' })).toBe(
    "Lien envoyé par Awa Fall aujourd'hui à 21:30 · valable jusqu'à 03:30",
  );
  expect(etat({ statut: 'reinitialise', reinitMs: soir })).toContain("aujourd'hui à 21:30");
  expect(etat({ statut: 'refusee' })).toBe('Refusée par un responsable');
});
