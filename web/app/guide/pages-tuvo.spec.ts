/*
 * Checks the way from an address to a guide page and back: the query, the fragment and deeper
 * segments are ignored, and '/g/messages' returns as '/g/rappels'.
 */
import { cheminPage, pageDeUrl } from './pages-tuvo';

it.each([
  ['/g/rappels?onglet=auto#haut', 'messages', '/g/rappels'],
  ['/g/messages', 'messages', '/g/rappels'],
  ['/g/etat-financier/2026', 'etat-financier', '/g/etat-financier'],
  ['/g/accueil', 'accueil', '/g/accueil'],
  ['/m/accueil?x=/g/journal', 'm-accueil', '/m/accueil'],
])('%s : la page %s', (url, page, chemin) => {
  expect(pageDeUrl(url)).toBe(page);
  expect(cheminPage(pageDeUrl(url)!)).toBe(chemin);
});

// '/g/m-accueil' gives nothing because member pages are looked up under /m/ alone.
it.each(['/g/comptes', '/g/menu', '/m/profil', '/m/journal', '/g/m-accueil', '/connexion', '/'])(
  '%s : aucune aide',
  (url) => expect(pageDeUrl(url)).toBeNull(),
);
