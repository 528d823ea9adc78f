/*
 * Checks the rules of a tontine against small hand-built cycles: lateness and stars, the state of
 * each share, whether the pot can be handed over, cash totals and the sentences shown for late
 * shares. Nearly every case starts from `tontine()`, two tours of two 10,000 shares, and changes
 * only what it tests. The moment is passed in through `le()`, so no result depends on the day the
 * tests run. Payments come from the tours themselves when `source` is 'tontine', and from the
 * group's monthly cotisations otherwise.
 */
import type { Cotisation } from '../enregistrements.ts';
import {
  entreesCaisseTontines,
  entreesDateesTontines,
  sortiesCaisseTontines,
  sortiesDateesTontines,
  statsTontineMois,
} from './caisse.ts';
import { tontineComplete, type TourTontine } from './enregistrements.ts';
import { partsTropTard } from './phrases.ts';
import { etoilesPonctualite, joursDeRetard, nbEnRetardTontine, texteNote } from './ponctualite.ts';
import {
  collecteDuMois,
  remisePossible,
  versementsDuTour,
  versementsParTour,
} from './versements.ts';

/**
 * Without a date the payment still counts towards the share; the dated cash entries then place it
 * on the first of its tour's month.
 */
const verse = (membreId: string, montant: number, date?: string) => ({
  id: `${membreId}${date}`,
  membreId,
  montant,
  date,
});

/**
 * `tour` fills in March only, while `champs` is spread last and can replace any default, `tours`
 * included. Only 'a' has a name, so 'b' shows the fallback 'Membre'.
 */
const tontine = (tour: Partial<TourTontine> = {}, champs: object = {}) =>
  tontineComplete({
    id: 't',
    source: 'tontine',
    debut: '2026-03',
    montant: 10_000,
    montants: { a: 10_000, b: 10_000 },
    participants: ['a', 'b'],
    noms: { a: 'Awa' },
    tours: [{ mois: '2026-03', ...tour }, { mois: '2026-04' }],
    ...champs,
  });
/**
 * With no offset the text is read as local time, so the calendar day is the one written in any
 * time zone.
 */
const le = (jour: string) => new Date(`${jour}T10:00:00`);

// Shares fall due on the 5th. In the third case 6000 on the 2nd plus 4000 on the 7th reach 10,000
// on the 7th, hence 2 days; the payments are listed newest first to show that dates decide, not
// list order. An incomplete share keeps running until the current day: 15 - 5 = 10.
it.each([
  { cas: 'à la date limite', jour: '2026-03-05', retard: 0 },
  { cas: 'jamais versé', jour: '2026-03-15', retard: 10 },
  {
    cas: 'part complète le 7',
    versements: [
      ['2026-03-07', 4000],
      ['2026-03-02', 6000],
    ],
    retard: 2,
  },
  { cas: 'arrivé le mois suivant', arrivees: { a: '2026-04' }, retard: 0 },
  { cas: 'part incomplète', versements: [['2026-03-02', 6000]], retard: 10 },
  {
    cas: 'versé en avance, déjà remis',
    versements: [['2026-02-20', 10_000]],
    statut: 'remis',
    retard: 0,
  },
])('retard : $cas', ({ jour = '2026-03-15', versements = [], statut, arrivees, retard }) => {
  const verses = versements.map(([date, montant]) => verse('a', Number(montant), String(date)));
  const t = tontine({ statut, versements: verses }, { arrivees });
  expect(joursDeRetard(t, t.tours[0]!, 'a', le(jour))).toBe(retard);
});

it('retire une demi-étoile par jour de retard, sans compter le tour qui échoit aujourd’hui', () => {
  const t = tontine({ versements: [verse('a', 10_000, '2026-03-08')] });
  // Paid on 8 March, 3 days late: 5 - 3 × 0.5 = 3.5. April falls due on this very day, so only one
  // tour counts.
  const avril = etoilesPonctualite([t], 'a', le('2026-04-05'));
  expect(avril).toEqual({ note: 3.5, pleines: 3, demie: true, vides: 1, retard: 3, tours: 1 });
  expect(texteNote(avril)).toBe('3,5 sur 5');
  // 31 days late would cost 15.5 stars; the note stops at 0.
  expect(etoilesPonctualite([t], 'b', le('2026-04-05'))).toMatchObject({ note: 0, vides: 5 });
  expect(etoilesPonctualite([t], 'a', le('2027-06-01')).tours).toBe(0);
  expect(nbEnRetardTontine([t], ['a', 'b', 'z'], le('2026-03-09'))).toBe(2);
});

