/*
 * Checks how page texts supplied by the platform are cleaned and laid over the built-in ones.
 * Replacement works page by page, and unusable input falls back to the defaults.
 */
import { CONTENU_DEFAUT } from './contenu';
import { AIDES, LIMITES_CONTENU as MAX } from './pages-tuvo';
import { contenuFusionne, nettoyerContenu } from './contenu-fusionne';

const etape = { cible: 'liste', titre: 'La liste', texte: 'Tous les membres.' };
const nettoyer = (membres: unknown) => nettoyerContenu({ pages: { membres } }).membres!;

it('remplace entière la page que la plateforme a refaite, et elle seule', () => {
  const { pages } = contenuFusionne({ pages: { membres: { visite: [] }, inconnue: {}, prets: 3 } });
  expect(Object.keys(pages)).toEqual(AIDES);
  // Nothing is merged inside a page: parts missing from the new version become empty instead of
  // keeping their default text.
  expect(pages.membres).toEqual({
    nom: 'Membres',
    bienvenue: { titre: '', texte: '' },
    visite: [],
    faq: [],
  });
  expect(pages.prets).toBe(CONTENU_DEFAUT.pages.prets);
  for (const rien of [undefined, '', 'texte', [], { titre: 'x' }, { pages: 'x' }]) {
    expect(contenuFusionne(rien)).toEqual(CONTENU_DEFAUT);
  }
});

// The tour is cut to its limit before damaged steps are removed. The four special entries
// therefore use four places although only the first survives, its target reduced to lower-case
// letters.
it('enlève ce qui est abîmé et garde le reste, dans ses limites', () => {
  const visite = [
    { ...etape, cible: 'Caisse <b>Actuelle</b>' },
    { ...etape, cible: '!!!' },
    { ...etape, titre: ' <> ' },
    null,
    ...Array.from({ length: 9 }, () => etape),
  ];
  const faq = [
    { q: 'Comment ?', r: ['Touchez\n « + »', ' ', 'Validez'], mots: 'ajouter' },
    { q: 'Rien ?', r: ['', '  '] },
    { q: 'Où ?', r: 'x'.repeat(500) },
    { q: '', r: 'Perdue' },
  ];
  const page = nettoyer({ nom: '  Les   membres ', visite, faq });
  expect(page.nom).toBe('Les membres');
  expect(page.visite).toEqual([
    { ...etape, cible: 'caissebactuelleb' },
    ...Array.from({ length: MAX.etapes - 4 }, () => etape),
  ]);
  expect(page.faq).toEqual([
    { q: 'Comment ?', r: ['Touchez « + »', 'Validez'], mots: 'ajouter' },
    { q: 'Où ?', r: 'x'.repeat(MAX.texte), mots: '' },
  ]);
});

// Ceux qui écrivent les textes ne passent par aucun nettoyage.
it('chaque texte de l’application tient dans ses limites', () => {
  const propres = nettoyerContenu(CONTENU_DEFAUT);
  // No-break spaces are compared as ordinary ones, so only a real loss or cut in the built-in
  // texts fails the test.
  const lisible = (page: unknown) => JSON.stringify(page, null, 1).replaceAll('\u00a0', ' ');
  for (const id of AIDES) expect(lisible(propres[id])).toBe(lisible(CONTENU_DEFAUT.pages[id]));
});
