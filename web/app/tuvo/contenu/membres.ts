/*
 * Supplies the help entries for members, commissions, the member card and the new member panel.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * satisfies reports an entry that does not fit PageTuvo here, rather than where it is used.
 */
export const PAGES_MEMBRES = {
  membres: {
    nom: 'Membres',
    bienvenue: { titre: 'La page Membres', texte: '' },
    visite: [],
    faq: [],
  },
  commissions: {
    nom: 'Commissions',
    bienvenue: { titre: 'Les commissions', texte: '' },
    visite: [],
    faq: [],
  },
  'm-carte': {
    nom: 'Ma carte',
    bienvenue: { titre: 'Ma carte de membre', texte: '' },
    visite: [],
    faq: [],
  },
  'v-membre': {
    nom: 'Nouveau membre',
    bienvenue: { titre: 'Ajouter un membre', texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