// Created on 5 March, the tontine still answers for March; created on the 6th, only April counts,
// one day late on 6 April, so 5 - 0.5 = 4.5. With no creation date both tours count.
it.each([
  { cas: 'avant la date limite de mars', creee: '2026-03-05', tours: 2 },
  { cas: 'en cours de route', creee: '2026-03-06', tours: 1 },
  { cas: 'on ne sait quand', tours: 2 },
])('étoiles d’une tontine créée $cas : $tours tours comptés', ({ creee, tours }) => {
  const t = tontine({}, creee ? { creeMs: le(creee).getTime() } : {});
  const note = etoilesPonctualite([t], 'a', le('2026-04-06'));
  expect(note).toMatchObject({ tours, note: tours > 1 ? 0 : 4.5 });
  // The creation date spares the stars, not the raw delay: 5 March to 6 April is 32 days in all
  // three cases.
  expect(joursDeRetard(t, t.tours[0]!, 'a', le('2026-04-06'))).toBe(32);
});

it('lit les versements d’une tontine du groupe dans les cotisations du mois', () => {
  const duGroupe = tontine(
    { membreId: 'a' },
    { source: undefined, montants: { a: 1000, b: 1000 } },
  );
  const cotisation = (membreId: string, champs: object = {}): Cotisation => ({
    id: membreId,
    membreId,
    mois: 'Mars',
    date: '2026-03-02',
    montant: 1000,
    ...champs,
  });
  // Only the first one counts: the second has the right month name but the wrong year, the third
  // is a card, and 'z' takes no part in the tontine.
  const cotisations = [
    cotisation('a'),
    cotisation('b', { date: '2025-03-02' }),
    cotisation('b', { nature: 'carte' }),
    cotisation('z'),
  ];
  expect(versementsDuTour(duGroupe, cotisations, '2026-03')).toEqual([
    { id: 'a', nom: 'Awa', attendu: 1000, verse: 1000, aVerse: true },
    { id: 'b', nom: 'Membre', attendu: 1000, verse: 0, aVerse: false },
  ]);
  expect(collecteDuMois(duGroupe, cotisations, '2026-03')).toBe(1000);
  // `remisePossible` receives no cotisations, so a group tontine has no lines to complete and
  // stays 'incomplete' until its tour is marked as handed over.
  expect(remisePossible(duGroupe, duGroupe.tours[0], le('2026-03-06')).raison).toBe('incomplete');
});

// The guards run in order: no beneficiary gives zeros and an empty reason, then a month still to
// come, then missing shares. A tour already handed over passes even with no payment recorded.
it.each([
  {
    cas: 'bénéficiaire à désigner',
    tour: {},
    attendu: { possible: false, raison: '', attendu: 0 },
  },
  {
    cas: 'mois à venir',
    tour: { membreId: 'a' },
    jour: '2026-02-28',
    attendu: { raison: 'futur' },
  },
  {
    cas: 'une part manque',
    tour: { membreId: 'a' },
    attendu: { raison: 'incomplete', attendu: 20_000 },
  },
  {
    cas: 'toutes les parts',
    tour: { membreId: 'a', versements: [verse('a', 10_000), verse('b', 10_000)] },
    attendu: { possible: true, collecte: 20_000 },
  },
  {
    cas: 'qui arrive le mois suivant ne manque pas',
    tour: { membreId: 'a', versements: [verse('a', 10_000)] },
    arrivees: { b: '2026-04' },
    attendu: { possible: true, attendu: 10_000 },
  },
  { cas: 'déjà remise', tour: { membreId: 'a', statut: 'remis' }, attendu: { possible: true } },
])('remise : $cas', ({ tour, jour = '2026-03-06', arrivees, attendu }) => {
  const t = tontine(tour, { arrivees });
  // Partial match: each case names only the fields it is about.
  expect(remisePossible(t, t.tours[0], le(jour))).toMatchObject(attendu);
});

