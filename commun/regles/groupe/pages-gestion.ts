// Les pages de l'espace de gestion, et d'où l'on revient.

/** Celles par où l'on commence : y aller oublie le chemin parcouru. */
export const RACINES: readonly string[] = [
  'accueil',
  'membres',
  'cotisations',
  'depenses',
  'menu',
  'finances',
  'business',
];

/** Passer de l'une à l'autre n'est pas avancer. */
export const SECTIONS_EQUIVALENTES: readonly (readonly string[])[] = [['rappels', 'messages']];

export const LIBELLES_SECTIONS: Readonly<Record<string, string>> = {
  accueil: 'Accueil',
  menu: 'Menu',
  membres: 'Membres',
  comptes: 'Comptes',
  commissions: 'Commissions',
  cotisations: 'Cotisations',
  depenses: 'Dépenses',
  'etat-financier': 'État financier',
  evenements: 'Événements',
  rappels: 'Messages',
  journal: 'Journal',
  messages: 'Messages',
  reglages: 'Réglages',
  finances: 'Mes finances',
  business: 'Business',
};

const PAGES_GARDEES = 20;

/** La page d'une adresse : ce qui suit `/g/`. */
export function sectionDe(chemin: string): string {
  return /^\/g\/([^/?#]+)/.exec(chemin)?.[1] ?? 'accueil';
}

/** Une tontine se suit par ses tours, pas par les cotisations du mois. */
export function racinesDe(tontine: boolean): readonly string[] {
  return tontine ? RACINES.map((page) => (page === 'cotisations' ? 'tontine' : page)) : RACINES;
}

/** Les pages par où l'on est passé, la plus récente en dernier, après être allé de `de` à `vers`. */
export function suiteHistorique(
  histo: readonly string[],
  de: string,
  vers: string,
  racines: readonly string[],
): readonly string[] {
  if (de === vers) return histo;
  if (racines.includes(vers)) return [];
  if (SECTIONS_EQUIVALENTES.some((pages) => pages.includes(de) && pages.includes(vers)))
    return histo;
  if (de === 'menu') return ['menu'];
  if (histo.at(-1) === vers) return histo.slice(0, -1);
  return [...histo, de].slice(-PAGES_GARDEES);
}
