/*
 * Covers the life of a group's list of income natures: reading stored settings, labelling an
 * entry, checking and cleaning edits, then reordering rows by dragging. Reading tolerates damaged
 * data and completes the list with the six provided natures, while the check returns a message for
 * the editor, empty when the list is acceptable. The drag helpers work on plain indexes and pixel
 * distances, so they are tested without any page.
 */
import type { NatureEntree } from '../enregistrements.ts';
import {
  decalageGlisser,
  deplacerElement,
  erreurNatures,
  indexCible,
  lireNatures,
  natureDeLEntree,
  naturesAEnregistrer,
  naturesActives,
} from './natures.ts';

const FOURNIES = ['depot-initial', 'don', 'evenement', 'vente', 'location', 'autre'];
const ids = (natures: NatureEntree[]) => natures.map(({ id }) => id);
const nature = (nom: string, actif = true) => ({ id: 'p-abcd', nom, icone: 'tag', actif });

it('donne toujours les six natures fournies', () => {
  expect(ids(lireNatures(undefined))).toEqual(FOURNIES);
  expect(ids(lireNatures({ id: 'don' }))).toEqual(FOURNIES);
  const toutesRetirees = FOURNIES.map((id) => ({ id, actif: false }));
  expect(lireNatures(toutesRetirees).some((n) => n.actif)).toBe(false);
  // With every nature switched off, the active list falls back to all six instead of being empty.
  expect(ids(naturesActives(toutesRetirees))).toEqual(FOURNIES);
});

it('lit les natures du groupe et laisse de côté ce qui est abîmé', () => {
  const lues = lireNatures([
    { id: 'vente', nom: ' Ventes  de <b>pagnes</b> au grand marché', icone: 'inconnue' },
    { id: 'p-abcd', nom: 'Quête', icone: 'sac', actif: false },

    null,
    'don',
    { id: 'p-ab', nom: 'Court' },
    { id: 'p-vide', nom: ' <> ' },
    { id: 'toString' },
    ,
    { id: 'vente', nom: 'Double' },
    { id: 'don', nom: 'Dons' },
    ...Array.from({ length: 7 }, () => null),
    { id: 'p-dixseptieme', nom: 'Trop loin' },
  ]);
  // Kept entries come first in stored order, then the provided natures that were absent. The first
  // 'vente' wins over its duplicate, and the seven nulls push the last entry beyond sixteen
  // places, so it is left out.
  expect(ids(lues)).toEqual([
    'vente',
    'p-abcd',
    'don',
    'depot-initial',
    'evenement',
    'location',
    'autre',
  ]);
  // Only the angle brackets go, the letters of the tags stay, double spaces collapse, and the name
  // is cut at 24 characters.
  const nom = 'Ventes de bpagnes/b au g';
  expect(lues[0]).toEqual({
    id: 'vente',
    nom,
    releve: nom,
    icone: 'tag',
    actif: true,
    perso: false,
  });
  expect(lues[1]).toMatchObject({ releve: 'Quête', icone: 'sac', actif: false, perso: true });
});

it.each([
  { entree: { nature: 'don' }, releve: 'Aumônes' },
  { entree: { nature: 'p-parti', natureNom: 'Loterie' }, releve: 'Loterie' },
  { entree: { nature: 'p-parti' }, releve: 'Autres entrées' },
  { entree: { nature: 'inconnue', natureNom: 'Loterie' }, releve: 'Autres entrées' },
  { entree: {}, releve: 'Autres entrées' },
])('nature de $entree : $releve', ({ entree, releve }) => {
  // A stored natureNom is used only for a 'p-' id no longer in the list; 'inconnue' ignores its
  // own.
  expect(natureDeLEntree(entree, lireNatures([{ id: 'don', nom: 'Aumônes' }])).releve).toBe(releve);
});

it.each([
  { natures: [nature('Quête'), nature('Loterie', false)], erreur: '' },
  { natures: Array.from({ length: 17 }, (_, i) => nature(`N${i}`)), erreur: '16 natures au plus.' },
  { natures: [nature('Quête'), nature('`')], erreur: 'Donnez un nom à chaque nature.' },
  { natures: [nature('Quête'), nature(' QUETE ')], erreur: '« QUETE » existe déjà.' },
  { natures: [nature('زكاة'), nature('صدقة')], erreur: '' },
  { natures: [nature('Quête', false)], erreur: 'Gardez au moins une nature proposée.' },
])('contrôle des natures : « $erreur »', ({ natures, erreur }) => {
  // Names are compared without case, accents or outer spaces, yet two different Arabic names must
  // not be taken for duplicates.
  expect(erreurNatures(natures)).toBe(erreur);
});

it('n’enregistre que des noms propres et des icônes connues', () => {
  expect(naturesAEnregistrer([{ id: 'don', nom: ' <Dons> ', icone: 'crane' }])).toEqual([
    { id: 'don', nom: 'Dons', icone: 'points', actif: true },
  ]);
});

it('déplace une ligne et borne sa place', () => {
  const deplacer = (de: number, vers: number) => deplacerElement([...'abcd'], de, vers).join('');
  // The target is rounded and clamped: -5 becomes 0, 9 becomes 3 and 1.6 becomes 2.
  expect([deplacer(0, 2), deplacer(3, -5), deplacer(1, 9), deplacer(1, 1.6)]).toEqual([
    'bcad',
    'dabc',
    'acdb',
    'acbd',
  ]);
  expect([deplacer(4, 0), deplacer(0.5, 2), deplacerElement([], 0, 1).join('')]).toEqual([
    'abcd',
    'abcd',
    '',
  ]);
  // 95 / 40 rounds to two rows, so 1 becomes 3; a zero row height keeps the starting index.
  expect([indexCible(1, 95, 40, 4), indexCible(1, -500, 40, 4), indexCible(1, 95, 0, 4)]).toEqual([
    3, 0, 1,
  ]);
  const decalages = (depart: number, cible: number) =>
    [0, 1, 2, 3].map((place) => decalageGlisser(place, depart, cible));
  expect([decalages(0, 2), decalages(3, 1)]).toEqual([
    [0, -1, -1, 0],
    [0, 1, 1, 0],
  ]);
});
