/*
 * Supplies the help entry for the group settings page.
 */
import type { PageTuvo } from '../pages-tuvo';

export const PAGES_REGLAGES = {
  reglages: {
    nom: 'Réglages',
    bienvenue: { titre: 'Les réglages du groupe', texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
