/*
 * Supplies the help entries for the event pages and for the creation and participation panels.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * The key identifies an entry, not nom: evenements and m-evenements share the same nom but have
 * different titles.
 */
export const PAGES_EVENEMENTS = {
  evenements: {
    nom: 'Événements',
    bienvenue: { titre: 'La page Événements', texte: '' },
    visite: [],
    faq: [],
  },
  'm-evenements': {
    nom: 'Événements',
    bienvenue: { titre: 'Les événements', texte: '' },
    visite: [],
    faq: [],
  },
  'v-evenement': {
    nom: 'Créer un événement',
    bienvenue: { titre: 'Créer un événement', texte: '' },
    visite: [],
    faq: [],
  },
  'v-participation': {
    nom: 'Événement',
    bienvenue: { titre: "Le volet de l'événement", texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
