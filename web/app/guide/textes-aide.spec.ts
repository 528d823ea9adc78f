/*
 * Checks the step count in the welcome sentence and the order of the help search, on small pages
 * built in memory.
 */
import type { ContenuTuvo, PageTuvo } from './pages-tuvo';
import { chercherFaq, texteBienvenue } from './textes-aide';

const page = (texte: string, faq: PageTuvo['faq'] = []): PageTuvo => ({
  nom: 'Page',
  bienvenue: { titre: 'Bonjour', texte },
  faq,
  visite: [{ cible: 'liste', titre: 'La liste', texte: '' }],
});

// Only the first number standing before « étapes » changes: with 3, « Les 12 mois, en 4 étapes,
// puis 2 étapes. » keeps its 12 and its 2. A count of -1 is floored to 0, and undefined falls back
// to the length of visite, 1 here.
it.each([
  ['Je vous montre en 10 étapes ?', 1, 'Je vous montre en 1 étape ?'],
  ['Les 12 mois, en 4 étapes, puis 2 étapes.', 3, 'Les 12 mois, en 3 étapes, puis 2 étapes.'],
  ['Sans nombre.', 3, 'Sans nombre.'],
  ['', 3, 'Je vous montre la page en 3 étapes ?'],
  ['', -1, 'Je vous montre la page en 0 étape ?'],
  ['', undefined, 'Je vous montre la page en 1 étape ?'],
])('« %s », %s étapes à l’écran', (texte, n, attendu) => {
  expect(texteBienvenue(page(texte), n)).toBe(attendu);
});

it('cherche sans accents, dans les réponses et les mots-clés, la page ouverte d’abord', () => {
  const contenu: ContenuTuvo = {
    pages: {
      membres: page('', [{ q: 'Relancer ?', r: ['Touchez « Échéances »', 'Envoyez'], mots: '' }]),
      prets: page('', [
        { q: 'Quel taux ?', r: "Celui de l'échéance du prêt.", mots: 'interet' },
        { q: 'Qui décide ?', r: 'Un responsable.', mots: 'pret' },
      ]),
    },
  };
  const trouver = (terme: string) =>
    chercherFaq(contenu, terme, ['membres', 'prets', 'journal'], 'prets').map(
      ({ question }) => question.q,
    );
  // prets leads although membres comes first in the list, because it is the open page.
  expect(trouver('echeance')).toEqual(['Quel taux ?', 'Relancer ?']);
  expect(trouver('  PRÊT taux ')).toEqual(['Quel taux ?']);
  // Trimmed, « e » is one character long, under the minimum of two.
  expect([trouver(' e '), trouver('tontine')]).toEqual([[], []]);
});
