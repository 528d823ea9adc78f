// L'argent d'une personne : ses entrées, ses dépenses, ce qu'elles font par mois et par catégorie.
import { plusRecent } from '../argent/ecritures.ts';
import { type MoisSerie, sixDerniersMois } from '../argent/tableau-de-bord.ts';
import type { Horodatage } from '../documents.ts';
import { grouperPar } from '../grouper.ts';
import { JOUR_MS } from '../mois/durees.ts';
import { debutDuJour, MOIS, MOIS_COURTS } from '../mois/mois.ts';
import {
  dansPeriode,
  dateAdmise,
  lireDate,
  MONTANT_MAX,
  nettoyerTexte,
  nombreOuZero,
  parNomFrancais,
  positif,
  sansAccents,
} from './valeurs.ts';
import { dateJuste, heureJuste } from '../mois/heure-juste.ts';

export type Sens = 'entree' | 'depense';

export interface SaisieMouvement {
  sens: Sens;
  /**
   * Never signed: the direction comes from `sens` alone, and a negative amount counts as 0 in the
   * totals.
   */
  montant: number;
  categorie: string;
  libelle: string;
  /** AAAA-MM-JJ. */
  date: string;
}

export interface MouvementPerso extends Partial<SaisieMouvement> {
  id: string;
  groupeId?: string;
  par?: string;
  createdAt?: Horodatage | null;
  majLe?: number;
  /** Argent pris dans le business : l'id de l'opération qui l'en a sorti. */
  lien?: string;
}

/**
 * Everything is optional, so the calculations below must accept records with missing fields.
 */
type Mouvement = Partial<SaisieMouvement>;
type Mouvements = readonly Mouvement[];

export const CATEGORIES_ENTREE_PERSO: readonly string[] = [
  'Salaire',
  'Business',
  'Cadeau',
  'Autre',
];

export const CATEGORIES_DEPENSE_PERSO: readonly string[] = [
  'Alimentation',
  'Transport',
  'Logement',
  'Santé',
  'Éducation',
  'Famille',
  'Cérémonies',
  'Factures',
  'Loisirs',
  'Épargne',
  'Autre',
];

export const ICONES_CATEGORIE = {
  Salaire: 'wallet',
  Business: 'briefcase',
  Cadeau: 'etincelles',
  Alimentation: 'couverts',
  Transport: 'camion',
  Logement: 'home',
  Santé: 'shield-check',
  Éducation: 'folder',
  Famille: 'users',
  Cérémonies: 'calendar',
  Factures: 'card',
  Loisirs: 'volume',
  Épargne: 'landmark',
  Autre: 'points',
} as const;

export type IconeCategorie = (typeof ICONES_CATEGORIE)[keyof typeof ICONES_CATEGORIE];

export const AIDES_CATEGORIE: Readonly<Record<string, string>> = {
  Cérémonies: 'Téranga, baptêmes, mariages, deuils',
};

export const LIMITES_MOUVEMENT = { montant: MONTANT_MAX, libelle: 80, categorie: 30 } as const;

/**
 * Looks at own keys only: a category named 'constructor' would otherwise find what every object
 * inherits instead of an icon.
 */
export const iconeCategorie = (categorie: string): IconeCategorie =>
  Object.hasOwn(ICONES_CATEGORIE, categorie)
    ? ICONES_CATEGORIE[categorie as keyof typeof ICONES_CATEGORIE]
    : 'points';

/**
 * Anything other than 'entree' is treated as an expense, as in montantSigne; verifierMouvement
 * therefore refuses an unknown sense before it comes here.
 */
export function categoriesMouvement(sens: unknown): readonly string[] {
  return sens === 'entree' ? CATEGORIES_ENTREE_PERSO : CATEGORIES_DEPENSE_PERSO;
}

export function montantSigne(mouvement: Mouvement): number {
  const montant = positif(mouvement.montant);
  // Negating 0 gives -0, which `|| 0` turns back into a plain 0.
  return mouvement.sens === 'entree' ? montant : -montant || 0;
}

/**
 * No date is read here, so movements without a readable date count too, unlike in
 * totauxMouvements.
 */
export function soldeMouvements(mouvements: Mouvements): number {
  return mouvements.reduce((total, m) => total + montantSigne(m), 0);
}

export interface TotauxMouvements {
  entrees: number;
  depenses: number;
  solde: number;
  nb: number;
}

/** Sans année ni mois : tout ce qui a une date lisible. */
export function totauxMouvements(
  mouvements: Mouvements,
  an?: number | null,
  mois?: number | null,
): TotauxMouvements {
  const totaux = { entrees: 0, depenses: 0, solde: 0, nb: 0 };
  for (const mouvement of mouvements) {
    if (!dansPeriode(mouvement.date, an, mois)) continue;
    // Both columns add positive amounts; only `solde` carries the sign, so it equals entrees minus
    // depenses.
    totaux[mouvement.sens === 'entree' ? 'entrees' : 'depenses'] += positif(mouvement.montant);
    totaux.solde += montantSigne(mouvement);
    totaux.nb++;
  }
  return totaux;
}

