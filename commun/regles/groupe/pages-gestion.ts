// Les pages de l'espace de gestion, leurs noms partout, et d'où l'on revient.
import type { NomIcone } from '../application/noms-icones.ts';
import type { CleFonction, FonctionsGroupe } from './types-groupe.ts';

interface Page {
  nom: string;
  icone: NomIcone;
  /** La fonction du groupe dont elle dépend ; aucune : elle s'ouvre toujours. */
  fonction?: CleFonction;
  /** Sans lui, tous les rôles de l'espace ; un superviseur lit, les autres écrivent. */
  qui?: 'ecrit' | 'lit';
  /** Par où l'on commence, depuis la barre d'onglets : y aller oublie le chemin parcouru. */
  racine?: true;
  /** Sa partie de la colonne, sur les écrans larges. */
  colonne?: 'Membres' | 'Finances' | 'Activités';
  /** Sa tuile au menu : sa partie, son carré vert, or ou nuit, et son icône quand elle en a une autre. */
  menu?: { partie: 'suivi' | 'administration'; teinte: 'v' | 'o' | 'n'; icone?: NomIcone };
  /** Ce que dit la flèche qui y ramène, quand le nom est trop long. */
  retour?: string;
}

/**
 * Chaque page, par ce qui suit `/g/` dans son adresse. La barre d'onglets, la colonne, le menu et la flèche de
 * retour les montrent dans cet ordre, et le guide en présente la plupart.
 */
const TABLE = {
  accueil: { nom: 'Accueil', icone: 'home', racine: true },
  membres: {
    nom: 'Membres',
    icone: 'users',
    fonction: 'membres',
    racine: true,
    colonne: 'Membres',
  },
  comptes: { nom: 'Comptes', icone: 'users', fonction: 'membres' },
  commissions: {
    nom: 'Commissions',
    icone: 'folder',
    fonction: 'commissions',
    colonne: 'Membres',
    menu: { partie: 'administration', teinte: 'o', icone: 'tag' },
  },
  cotisations: {
    nom: 'Cotisations',
    icone: 'coins',
    fonction: 'cotisationsMensuelles',
    racine: true,
    colonne: 'Finances',
    menu: { partie: 'suivi', teinte: 'o' },
  },
  depenses: {
    nom: 'Dépenses',
    icone: 'trending-down',
    fonction: 'depenses',
    racine: true,
    colonne: 'Finances',
  },
  'etat-financier': {
    nom: 'État financier',
    icone: 'wallet',
    fonction: 'membres',
    colonne: 'Finances',
    menu: { partie: 'suivi', teinte: 'v' },
  },
  evenements: {
    nom: 'Événements',
    icone: 'calendar',
    fonction: 'evenements',
    colonne: 'Activités',
    menu: { partie: 'suivi', teinte: 'v' },
  },
  rappels: {
    nom: 'Messages',
    icone: 'send',
    fonction: 'messages',
    qui: 'ecrit',
    colonne: 'Activités',
    menu: { partie: 'suivi', teinte: 'v' },
  },
  messages: {
    nom: 'Messages',
    icone: 'send',
    fonction: 'messages',
    qui: 'lit',
    colonne: 'Activités',
    menu: { partie: 'suivi', teinte: 'v' },
  },
  journal: {
    nom: "Journal d'activité",
    icone: 'clock',
    colonne: 'Activités',
    menu: { partie: 'suivi', teinte: 'v' },
    retour: 'Journal',
  },
  prets: {
    nom: 'Prêts',
    icone: 'main-pieces',
    fonction: 'prets',
    colonne: 'Finances',
    menu: { partie: 'suivi', teinte: 'o' },
  },
  tontine: {
    nom: 'Tontine',
    icone: 'cycle',
    fonction: 'tontine',
    colonne: 'Finances',
    menu: { partie: 'suivi', teinte: 'o' },
  },
  finances: {
    nom: 'Mes finances',
    icone: 'wallet',
    fonction: 'financesPerso',
    racine: true,
    colonne: 'Finances',
    menu: { partie: 'suivi', teinte: 'v' },
  },
  business: {
    nom: 'Business',
    icone: 'briefcase',
    fonction: 'business',
    racine: true,
    colonne: 'Finances',
    menu: { partie: 'suivi', teinte: 'o' },
  },
  menu: { nom: 'Menu', icone: 'menu-points', racine: true },
  reglages: {
    nom: 'Réglages',
    icone: 'settings',
    qui: 'ecrit',
    menu: { partie: 'administration', teinte: 'n' },
  },
  'nouveau-groupe': { nom: 'Créer un groupe', icone: 'plus' },
} as const satisfies Record<string, Page>;

export type NomPage = keyof typeof TABLE;
export interface PageGestion extends Page {
  /** Ce qui suit `/g/`. */
  page: NomPage;
}

export const PAGES: readonly PageGestion[] = Object.entries<Page>(TABLE).map(([page, p]) => ({
  ...p,
  page: page as NomPage,
}));
const parNom = new Map<string, PageGestion>(PAGES.map((p) => [p.page, p]));
/** Celle d'une adresse ; `undefined` quand elle n'existe pas. */
export const pageGestion = (nom: string): PageGestion | undefined => parNom.get(nom);

/** La fonction dont dépend une page, de gestion ou de membre. */
const PAGES_FONCTIONS: Readonly<Partial<Record<string, CleFonction>>> = {
  ...Object.fromEntries(PAGES.map(({ page, fonction }) => [page, fonction])),
  carte: 'carteMembre',
  'p-accueil': 'financesPerso',
};

/** `page` : le premier mot du chemin après `/g/` ou `/m/`. */
export function pageAutorisee(
  fonctions: Partial<FonctionsGroupe> | null | undefined,
  page: string,
): boolean {
  const cle = PAGES_FONCTIONS[page];
  return !cle || fonctions?.[cle] !== false;
}

/** Les pages que ce groupe et ce rôle ont. */
export function pagesPermises(
  fonctions: Partial<FonctionsGroupe>,
  superviseur: boolean,
): readonly PageGestion[] {
  const exclu = superviseur ? 'ecrit' : 'lit';
  return PAGES.filter(({ page, qui }) => qui !== exclu && pageAutorisee(fonctions, page));
}

export const RACINES: readonly string[] = PAGES.filter((p) => p.racine).map((p) => p.page);

/** Passer de l'une à l'autre n'est pas avancer. */
export const SECTIONS_EQUIVALENTES: readonly (readonly string[])[] = [['rappels', 'messages']];

/** Ce que dit la flèche qui ramène à une page. */
export const LIBELLES_SECTIONS: Readonly<Record<string, string>> = Object.fromEntries(
  PAGES.map(({ page, nom, retour }) => [page, retour ?? nom]),
);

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
