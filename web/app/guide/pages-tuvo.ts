// Ce que le guide sait présenter : les pages des deux espaces, et les volets où l'on saisit.
import { type NomPage, PAGES } from '../../../commun/regles/groupe/pages-gestion.ts';

/** Rien à en dire : elles mènent ailleurs, ou s'expliquent elles-mêmes. « Messages » a deux pages, une aide. */
const SANS_AIDE = ['menu', 'comptes', 'rappels', 'nouveau-groupe'] as const;
type PageAidee = Exclude<NomPage, (typeof SANS_AIDE)[number]>;
const aidee = (page: NomPage): page is PageAidee => !SANS_AIDE.some((muette) => muette === page);

export const PAGES_GESTION: readonly (PageAidee | 'p-accueil')[] = [
  ...PAGES.map(({ page }) => page).filter(aidee),
  'p-accueil',
];

export const PAGES_MEMBRE = [
  ...(['m-accueil', 'm-cotisations', 'm-evenements', 'm-carte'] as const),
  ...(['m-notifications', 'm-prets', 'm-tontine'] as const),
] as const;

/** Chaque volet, et la page dont il dépend. */
export const PAGE_DU_VOLET = {
  'v-depense': 'depenses',
  'v-membre': 'membres',
  'v-cotiser': 'cotisations',
  'v-evenement': 'evenements',
  'v-participation': 'evenements',
} as const;

export type IdVolet = keyof typeof PAGE_DU_VOLET;
export type IdPage = (typeof PAGES_GESTION)[number] | (typeof PAGES_MEMBRE)[number];
/** Une page, ou un volet ouvert par-dessus. */
export type IdAide = IdPage | IdVolet;

export const VOLETS = Object.keys(PAGE_DU_VOLET) as readonly IdVolet[];
export const AIDES: readonly IdAide[] = [...PAGES_GESTION, ...PAGES_MEMBRE, ...VOLETS];

/** Une étape de la visite : elle montre l'élément qui porte `data-tuvo="<cible>"`. */
export interface EtapeTuvo {
  cible: string;
  titre: string;
  texte: string;
}

export interface QuestionTuvo {
  q: string;
  /** Une phrase ou deux ; ou des étapes, que l'aide numérote. */
  r: string | readonly string[];
  /** D'autres mots pour la trouver, sans accents, séparés par des espaces. */
  mots: string;
}

/** Ce que le guide dit d'une page. Rien que du texte, sans balise. */
export interface PageTuvo {
  nom: string;
  /** Le nombre d'étapes écrit dans le texte suit ce qui est à l'écran (`texteBienvenue`). */
  bienvenue: { titre: string; texte: string };
  visite: readonly EtapeTuvo[];
  faq: readonly QuestionTuvo[];
}

/** Vide tant que les textes ne sont pas arrivés ; ensuite, chaque page y est. */
export interface ContenuTuvo {
  pages: Readonly<Partial<Record<IdAide, PageTuvo>>>;
}

/** En caractères, puis en nombre d'entrées. */
export const LIMITES_CONTENU = {
  nom: 40,
  titre: 80,
  texte: 400,
  cible: 40,
  question: 140,
  etape: 240,
  mots: 200,
  etapes: 12,
  questions: 12,
  reponses: 8,
} as const;

const parmi = <T extends string>(ids: readonly T[], id: string): T | null =>
  ids.find((connu) => connu === id) ?? null;

export const estVolet = (id: string | null | undefined): id is IdVolet =>
  !!id && parmi(VOLETS, id) !== null;

/** La page d'une adresse ; aucune pour celles que le guide ne présente pas. */
export function pageDeUrl(url: string): IdPage | null {
  const [, espace, segment = ''] = /^\/([gm])\/([a-z-]+)/.exec(url.split(/[?#]/)[0]!) ?? [];
  if (espace === 'm') return parmi(PAGES_MEMBRE, `m-${segment}`);
  return parmi(PAGES_GESTION, segment === 'rappels' ? 'messages' : segment);
}

export function cheminPage(id: IdPage): string {
  if (id.startsWith('m-')) return `/m/${id.slice(2)}`;
  if (id === 'messages') return '/g/rappels';
  return id === 'p-accueil' ? '/g/accueil' : `/g/${id}`;
}
