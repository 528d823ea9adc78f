/*
 * Checks the titles that `tachesAccueil` produces from a set of counters, including their order
 * and their singular or plural wording, and which people `demandesEntree` counts.
 */
import { demandesEntree, tachesAccueil } from './taches-accueil';

/**
 * Counters at rest; a case overrides just those it is about.
 */
const RIEN = {
  sansMembre: false,
  enRetard: 0,
  retardTontine: false,
  montants: 0,
  inscriptions: 0,
  reintegrations: 0,
};

it.each([
  { cas: 'rien à faire', comptes: {}, titres: [] },
  { cas: 'un groupe neuf', comptes: { sansMembre: true }, titres: ['Ajouter vos membres'] },
  {
    cas: 'un de chaque',
    comptes: { enRetard: 1, montants: 1, inscriptions: 1, reintegrations: 1 },
    titres: [
      'Relancer 1 membre en retard',
      '1 demande de cotisation',
      '1 inscription à accepter',
      '1 demande de réintégration',
    ],
  },
  {
    cas: 'plusieurs',
    comptes: { enRetard: 18, reintegrations: 2 },
    titres: ['Relancer 18 membres en retard', '2 demandes de réintégration'],
  },
])('$cas', ({ comptes, titres }) => {
  expect(tachesAccueil({ ...RIEN, ...comptes }).map(({ titre }) => titre)).toEqual(titres);
});

it('ne compte que les personnes dehors qui attendent d’entrer', () => {
  const attente = { adhesionAttente: { le: 1 } };
  // `a` counts as an inscription and `d` as a reintegration. `b` is already active, `c` is deleted
  // despite its request, and `e` has asked for nothing.
  expect(
    demandesEntree([
      { id: 'a', actif: false, ...attente },
      { id: 'b', actif: true, ...attente },
      { id: 'c', actif: false, supprime: true, demandeReactivation: { le: 1 } },
      { id: 'd', actif: false, demandeReactivation: { le: 1 } },
      { id: 'e', actif: false },
    ]),
  ).toEqual({ inscriptions: 1, reintegrations: 1 });
});
