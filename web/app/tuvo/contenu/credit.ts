/*
 * Supplies the help entries for loans and tontines, keyed by page id.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * An id must be unique here: prets and m-prets are separate entries with their own titles.
 */
export const PAGES_CREDIT = {
  prets: {
    nom: 'Prêts',
    bienvenue: { titre: 'Les prêts aux membres', texte: '' },
    visite: [],
    faq: [],
  },
  tontine: {
    nom: 'Tontine',
    bienvenue: { titre: 'Vos tontines', texte: '' },
    visite: [],
    faq: [],
  },
  'm-prets': {
    nom: 'Mes prêts',
    bienvenue: { titre: 'Vos prêts', texte: '' },
    visite: [],
    faq: [],
  },
  'm-tontine': {
    nom: 'Tontine',
    bienvenue: { titre: 'Votre tontine', texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
