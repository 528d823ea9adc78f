/*
 * Checks how an address gives its page, how the trail behind the back arrow grows and shrinks, and
 * which pages a group's functions leave open.
 */
import { pageAutorisee, racinesDe, sectionDe, suiteHistorique } from './pages-gestion.ts';
import { TYPES_GROUPE } from './types-groupe.ts';

it.each([
  ['/g/membres?q=awa', 'membres'],
  ['/g/etat-financier#juin', 'etat-financier'],
  ['/g', 'accueil'],
  ['/m/evenements', 'accueil'],
])('%s est la page %s', (chemin, page) => expect(sectionDe(chemin)).toBe(page));

/** Le chemin gardé après être passé par ces pages, dans l'ordre. */
const apres = (pages: string, tontine = false) => {
  let histo: readonly string[] = [];
  // No initial value, so the first page is only the starting point and each later one is a move.
  // The trail holds the pages left behind, never the current one.
  pages.split(' ').reduce((de, vers) => {
    histo = suiteHistorique(histo, de, vers, racinesDe(tontine));
    return vers;
  });
  return histo.join(' ');
};

it.each([
  { cas: 'avance', pages: 'accueil comptes journal', histo: 'accueil comptes' },
  { cas: 'revient', pages: 'accueil comptes journal comptes', histo: 'accueil' },
  { cas: 'reste sur place', pages: 'accueil comptes comptes', histo: 'accueil' },
  { cas: 'passe à la page sœur', pages: 'accueil rappels messages', histo: 'accueil' },
  { cas: 'part du menu', pages: 'accueil comptes menu journal', histo: 'menu' },
  { cas: 'repart d’une racine', pages: 'accueil comptes membres', histo: '' },
])('$cas', ({ pages, histo }) => expect(apres(pages)).toBe(histo));

it('commence par ses tours dans une tontine, et oublie les plus vieilles pages', () => {
  expect(apres('accueil comptes tontine', true)).toBe('');
  // In a tontine, tontine takes the place of cotisations among the roots, so going to cotisations
  // is a plain step that keeps the trail.
  expect(apres('accueil comptes cotisations', true)).toBe('accueil comptes');
  const longue = Array.from({ length: 30 }, (_, n) => `page${n}`).join(' ');
  expect(apres(longue).split(' ')).toHaveLength(20);
  // Thirty pages make 29 moves, leaving page0 to page28; the last 20 start at page9.
  expect(apres(longue)).toMatch(/^page9 .* page28$/);
});

it('ferme les pages d’une fonction coupée', () => {
  const perso = TYPES_GROUPE[3]!.fonctions;
  const pages = ['accueil', 'membres', 'p-accueil', 'constructor'];
  // A name tied to no function of the group stays open, even 'constructor', which every object
  // inherits.
  expect(pages.map((p) => pageAutorisee(perso, p))).toEqual([true, false, true, true]);
  expect(pageAutorisee(null, 'membres')).toBe(true);
});
