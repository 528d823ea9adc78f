/*
 * Checks how month keys are written out and shifted, and which days follow from the payment
 * deadline. The expected texts are exact, so a change of accent, elision or spacing fails here.
 */
import {
  deMois,
  decalerMois,
  jourTegui,
  moisAbrege,
  moisEnClair,
  texteTegui,
  jourTirageAuto,
  texteTirageAuto,
} from './mois-tontine.ts';

it('écrit un mois en clair, après une préposition et en abrégé', () => {
  // April and August cover the elision before a vowel; 2026-13 is no month and comes back
  // unchanged.
  const mois = ['2026-02', '2026-04', '2026-05', '2026-06', '2026-08', '2026-13'];
  expect(mois.map((m) => [moisEnClair(m), deMois(m), moisAbrege(m)])).toEqual([
    ['Février 2026', 'de février 2026', 'Fév. 26'],
    ['Avril 2026', "d'avril 2026", 'Avr. 26'],
    ['Mai 2026', 'de mai 2026', 'Mai 26'],
    ['Juin 2026', 'de juin 2026', 'Juin 26'],
    ['Août 2026', "d'août 2026", 'Août 26'],
    ['2026-13', 'de 2026-13', '2026-13'],
  ]);
});

it('décale un mois par-dessus les années, et laisse tel quel ce qui n’en est pas un', () => {
  expect([decalerMois('2026-12'), decalerMois('2026-01', -13), decalerMois('bientôt')]).toEqual([
    '2027-01',
    '2024-12',
    'bientôt',
  ]);
});

it('fixe le Tegui au lendemain de la date limite, 1er mars compris', () => {
  // The day after the 28th is the 29th in leap year 2028, but 1 March in 2026.
  const le28 = { jourLimite: 28 };
  expect([jourTegui(le28, '2028-02'), jourTegui(le28, '2026-02')]).toEqual([
    '2028-02-29',
    '2026-03-01',
  ]);
  expect(texteTegui(le28, '2026-02')).toBe('Tegui le 1 mars');
  expect(texteTirageAuto({ jourLimite: 31 }, '2026-08')).toBe(
    'Tirage automatique le 6 août à 12 h',
  );
});

// With a limit of 5, Tegui is 2026-03-06: earlier days wait for it, later ones in March stand, and
// April gives nothing.
it.each([
  { cas: 'avant le Tegui', des: '2026-03-02', jour: '2026-03-06' },
  { cas: 'empêché ce jour-là', des: '2026-03-09', jour: '2026-03-09' },
  { cas: 'le mois fini', des: '2026-04-01', jour: '' },
])('le serveur tire de lui-même, $cas : $jour', ({ des, jour }) => {
  expect(jourTirageAuto({ jourLimite: 5 }, '2026-03', des)).toBe(jour);
});
