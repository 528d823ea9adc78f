/*
 * Checks which group names are refused because the product name can be read in them, and which
 * ordinary ones pass.
 */
import { erreurNomGroupe } from './nom-groupe.ts';

it.each([
  ...['Wonsara', 'Équipe WONSARA', 'w o n - s a r a', 'Wônsára 2026', 'Won5sara', 'Won1sara'],
  // Un zéro, un cinq ; puis des lettres d'autres alphabets, larges ou petites capitales.
  ...[
    'W0nsara',
    'won5ara',
    'W0N$4R@',
    'Wonsаra',
    'ԜОΝЅАга',
    'Ｗｏｎｓａｒａ',
    'ᴡᴏɴꜱᴀʀᴀ',
    'VVonsara',
    'WØNSΛRA',
  ],
])('« %s » passerait pour l’application', (nom) => {
  expect(erreurNomGroupe(nom)).toContain('Wonsara');
});

// A stray Latin letter breaks the reading while digits, spaces and signs are skipped: the second a
// of "Wona 5 Ara" drops the three letters already matched.
it.each([
  ...['Dahira Nouroul Houda', 'Wonderful Sara', 'Won et Sara', 'Association 50 ans', 'Wona 5 Ara'],
  ...['Дахира Нур', 'Σύλλογος', '0000', '', `w${'0'.repeat(40)}${'5'.repeat(40)}${'4'.repeat(80)}`],
])('« %s » convient', (nom) => {
  expect(erreurNomGroupe(nom)).toBe('');
});