/** Ce qui restait la veille du mois ; sans mois, la veille de l'année. */
export function soldeAvant(mouvements: Mouvements, an: number, mois: number | null = null): number {
  // Numbers the months in one sequence, with January at 0: February 2027 is 2027 × 12 + 1 = 24325,
  // so January 2027 (24324) is still before it. Without a month, the limit is January of that
  // year.
  const limite = an * 12 + (mois ?? 0);
  return soldeMouvements(
    mouvements.filter(({ date }) => {
      const lue = lireDate(date);
      return lue !== null && lue.a * 12 + lue.m < limite;
    }),
  );
}

export interface MoisDeMouvements extends TotauxMouvements {
  m: number;
  court: string;
  nom: string;
  /** Ce qui reste à la fin du mois, les années d'avant comprises. */
  cumul: number;
}

/** De janvier au mois en cours, ou à décembre d'une année passée. */
export function moisParMois(
  mouvements: Mouvements,
  an: number,
  maintenant = dateJuste(),
): MoisDeMouvements[] {
  const courante = maintenant.getFullYear();
  // None for a future year, twelve for a past one, and for the current year the months already
  // begun: in February, 1 + 1 = 2.
  const nombre = an > courante ? 0 : an === courante ? maintenant.getMonth() + 1 : 12;
  // Starts from what earlier years left. The callback below then adds to it month after month, so
  // it depends on the months being visited in order.
  let cumul = soldeAvant(mouvements, an);
  return Array.from({ length: nombre }, (_, m) => {
    const totaux = totauxMouvements(mouvements, an, m);
    cumul += totaux.solde;
    return { m, court: MOIS_COURTS[m]!, nom: MOIS[m]!, ...totaux, cumul };
  });
}

/** L'année en cours et celles qui ont un mouvement, les plus récentes d'abord. */
export function anneesMouvements(mouvements: Mouvements, maintenant = dateJuste()): number[] {
  // An unreadable date yields an empty list, which flatMap removes.
  const lues = mouvements.flatMap(({ date }) => lireDate(date)?.a ?? []);
  return [...new Set([maintenant.getFullYear(), ...lues])].sort((a, b) => b - a);
}

/** Les six derniers mois, sous la forme que le graphique en lignes dessine. */
export function sixMoisMouvements(mouvements: Mouvements, maintenant = dateJuste()): MoisSerie[] {
  // The year comes from each listed month, not from today, since six months can span two years.
  // `cot` and `dep` are the chart's field names for money in and money out.
  return sixDerniersMois(maintenant).map(({ a, m }) => {
    const { entrees: cot, depenses: dep } = totauxMouvements(mouvements, a, m);
    return { a, m, court: MOIS_COURTS[m]!, nom: MOIS[m]!, cot, dep };
  });
}

export interface PartCategorie {
  categorie: string;
  montant: number;
  nb: number;
  /** De 0 à 1. */
  part: number;
  icone: IconeCategorie;
}

export function parCategorie(
  mouvements: Mouvements,
  sens: Sens,
  an?: number | null,
  mois?: number | null,
): PartCategorie[] {
  const groupes = new Map<string, { montant: number; nb: number }>();
  // Filtering comes first, so each share is relative to the chosen sense and period, not to all
  // movements.
  for (const mouvement of filtrerMouvements(mouvements, { an, mois, sens })) {
    // An empty category joins 'Autre', and its amounts add up with those really filed there.
    const categorie = mouvement.categorie || 'Autre';
    const groupe = groupes.get(categorie) ?? { montant: 0, nb: 0 };
    groupe.montant += positif(mouvement.montant);
    groupe.nb++;
    groupes.set(categorie, groupe);
  }
  // Can be 0 when there is no movement or all amounts are 0; the shares are then 0 instead of a
  // division by zero.
  const total = [...groupes.values()].reduce((somme, { montant }) => somme + montant, 0);
  return [...groupes]
    .map(([categorie, { montant, nb }]) => ({
      categorie,
      montant,
      nb,
      part: total ? montant / total : 0,
      icone: iconeCategorie(categorie),
    }))
    .sort((a, b) => b.montant - a.montant || parNomFrancais(a.categorie, b.categorie));
}

/** « Aujourd'hui », « Hier », « samedi 5 décembre », « 5 décembre 2025 » */
export function enteteDuJour(texte: string, maintenant = dateJuste()): string {
  const date = lireDate(texte);
  // A text that is not a date, including the empty one of undated elements, is its own title.
  if (!date) return texte;
  const jour = new Date(date.a, date.m, date.j);
  // Arrondi : un changement d'heure fait des jours de 23 ou 25 heures.
  const ecart = Math.round((debutDuJour(maintenant).getTime() - jour.getTime()) / JOUR_MS);
  if (ecart === 0) return "Aujourd'hui";
  if (ecart === 1) return 'Hier';
  const jourEtMois = `${date.j} ${(MOIS[date.m] ?? '').toLowerCase()}`;
  // Tomorrow has a gap of -1, so it gets no special word and is written like any other day. The
  // weekday appears only for dates in the current year.
  if (date.a !== maintenant.getFullYear()) return `${jourEtMois} ${date.a}`;
  return `${jour.toLocaleDateString('fr', { weekday: 'long' })} ${jourEtMois}`;
}

