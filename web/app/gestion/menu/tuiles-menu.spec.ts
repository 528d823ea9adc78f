/*
 * Fixes the exact tiles and their order for each group type, then what a supervisor keeps. The
 * functions come from the real type table, so a change there shows up here.
 */
import { TYPES_GROUPE } from '@commun/regles/groupe/types-groupe';
import { tuilesMenu } from './tuiles-menu';

const ADMINISTRATION = ['Réglages', 'Sécurité', 'Commissions', 'Son', 'Tuvo guide'];
const SANS_COMMISSIONS = ADMINISTRATION.filter((nom) => nom !== 'Commissions');

it.each([
  {
    type: 'dahira',
    suivi: ['État financier', 'Événements', 'Messages', "Journal d'activité"],
    administration: ADMINISTRATION,
  },
  {
    type: 'association',
    suivi: ['État financier', 'Événements', 'Messages', "Journal d'activité", 'Prêts'],
    administration: ADMINISTRATION,
  },
  {
    type: 'tontine',
    suivi: ['Cotisations', 'État financier', 'Messages', "Journal d'activité"],
    administration: SANS_COMMISSIONS,
  },
  {
    type: 'personnel',
    suivi: ["Journal d'activité", 'Mes finances', 'Business'],
    administration: SANS_COMMISSIONS,
  },
])('un responsable de type $type', ({ type, suivi, administration }) => {
  const { fonctions } = TYPES_GROUPE.find(({ id }) => id === type)!;
  // The flag decides which page is left out of the tiles because the tab bar holds it: a tontine
  // group loses the tontine tile and keeps Cotisations, the others lose Cotisations.
  const tuiles = tuilesMenu({ gere: true, tontine: type === 'tontine', guide: true, fonctions });
  expect(tuiles.suivi.map(({ nom }) => nom)).toEqual(suivi);
  expect(tuiles.administration.map(({ nom }) => nom)).toEqual(administration);
});

it('un superviseur lit les messages, sans réglages ni sécurité', () => {
  // With no function stated, Commissions still appears: a missing key does not count as switched
  // off. Sécurité goes because `gere` is false, and the guide because its flag is.
  const tuiles = tuilesMenu({ gere: false, tontine: false, guide: false, fonctions: {} });
  expect(tuiles.suivi.find(({ nom }) => nom === 'Messages')?.lien).toBe('messages');
  expect(tuiles.administration.map(({ nom }) => nom)).toEqual(['Commissions', 'Son']);
});
