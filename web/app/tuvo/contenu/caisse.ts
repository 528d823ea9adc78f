/*
 * Supplies the help entries for contributions, expenses, the financial statement and the activity
 * journal, keyed by page id.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * A plain Record annotation would widen the keys to string; with satisfies, a missing or misspelt
 * field still fails to compile and the exact ids remain available to the type checker.
 */
export const PAGES_CAISSE = {
  cotisations: {
    nom: 'Cotisations',
    bienvenue: { titre: 'La page Cotisations', texte: '' },
    visite: [],
    faq: [],
  },
  depenses: {
    nom: 'Dépenses',
    bienvenue: { titre: 'La page Dépenses', texte: '' },
    visite: [],
    faq: [],
  },
  'etat-financier': {
    nom: 'État financier',
    bienvenue: { titre: "L'état financier", texte: '' },
    visite: [],
    faq: [],
  },
  journal: {
    nom: 'Journal',
    bienvenue: { titre: "Le journal d'activité", texte: '' },
    visite: [],
    faq: [],
  },
  'm-cotisations': {
    nom: 'Mes cotisations',
    bienvenue: { titre: 'Mes cotisations', texte: '' },
    visite: [],
    faq: [],
  },
  'v-depense': {
    nom: 'Nouvelle dépense',
    bienvenue: { titre: 'Ajouter une dépense', texte: '' },
    visite: [],
    faq: [],
  },
  'v-cotiser': {
    nom: 'Cotiser',
    bienvenue: { titre: 'Enregistrer une cotisation', texte: '' },
    visite: [],
    faq: [],
  },
} satisfies Record<string, PageTuvo>;
