/*
 * Supplies the help entries of three home pages, keyed by page id.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * satisfies checks each entry against PageTuvo while the three keys stay literal in the type.
 */
export const PAGES_ACCUEILS = {
  accueil: {
    nom: 'Accueil',
    bienvenue: { titre: 'Bienvenue dans Wonsara', texte: '' },
    visite: [],
    faq: [],
  },
  'p-accueil': {
    nom: 'Accueil',
    bienvenue: { titre: 'Bienvenue dans votre espace', texte: '' },
    visite: [],
    faq: [],
  },
  'm-accueil': {
    nom: 'Accueil',
    bienvenue: { titre: 'Bienvenue dans Wonsara', texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
