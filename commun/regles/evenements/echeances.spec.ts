/*
 * Checks the event calendar rules: which events are still to come, when an announcement or a
 * reminder stops being readable, and whether a reminder asks for money or only recalls the day.
 * Every call receives the same fixed noon, so the day boundaries and time limits can be compared
 * exactly.
 */
import {
  evenementsAVenir,
  expirationAnnonce,
  expirationMessage,
  typeRappelEvenement,
} from './echeances.ts';

const MIDI = new Date(2026, 2, 10, 12);
const HEURE = 3_600_000;

it('garde les événements d’aujourd’hui et d’après, le plus proche d’abord', () => {
  const dates = ['2026-04-01', '2026-03-09', 'bientôt', '2026-03-10', '2026-03-20'];
  // March 10 is kept although it is already noon, because the comparison starts at midnight.
  // `bientôt` gives an invalid date, which fails that comparison and drops out.
  const aVenir = evenementsAVenir(
    dates.map((date) => ({ date })),
    MIDI,
  );
  expect(aVenir.map((e) => e.date)).toEqual(['2026-03-10', '2026-03-20', '2026-04-01']);
});

// An announcement ends three days after the event, but within one hour to thirty days from now:
// May 12 is cut to thirty days, and March 8, already past, becomes one hour.
it.each([
  { cas: 'dans 60 jours', date: '2026-05-09', fin: MIDI.getTime() + 30 * 24 * HEURE },
  { cas: 'hier', date: '2026-03-09', fin: new Date(2026, 2, 12, 23, 59, 59, 999).getTime() },
  { cas: 'il y a cinq jours', date: '2026-03-05', fin: MIDI.getTime() + HEURE },
  { cas: 'illisible', date: '?', fin: MIDI.getTime() + 30 * 24 * HEURE },
])('annonce d’un événement $cas', ({ date, fin }) => {
  expect(expirationAnnonce({ date }, MIDI.getTime())).toBe(fin);
});

it('laisse lire un rappel 24 heures, trois jours après l’événement s’il en parle', () => {
  const evenement = { date: '2026-03-20' };
  const dans24h = MIDI.getTime() + 24 * HEURE;
  // The `retard` model ignores the event it is given, so the plain 24 hours apply.
  expect(expirationMessage('retard', evenement, MIDI.getTime())).toBe(dans24h);
  expect(expirationMessage('evenement', { date: '?' }, MIDI.getTime())).toBe(dans24h);
  expect(expirationMessage('evenement', evenement, MIDI.getTime())).toBe(
    new Date(2026, 2, 23, 23, 59, 59, 999).getTime(),
  );
});

// A limit falling today still allows payment. An empty limit falls back to the event's date, and
// with no set amount any payment settles the matter.
it.each([
  { cas: 'versé en partie', montant: 5000, verse: 2000, limite: '2026-03-10', type: 'complet' },
  { cas: 'limite passée', montant: 5000, verse: 2000, limite: '2026-03-09', type: 'date' },
  { cas: 'tout versé', montant: 5000, verse: 5000, limite: '', type: 'date' },
  { cas: 'libre, rien versé', montant: 0, verse: 0, limite: '', type: 'complet' },
  { cas: 'libre, versé', montant: 0, verse: 500, limite: '', type: 'date' },
])('rappel $type : $cas', ({ montant, verse, limite, type }) => {
  const contributions = [{ membreId: 'm1', montant: verse }];
  const evenement = { date: '2026-03-20', dateLimite: limite, montant, contributions };
  // Paying 500 towards a free amount leaves 0, not -500.
  const reste = Math.max(0, montant - verse);
  expect(typeRappelEvenement(evenement, 'm1', MIDI)).toEqual({ type, verse, reste });
});
