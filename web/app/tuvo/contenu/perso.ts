/*
 * Supplies the help entries for the personal finance and business pages.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * Both ids stay literal in the type.
 */
export const PAGES_PERSO = {
  finances: {
    nom: 'Mes finances',
    bienvenue: { titre: 'Vos finances', texte: '' },
    visite: [],
    faq: [],
  },
  business: {
    nom: 'Business',
    bienvenue: { titre: 'Votre business', texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
