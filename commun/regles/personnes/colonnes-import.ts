// Les colonnes de l'import des membres : celles de la fiche, celles que le groupe ajoute, et les
// titres d'un fichier qui les nomment.
import { lettreColonne } from '../classeur/cellules.ts';
import { slugifier } from './identite.ts';
import { deplacerElement } from '../argent/natures.ts';

export const COLONNES_BASE = [
  { cle: 'mat', libelle: 'Matricule' },
  { cle: 'prenom', libelle: 'Prénom' },
  { cle: 'nom', libelle: 'Nom' },
  { cle: 'tel', libelle: 'Téléphone' },
  { cle: 'anc', libelle: 'Ancienneté' },
  { cle: 'cot', libelle: 'Cotisation mensuelle' },
  { cle: 'carte', libelle: 'Carte membre' },
] as const;

export type CleBase = (typeof COLONNES_BASE)[number]['cle'];

/** Colonne que le groupe ajoute aux fiches de ses membres. */
export interface ColonneAjoutee {
  id: string;
  libelle: string;
}

export interface ConfigImport {
  /** Colonnes de base que les responsables remplissent ; `prenom` ou `nom` en est toujours. */
  actives: readonly CleBase[];
  extras: readonly ColonneAjoutee[];
  /** Clés de base et ids de colonnes ajoutées, dans l'ordre choisi. */
  ordre?: readonly string[];
}

export interface ColonneImport {
  /** `complet` : prénom et nom dans une seule colonne. */
  cle: CleBase | 'complet' | 'extra';
  libelle: string;
  lettre: string;
  /** Id de la colonne ajoutée. */
  extra?: string;
  /** Place dans le fichier, à partir de 0. */
  index?: number;
  /** Titre que porte le fichier. */
  titre?: string;
}

export const CONFIG_IMPORT_DEFAUT: ConfigImport = {
  actives: COLONNES_BASE.map(({ cle }) => cle),
  extras: [],
};

export const MAX_COLONNES_AJOUTEES = 10;
const LIBELLE_MAX = 30;
const NOM_ENTIER = 'Prénom/Nom';

