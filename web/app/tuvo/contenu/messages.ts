/*
 * Supplies the help entries for messages and notifications, keyed by page id.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * Both ids stay literal in the type.
 */
export const PAGES_MESSAGES = {
  messages: {
    nom: 'Messages',
    bienvenue: { titre: 'Les messages', texte: '' },
    visite: [],
    faq: [],
  },
  'm-notifications': {
    nom: 'Notifications',
    bienvenue: { titre: 'Vos notifications', texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