export interface JourDe<T> {
  date: string;
  titre: string;
  elements: T[];
  solde: number;
}

/** Le jour le plus récent d'abord, et dans un jour ce qui vient d'être noté. */
export function grouperParJour<T extends { date?: string; createdAt?: unknown }>(
  elements: readonly T[],
  signe: (element: T) => number,
  maintenant = dateJuste(),
): JourDe<T>[] {
  // Only the first ten characters count, so a time after the date does not split a day. Elements
  // without a date share the empty key.
  const jours = grouperPar(elements, ({ date }) => (date ?? '').slice(0, 10));
  // Dates in AAAA-MM-JJ sort as text, and the empty key is smaller than any of them, so undated
  // elements end up last.
  return [...jours]
    .sort(([a], [b]) => (a < b ? 1 : -1))
    .map(([date, duJour]) => ({
      date,
      titre: enteteDuJour(date, maintenant),
      elements: [...duJour].sort(plusRecent),
      solde: duJour.reduce((total, element) => total + signe(element), 0),
    }));
}

/** Les `nombre` premiers éléments, avec leurs jours ; le solde d'un jour reste celui du jour entier. */
export function premiersElements<T>(jours: readonly JourDe<T>[], nombre: number): JourDe<T>[] {
  // Counts down across the days: with 5 asked for and days of 3 and 4 elements, the first gives 3,
  // the second 2, and later days are left out because they have nothing to show.
  let reste = nombre;
  return jours.flatMap((jour) => {
    const elements = jour.elements.slice(0, Math.max(0, reste));
    reste -= elements.length;
    return elements.length ? { ...jour, elements } : [];
  });
}

export interface FiltreMouvements {
  an?: number | null;
  mois?: number | null;
  sens?: Sens | null;
  cherche?: string;
}

export function filtrerMouvements<M extends Mouvement>(
  mouvements: readonly M[],
  { an, mois, sens, cherche = '' }: FiltreMouvements,
): M[] {
  // The search is one run of text, not separate words. Empty, it filters nothing; otherwise it is
  // looked for in the label and category joined by a space.
  const mots = sansAccents(cherche);
  return mouvements.filter(
    (m) =>
      dansPeriode(m.date, an, mois) &&
      (!sens || m.sens === sens) &&
      (!mots || sansAccents(`${m.libelle ?? ''} ${m.categorie ?? ''}`).includes(mots)),
  );
}

/** Ce qui manque ou ne va pas dans la saisie ; `null` quand elle peut s'enregistrer. */
export function verifierMouvement(
  saisie: SaisieMouvement,
  maintenant = heureJuste(),
): string | null {
  const montant = nombreOuZero(saisie.montant);
  const date = lireDate(saisie.date);
  // The sense is checked before the category, since it decides which list the category must belong
  // to.
  if (saisie.sens !== 'entree' && saisie.sens !== 'depense') return 'Choisissez entrée ou dépense';
  if (montant <= 0) return 'Indiquez le montant';
  // An amount of 1.5 stops here, while 0 was already stopped above with a message asking for the
  // amount.
  if (!Number.isInteger(montant) || montant > MONTANT_MAX) return 'Montant invalide';
  if (!categoriesMouvement(saisie.sens).includes(saisie.categorie)) {
    return 'Choisissez une catégorie';
  }
  if (!date) return 'Indiquez la date';
  if (!dateAdmise(date, maintenant)) return 'Date invalide';
  // Cleaned up to 200 characters so that 81 can be seen as too long. The 80 is written out here
  // and in the message, and must stay equal to LIMITES_MOUVEMENT.libelle, which mouvementPerso
  // uses to cut.
  if (nettoyerTexte(saisie.libelle, 200).length > 80) return 'Libellé : 80 caractères au plus';
  return null;
}

/** Les champs à garder d'un mouvement vérifié. */
export function mouvementPerso(saisie: SaisieMouvement, groupeId: string, uid: string) {
  // Expects an entry that verifierMouvement accepted: the sense is copied as it is, and the date
  // is cut to its first ten characters without being read again.
  return {
    groupeId,
    sens: saisie.sens,
    montant: Math.round(nombreOuZero(saisie.montant)),
    categorie: nettoyerTexte(saisie.categorie, LIMITES_MOUVEMENT.categorie),
    libelle: nettoyerTexte(saisie.libelle, LIMITES_MOUVEMENT.libelle),
    date: saisie.date.slice(0, 10),
    par: uid,
  };
}
