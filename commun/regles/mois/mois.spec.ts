/*
 * Checks the calendar rules on written inputs, passing the current day by hand wherever a rule
 * would otherwise ask the clock. Group records go through a cast that lets text stand where a
 * number is declared, to exercise the fallbacks; the other cases go from a date to its exercice,
 * back to civil years, then to an event's state.
 */
import {
  anneeCivileDuMois,
  anneeDe,
  dateLocale,
  debutAnneeDe,
  etatEvenement,
  etiquetteExercice,
  exerciceCourant,
  exerciceDe,
  jourLimiteDe,
  joursAvant,
  libelleExercice,
  moisDeLExercice,
} from './mois.ts';

// Les fiches viennent d'un magasin sans schéma : un texte peut tenir lieu de nombre.
const groupe = (champs: object) => champs as { debutAnnee?: number; jourLimite?: number };

it('ne retient qu’un premier mois de 1 à 11 et un jour limite de 1 à 28', () => {
  const debuts = [undefined, 0, 1, '9', 11, 12, 3.5, 'mars'];
  expect(debuts.map((debutAnnee) => debutAnneeDe(groupe({ debutAnnee })))).toEqual([
    0, 0, 1, 9, 11, 0, 0, 0,
  ]);
  const jours = [undefined, 0, 1, 28, 29, '10 jours', 3.7, 'le 10'];
  // parseInt keeps leading digits, so '10 jours' gives 10 and 3.7 gives 3, where debutAnneeDe
  // refuses 3.5 outright.
  expect(jours.map((jourLimite) => jourLimiteDe(groupe({ jourLimite })))).toEqual([
    5, 5, 1, 28, 5, 10, 3, 5,
  ]);
  expect([debutAnneeDe(null), jourLimiteDe(undefined)]).toEqual([0, 5]);
});

// Start 9 is October: September has index 8, below 9, so it belongs to the previous year's
// exercice.
it.each([
  { date: '2024-09-30', debut: 9, exercice: 2023 },
  { date: '2024-10-01', debut: 9, exercice: 2024 },
  { date: '2025-09-30', debut: 9, exercice: 2024 },
  { date: '2025-09-30', debut: 0, exercice: 2025 },
  { date: 'September 30, 2025', debut: 9, exercice: 2024 },
  { date: 'September 30, 2025', debut: 0, exercice: 2025 },
  { date: 'hier', debut: 9, exercice: 1999 },
  { date: '2025-xx', debut: 9, exercice: 1999 },
  { date: null, debut: 0, exercice: 1999 },
])('place $date dans l’exercice $exercice (début $debut)', ({ date, debut, exercice }) => {
  expect(exerciceDe(date, 1999, debut)).toBe(exercice);
});

it('écrit l’exercice et retrouve l’année civile de ses mois', () => {
  expect([0, 3, 9].map((debut) => libelleExercice(2024, debut))).toEqual([
    'de janvier à décembre 2024',
    "d'avril 2024 à mars 2025",
    "d'octobre 2024 à septembre 2025",
  ]);
  expect([etiquetteExercice(2025), etiquetteExercice(2024, 9)]).toEqual(['2025', '2024-2025']);
  // October to December have indexes 9 to 11 and keep 2024; the nine others fall below 9 and take
  // 2025.
  expect(moisDeLExercice(9).map((mois) => anneeCivileDuMois(2024, mois, 9))).toEqual([
    2024, 2024, 2024, 2025, 2025, 2025, 2025, 2025, 2025, 2025, 2025, 2025,
  ]);
  expect(exerciceCourant(new Date(2025, 8, 30), 9)).toBe(2024);
});

it('lit un jour dans le calendrier local', () => {
  // Only the ten leading characters count, so the UTC hour cannot move the day in any time zone.
  expect(dateLocale('2026-03-04T23:30:00Z')).toEqual(new Date(2026, 2, 4));
  expect(dateLocale(new Date(2026, 2, 4, 18))).toEqual(new Date(2026, 2, 4));
  expect(dateLocale('0026-03-04').getFullYear()).toBe(26);
  expect([dateLocale(null), dateLocale(''), dateLocale('x')].map(Number)).toEqual([NaN, NaN, NaN]);
  expect(anneeDe('2026-03', 0)).toBe(2026);
});

// Days below 1 run back into April: -20 is 10 April, 30 days before the event.
it.each([
  { jour: 11, jours: -1, etat: 'passe' },
  { jour: 10, jours: 0, etat: 'en-cours' },
  { jour: -20, jours: 30, etat: 'en-cours' },
  { jour: -21, jours: 31, etat: 'a-venir' },
])('événement dans $jours jours : $etat', ({ jour, jours, etat }) => {
  const soir = new Date(2026, 4, jour, 22);
  expect(joursAvant({ date: '2026-05-10' }, soir)).toBe(jours);
  expect(etatEvenement({ date: '2026-05-10' }, soir)).toBe(etat);
});