export const sansSignesInterdits = (texte: string) => texte.replace(/[<>"`]/g, '');

// --- Colonnes ajoutées ---

/** Les colonnes ajoutées d'un groupe, depuis son champ `colonnesMembres`. */
export function colonnesExtras(valeur: unknown): ColonneAjoutee[] {
  const liste: unknown[] = Array.isArray(valeur) ? valeur : [];
  return liste
    .map((element) => (element ?? {}) as Partial<Record<keyof ColonneAjoutee, unknown>>)
    .flatMap(({ id, libelle }) =>
      typeof libelle === 'string' && /^c[a-z0-9]{1,22}$/.test(String(id))
        ? [{ id: String(id), libelle: sansSignesInterdits(libelle).slice(0, LIBELLE_MAX) }]
        : [],
    )
    .slice(0, MAX_COLONNES_AJOUTEES);
}

// Un titre écrit en arabe n'a pas de forme latine : il se compare tel quel.
const forme = (texte: string) => slugifier(texte) || texte.trim();

const LIBELLES_RESERVES = new Set(
  [...COLONNES_BASE.map(({ libelle }) => libelle), NOM_ENTIER, 'Identifiant', 'Profil'].map(forme),
);

/** La colonne à ajouter sous ce nom, ou ce qui l'empêche. */
export function nouvelleColonne(
  nom: string,
  extras: readonly ColonneAjoutee[],
): ColonneAjoutee | { erreur: string } {
  const libelle = sansSignesInterdits(nom).replace(/\s+/g, ' ').trim();
  if (libelle.length < 2 || libelle.length > LIBELLE_MAX) {
    return { erreur: `Nom de colonne : 2 à ${LIBELLE_MAX} caractères` };
  }
  if (extras.length >= MAX_COLONNES_AJOUTEES) {
    return { erreur: `${MAX_COLONNES_AJOUTEES} colonnes ajoutées au plus` };
  }
  if (LIBELLES_RESERVES.has(forme(libelle)) || (reconnaitreTitre(libelle) ?? 'mat') !== 'mat') {
    return {
      erreur: `« ${libelle} » est déjà une colonne de l'import : cochez-la dans la liste`,
    };
  }
  if (extras.some((extra) => forme(extra.libelle) === forme(libelle))) {
    return { erreur: `La colonne « ${libelle} » existe déjà` };
  }
  const base = `c${slugifier(libelle).replaceAll('-', '').slice(0, 20) || 'col'}`;
  // « OT » donnerait « cot », la clé de la cotisation.
  const pris = new Set<string>([
    ...COLONNES_BASE.map(({ cle }) => cle),
    ...extras.map((e) => e.id),
  ]);
  let id = base;
  for (let n = 2; pris.has(id); n++) id = base.slice(0, 20) + n;
  return { id, libelle };
}

// --- Ordre et choix ---

/** Toutes les clés, dans l'ordre choisi ; celles qu'il ne nomme pas viennent à la suite. */
export function ordreColonnes({ extras, ordre = [] }: ConfigImport): string[] {
  const connues: string[] = [...COLONNES_BASE.map(({ cle }) => cle), ...extras.map(({ id }) => id)];
  const choisies = ordre.filter((cle) => connues.includes(cle));
  return [...new Set([...choisies, ...connues])];
}

/** L'ordre après avoir échangé une colonne avec sa voisine. */
export function deplacerColonne(config: ConfigImport, cle: string, pas: -1 | 1): string[] {
  const ordre = ordreColonnes(config);
  const place = ordre.indexOf(cle);
  return deplacerElement(ordre, place, place + pas);
}

/** Le prénom et le nom ne se décochent pas tous les deux. */
export function peutDecocherColonne({ actives }: ConfigImport, cle: CleBase): boolean {
  if (cle === 'prenom') return actives.includes('nom');
  return cle !== 'nom' || actives.includes('prenom');
}

/** La colonne que devient une clé de base ; rien quand elle n'est pas remplie. */
function colonneDeBase(
  cle: CleBase | 'complet',
  { actives }: ConfigImport,
): Pick<ColonneImport, 'cle' | 'libelle'> | null {
  if (cle !== 'complet' && !actives.includes(cle)) return null;
  const unSeulNom = actives.includes('prenom') !== actives.includes('nom');
  if (cle === 'complet' || (unSeulNom && (cle === 'prenom' || cle === 'nom'))) {
    return { cle: 'complet', libelle: NOM_ENTIER };
  }
  return COLONNES_BASE.find((colonne) => colonne.cle === cle) ?? null;
}

/** Les colonnes d'un fichier rangé selon ces réglages, et du modèle. */
export function colonnesImport(config: ConfigImport): ColonneImport[] {
  return ordreColonnes(config)
    .flatMap((cle): Omit<ColonneImport, 'lettre'>[] => {
      const extra = config.extras.find(({ id }) => id === cle);
      if (extra) return [{ cle: 'extra', libelle: extra.libelle, extra: extra.id }];
      const colonne = colonneDeBase(cle as CleBase, config);
      return colonne ? [colonne] : [];
    })
    .map((colonne, i) => ({ ...colonne, lettre: lettreColonne(i) }));
}

// --- Titres d'un fichier ---

const TITRES_EXACTS = new Map<string, CleBase | 'complet'>([
  ...['matricule', 'mat', 'n', 'no', 'num', 'numero', 'n membre', 'numero membre', 'id'].map(
    (titre) => [titre, 'mat'] as const,
  ),
  ...[
    'prenom nom',
    'nom prenom',
    'prenom et nom',
    'nom et prenom',
    'nom complet',
    'nom s',
    'membre',
    'noms',
  ].map((titre) => [titre, 'complet'] as const),
  ['prenom', 'prenom'],
  ['prenoms', 'prenom'],
  ['nom', 'nom'],
  ['nom de famille', 'nom'],
]);

const MOTS_DES_TITRES: readonly [cle: CleBase, mots: RegExp][] = [
  ['tel', /tel|portable|mobile|whatsapp|contact|gsm/],
  ['anc', /anciennete|annee d entree|entree|depuis|adhesion/],
  ['carte', /carte/],
  ['cot', /cotisation|mensuel|montant/],
];

/** La clé que nomme un titre, `extra:` et l'id pour une colonne ajoutée. */
export function reconnaitreTitre(
  titre: string,
  extras: readonly ColonneAjoutee[] = [],
): CleBase | 'complet' | `extra:${string}` | null {
  if (!titre.trim()) return null;
  const extra = extras.find(({ libelle }) => forme(libelle) === forme(titre));
  if (extra) return `extra:${extra.id}`;
  const mots = slugifier(titre).replaceAll('-', ' ');
  return (
    TITRES_EXACTS.get(mots) ?? MOTS_DES_TITRES.find(([, motif]) => motif.test(mots))?.[0] ?? null
  );
}

/** Ce qu'une cellule du fichier contient ; vide : un texte vide. */
export type ValeurBrute = string | number | boolean | null | undefined;
export type LigneBrute = readonly ValeurBrute[];
export type ColonneLue = ColonneImport & { index: number };

export interface LectureTitres {
  /** Faux : le fichier est lu dans l'ordre réglé. */
  parTitres: boolean;
  cols: ColonneLue[];
  /** Titres que l'import ne lit pas. */
  ignorees: string[];
}

/** Le rang de la première ligne qui n'est pas vide. */
export function debutFeuille(rows: readonly LigneBrute[]): number {
  const rang = rows.findIndex((row) => row.some((valeur) => texteCellule(valeur)));
  return rang < 0 ? rows.length : rang;
}

/** Quelle colonne du fichier est quoi, d'après sa première ligne écrite. */
export function associerColonnes(rows: readonly LigneBrute[], config: ConfigImport): LectureTitres {
  const cols: ColonneLue[] = [];
  const ignorees: string[] = [];
  for (const [index, valeur] of (rows[debutFeuille(rows)] ?? []).entries()) {
    const titre = texteCellule(valeur);
    const cle = reconnaitreTitre(titre, config.extras);
    const extra = config.extras.find(({ id }) => cle === `extra:${id}`);
    const colonne = extra
      ? { cle: 'extra' as const, libelle: extra.libelle, extra: extra.id }
      : cle && colonneDeBase(cle as CleBase | 'complet', config);
    const prise = !extra && cols.some((autre) => autre.cle === colonne?.cle);
    if (colonne && !prise) cols.push({ ...colonne, lettre: lettreColonne(index), index, titre });
    else if (titre) ignorees.push(titre);
  }
  if (cols.length >= 2) return { parTitres: true, cols, ignorees };
  const reglees = colonnesImport(config).map((colonne, index) => ({ ...colonne, index }));
  return { parTitres: false, cols: reglees, ignorees: [] };
}

/** Le texte d'une cellule, ses blancs réduits à un seul. */
export function texteCellule(valeur: ValeurBrute): string {
  return String(valeur ?? '')
    .replace(/\s+/g, ' ')
    .trim();
}
