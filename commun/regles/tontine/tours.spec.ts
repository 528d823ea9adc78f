/*
 * Follows a three-month cycle through its life: which tour is current, what state each tour and
 * the whole tontine are in, what a member is told, and which unconfirmed receipt blocks the next
 * draw. Dates are passed in nearly everywhere, so results do not depend on the day the tests run.
 * The last test covers the order of lists.
 */
import type { TourTontine } from './enregistrements.ts';
import { tontineComplete } from './enregistrements.ts';
import { etatTontine, tontinesParEtat } from './liste.ts';
import { etatTour, texteMonTour, tourAConfirmer, tourCourant, tourSansRecu } from './tours.ts';

const REMIS: Partial<TourTontine> = { membreId: 'x', statut: 'remis' };

/** Trois tours, de mars à mai 2026 ; date limite le 5. */
const cycle = (...tours: Partial<TourTontine>[]) =>
  tontineComplete({
    id: 't',
    debut: '2026-03',
    mode: 'tirage',
    participants: ['a', 'b', 'c'],
    tours: [0, 1, 2].map((i) => ({ mois: `2026-0${3 + i}`, ...tours[i] })),
  });
/**
 * Without a zone suffix the text is read as local time, and mid-morning keeps it well inside the
 * intended day.
 */
const le = (jour: string) => new Date(`${jour}T10:00:00`);

// In September no tour matches the month and the cycle has begun, so the first unremitted tour,
// April, is chosen. The last case has no mois: tourCourant gives null and the comparison is with
// undefined.
it.each([
  { cas: 'avant le cycle', tontine: cycle(), jour: '2026-01-10', mois: '2026-03' },
  { cas: 'pendant', tontine: cycle(), jour: '2026-04-30', mois: '2026-04' },
  {
    cas: 'après, un tour en souffrance',
    tontine: cycle(REMIS),
    jour: '2026-09-01',
    mois: '2026-04',
  },
  { cas: 'après, tout remis', tontine: cycle(REMIS, REMIS, REMIS), jour: '2026-09-01' },
])('tour courant $cas', ({ tontine, jour, mois }) => {
  expect(tourCourant(tontine, le(jour))?.mois).toBe(mois);
});

it('dit où en est un tour, et où en est la tontine', () => {
  const tontine = cycle(REMIS, {}, {});
  expect(tontine.tours.map((t) => etatTour(t, le('2026-05-02')))).toEqual([
    'remis',
    'en-retard',
    'en-cours',
  ]);
  // The same February day gives two answers: naming a beneficiary is enough to start the cycle
  // early. The last one is finished although March has just begun.
  expect([
    etatTontine(cycle(), le('2026-02-28')),
    etatTontine(cycle({ membreId: 'a' }), le('2026-02-28')),
    etatTontine(cycle(), le('2026-03-01')),
    etatTontine(cycle(REMIS, REMIS, REMIS), le('2026-03-01')),
  ]).toEqual(['a-venir', 'en-cours', 'en-cours', 'terminee']);
});

it('dit au membre où en est son tour', () => {
  // 'c' takes part but has no tour yet, while 'z' is not a participant at all.
  const tontine = cycle({ membreId: 'a', statut: 'remis' }, { membreId: 'b' });
  const phrases = ['a', 'b', 'c', 'z'].map((id) => texteMonTour(tontine, id, le('2026-04-02')));
  expect(phrases).toEqual([
    'Cagnotte reçue en Mars 2026.',
    "C'est votre tour ce mois-ci.",
    "Votre tour n'est pas encore tiré au sort.",
    'Vous ne participez pas à ce cycle.',
  ]);
});

it('attend la réception d’une cagnotte dès le Tegui, et retient le tirage suivant', () => {
  // With the deadline on the 5th, confirmation is awaited from the 6th, even though the tour is
  // not marked as remitted.
  const tontine = cycle({ membreId: 'a' });
  expect(tourAConfirmer(tontine, le('2026-03-05'))).toBeNull();
  expect(tourAConfirmer(tontine, le('2026-03-06'))?.mois).toBe('2026-03');
  // Only months are compared here: an unconfirmed March holds back April whatever the day.
  expect(tourSansRecu(tontine, '2026-04')?.mois).toBe('2026-03');
  expect(tourSansRecu(cycle({ membreId: 'a', recu: true }), '2026-04')).toBeNull();
});

it('range par premier mois puis par nom français, les terminées à l’envers', () => {
  // These three share the same debut, so only their names separate them; Zz comes first through
  // its earlier month.
  const nommees = ['Zone', 'Élite', 'Dakar'].map((nom) => ({ ...cycle(), nom }));
  const plusTot = { ...cycle(), nom: 'Zz', debut: '2026-02' };
  const noms = (liste: { nom?: string }[]) => liste.map((t) => t.nom);
  expect(noms(tontinesParEtat([...nommees, plusTot], 'a-venir', le('2026-01-01')))).toEqual([
    'Zz',
    'Dakar',
    'Élite',
    'Zone',
  ]);
  const finies = ['2024-01', '2025-01'].map((debut) => ({
    ...cycle(REMIS, REMIS, REMIS),
    nom: debut,
    debut,
  }));
  // No date is given because a fully remitted cycle is finished on any day.
  expect(noms(tontinesParEtat(finies, 'terminee'))).toEqual(['2025-01', '2024-01']);
});