it('ne réclame à personne les mois d’avant son arrivée', () => {
  const t = tontine({ versements: [verse('a', 10_000)] }, { arrivees: { b: '2026-04' } });
  // `null` will do for the cotisations, since this tontine reads its own tours. In March 'b'
  // neither owes nor paid, so gets no line at all.
  expect(versementsDuTour(t, null, '2026-03').map((l) => l.id)).toEqual(['a']);
  expect(versementsDuTour(t, null, '2026-04').map((l) => l.id)).toEqual(['a', 'b']);
  // A month before arrival has a share of 0 and counts as paid; April's 10,000 is really due.
  expect(versementsParTour(t, 'b').map((p) => [p.part, p.paye])).toEqual([
    [0, true],
    [10_000, false],
  ]);
  expect(statsTontineMois([t], [], le('2026-03-20'))).toMatchObject({
    effectif: 1,
    attendu: 10_000,
  });
  expect(etoilesPonctualite([t], 'b', le('2026-04-05')).tours).toBe(0);
});

// The pot given out (18,000) differs from the 19,000 collected, so the outflow must come from
// `remis.montant`. The finished cycle likewise has different `verse` and `total`.
it('compte la caisse, cycles terminés compris, et la date', () => {
  const t = tontine(
    {
      statut: 'remis',
      versements: [verse('a', 10_000, '2026-03-02'), verse('b', 9000)],
      remis: { montant: 18_000, le: le('2026-03-06').getTime() },
    },
    {
      historique: [
        { cycle: 1, debut: '2025-01', fin: '2025-02', nb: 2, total: 35_000, verse: 40_000 },
      ],
    },
  );
  // `remis.le` is a text here and milliseconds above; both forms must give a dated outflow.
  const ancienne = tontine(
    { statut: 'remis', remis: { montant: 500, le: '2026-03-07' } },
    { source: '' },
  );
  // In: 10,000 + 9000 + 40,000 = 59,000. Out: 18,000 + 35,000 + 500 = 53,500.
  expect([entreesCaisseTontines([t, ancienne]), sortiesCaisseTontines([t, ancienne])]).toEqual([
    59_000, 53_500,
  ]);
  // A finished cycle keeps only its months, so its money is dated on the last day of `fin`.
  expect(entreesDateesTontines([t, ancienne])).toEqual([
    { montant: 10_000, date: '2026-03-02' },
    { montant: 9000, date: '2026-03-01' },
    { montant: 40_000, date: '2025-02-28' },
  ]);
  expect(sortiesDateesTontines([t, ancienne])).toEqual([
    { montant: 18_000, date: '2026-03-06' },
    { montant: 35_000, date: '2025-02-28' },
    { montant: 500, date: '2026-03-07' },
  ]);
  const cotisations = [{ id: 'c', membreId: 'z', date: '2026-02-11', montant: 700 }];
  // 'b' counts in `ontVerse` with 9000 out of 10,000: having paid something is enough. February's
  // 700 comes from a cotisation, although 'z' is not a participant.
  expect(statsTontineMois([t], cotisations, le('2026-03-20'))).toEqual({
    total: 19_000,
    totalPrec: 700,
    ontVerse: 2,
    effectif: 2,
    attendu: 20_000,
  });
});

// Only the latest handover, April's, can be undone, so March gets a different sentence. May is not
// handed over and yields none.
it('dit qui peut encore quelque chose pour une part due à une cagnotte remise', () => {
  const statut = 'remis';
  const tours = [
    { mois: '2026-03', statut, versements: [verse('b', 4000)] },
    { mois: '2026-04', statut, versements: [verse('b', 10_000)] },
    { mois: '2026-05' },
  ];
  const dites = (membreId: string, champs = {}, gestion = false) =>
    partsTropTard(tontine({}, { tours, ...champs }), membreId, gestion);
  expect(dites('a')).toEqual([
    "La cagnotte d'avril est remise : un administrateur peut annuler la remise pour noter cette part.",
    'La cagnotte de mars est remise : voyez votre trésorier.',
  ]);
  // 'b' paid April in full and is short only for March, 4000 out of 10,000.
  expect(dites('b')).toEqual(['La cagnotte de mars est remise : voyez votre trésorier.']);
  // Le trésorier, lui, n'a personne à aller voir.
  expect(dites('b', {}, true)).toEqual([
    'La cagnotte de mars est remise : seule la dernière remise peut être annulée.',
  ]);
  expect(dites('a', { source: undefined })).toEqual([]);
});
