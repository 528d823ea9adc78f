/*
 * Defines the two lists of shortcut tiles for the home page, one for ordinary groups and one for
 * groups run by tontine. Both reuse the constants `COTISER` and `MEMBRE`, so a change to either
 * one shows in both lists.
 */
import type { Params } from '@angular/router';
import type { NomIcone } from '@commun/regles/application/noms-icones';

/** Une saisie qui s'ouvre d'un toucher. */
export interface ActionRapide {
  /**
   * Also the tracking key of the tile loop, so it must be unique within a list.
   */
  nom: string;
  /** Le texte de l'application qui remplace `nom`. */
  cle?: string;
  icone: NomIcone;
  /** `/g/<page>` : la page dit aussi de quelle fonction du groupe dépend l'action. */
  lien: string;
  /**
   * Tells apart actions that share a page: on `/g/tontine`, `tegui: 1` and `creer: 1`.
   */
  q: Params;
  genre: 'or' | 'vert' | 'rouge' | 'nuit';
}

const COTISER: ActionRapide = {
  nom: 'Cotiser',
  cle: 'accueil.action-cotiser',
  icone: 'piece-m',
  lien: '/g/cotisations',
  q: { cotiser: 1 },
  genre: 'or',
};
const MEMBRE: ActionRapide = {
  nom: 'Membre',
  cle: 'accueil.action-membre',
  icone: 'membre-plus',
  lien: '/g/membres',
  q: { nouveau: 1 },
  genre: 'vert',
};

/**
 * Order here is display order, and four entries fill the four columns of the grid.
 */
export const ACTIONS_RAPIDES: readonly ActionRapide[] = [
  COTISER,
  MEMBRE,
  {
    nom: 'Dépense',
    cle: 'accueil.action-depense',
    icone: 'depense-m',
    lien: '/g/depenses',
    q: { nouvelle: 1 },
    genre: 'rouge',
  },
  {
    nom: 'Événement',
    cle: 'accueil.action-evenement',
    icone: 'calendrier-plus',
    lien: '/g/evenements',
    q: { creer: 1 },
    genre: 'nuit',
  },
];

export const ACTIONS_RAPIDES_TONTINE: readonly ActionRapide[] = [
  COTISER,
  MEMBRE,
  { nom: 'Tegui', icone: 'coins', lien: '/g/tontine', q: { tegui: 1 }, genre: 'rouge' },
  { nom: 'Tontine', icone: 'cycle', lien: '/g/tontine', q: { creer: 1 }, genre: 'nuit' },
];
