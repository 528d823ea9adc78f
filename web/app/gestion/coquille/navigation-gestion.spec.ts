/*
 * Checks which pages the bottom bar and the side column offer, using the real group types and then
 * an empty set of functions for the tontine and supervisor cases.
 */
import { TYPES_GROUPE } from '@commun/regles/groupe/types-groupe';
import { ongletsGestion, partiesDeLaColonne } from './navigation-gestion';

// A heading without links is dropped from the column, hence no Membres for the personal type.
it.each([
  {
    type: 'dahira',
    onglets: ['accueil', 'membres', 'cotisations', 'depenses', 'menu'],
    colonne: {
      Membres: ['membres', 'commissions'],
      Finances: ['cotisations', 'depenses', 'etat-financier'],
      Activités: ['evenements', 'rappels', 'journal'],
    },
  },
  {
    type: 'personnel',
    onglets: ['accueil', 'finances', 'business', 'menu'],
    colonne: { Finances: ['finances', 'business'], Activités: ['journal'] },
  },
])('un groupe de type $type', ({ type, onglets, colonne }) => {
  const { fonctions } = TYPES_GROUPE.find(({ id }) => id === type)!;
  expect(ongletsGestion(fonctions, false).map(({ page }) => page)).toEqual(onglets);
  const parties = partiesDeLaColonne(fonctions, false).map(
    ({ titre, liens }) => [titre, liens.map(({ page }) => page)] as const,
  );
  // Comparing as an object ignores the order of the headings, but the order of links under each
  // one still counts.
  expect(Object.fromEntries(parties)).toEqual(colonne);
});

it('une tontine a son onglet, et un superviseur lit les messages sans en écrire', () => {
  expect(ongletsGestion({}, true).map(({ page }) => page)).toContain('tontine');
  const activites = partiesDeLaColonne({}, true)
    .at(-1)!
    .liens.map(({ page }) => page);
  // A supervisor gets 'messages' where the first case above expects 'rappels'.
  expect(activites).toEqual(['evenements', 'messages', 'journal']);
});
