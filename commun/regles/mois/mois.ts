// Mois, exercice et jours. L'exercice compte douze mois à partir du premier mois du groupe ;
// partout, il porte le numéro de l'année civile où il commence.
import type { Evenement, Groupe } from '../enregistrements.ts';
import { JOUR_MS } from './durees.ts';
import { dateJuste } from './heure-juste.ts';

/** Une date telle que les fiches la gardent : AAAA-MM-JJ, ou ce que la plateforme sait lire. */
export type DateLisible = string | number | Date | null | undefined;

/** Noms gardés tels quels dans les cotisations : ne pas les changer. */
export const MOIS: readonly string[] = [
  'Janvier',
  'Février',
  'Mars',
  'Avril',
  'Mai',
  'Juin',
  'Juillet',
  'Août',
  'Septembre',
  'Octobre',
  'Novembre',
  'Décembre',
];

/** « janvier », dans une phrase. */
export const MOIS_MINUSCULES: readonly string[] = MOIS.map((mois) => mois.toLowerCase());

export const MOIS_COURTS: readonly string[] = [
  'Jan',
  'Fév',
  'Mar',
  'Avr',
  'Mai',
  'Juin',
  'Juil',
  'Aoû',
  'Sep',
  'Oct',
  'Nov',
  'Déc',
];

/** « janv. », « févr. »… : les mois au milieu d'une phrase. */
export const MOIS_ABREGES: readonly string[] =
  'janv. févr. mars avr. mai juin juil. août sept. oct. nov. déc.'.split(' ');

export const MOIS_ABREGES_PAR_NOM: Readonly<Record<string, string>> = Object.fromEntries(
  MOIS.map((nom, n) => [nom, MOIS_ABREGES[n]!]),
);

/** Ce qu'une carte de membre garde à la place du mois. */
export const CARTE_DE_MEMBRE = 'Carte de membre';

const ORDRES = MOIS.map((_, debut) => [...MOIS.slice(debut), ...MOIS.slice(0, debut)]);

/** Les douze mois dans l'ordre de l'exercice. */
export function moisDeLExercice(debut = 0): readonly string[] {
  return ORDRES[debut] ?? MOIS;
}

/** Place d'un mois du calendrier dans l'exercice, de 0 à 11. */
export function rangDansExercice(mois: number, debut = 0): number {
  return (mois - debut + 12) % 12;
}

/** Premier mois de l'exercice du groupe, de 0 (janvier) à 11. */
export function debutAnneeDe(groupe?: Pick<Groupe, 'debutAnnee'> | null): number {
  const debut = Number(groupe?.debutAnnee);
  return Number.isInteger(debut) && debut >= 1 && debut <= 11 ? debut : 0;
}

/** Jour du mois jusqu'auquel la cotisation peut attendre. */
export function jourLimiteDe(groupe?: Pick<Groupe, 'jourLimite'> | null): number {
  const jour = parseInt(String(groupe?.jourLimite), 10);
  return jour >= 1 && jour <= 28 ? jour : 5;
}

export function debutDuJour(date = dateJuste()): Date {
  const jour = new Date(date);
  jour.setHours(0, 0, 0, 0);
  return jour;
}

const chiffres = (nombre: number, longueur = 2) => String(nombre).padStart(longueur, '0');

/** Jour local, AAAA-MM-JJ. */
export function dateIso(date = dateJuste()): string {
  const mois = chiffres(date.getMonth() + 1);
  return `${chiffres(date.getFullYear(), 4)}-${mois}-${chiffres(date.getDate())}`;
}

/** Minuit local du jour écrit ; date invalide quand le texte est illisible. */
export function dateLocale(valeur: DateLisible): Date {
  const jour = typeof valeur === 'string' && /^(\d{4})-(\d{2})-(\d{2})/.exec(valeur);
  if (!jour) return debutDuJour(new Date(valeur ?? NaN));
  const date = new Date(2000, 0, 1);
  // Le constructeur prendrait l'an 26 pour 1926.
  date.setFullYear(Number(jour[1]), Number(jour[2]) - 1, Number(jour[3]));
  return date;
}

/**
 * Le nombre écrit en chiffres de `de` à `a`, NaN s'il y a autre chose. Les listes entières passent
 * par ici à chaque changement : une expression régulière y coûterait sept fois plus.
 */
function lireChiffres(texte: string, de: number, a: number): number {
  let nombre = 0;
  for (let i = de; i < a; i++) {
    const chiffre = texte.charCodeAt(i) - 48;
    if (!(chiffre >= 0 && chiffre <= 9)) return NaN;
    nombre = nombre * 10 + chiffre;
  }
  return nombre;
}

/** Année et mois d'une date écrite AAAA-MM-JJ, en un nombre ; `undefined` quand elle s'écrit autrement. */
export function moisEcrit(date: DateLisible): number | undefined {
  if (typeof date !== 'string' || date[4] !== '-' || date[7] !== '-') return undefined;
  const ecrit = lireChiffres(date, 0, 4) * 100 + lireChiffres(date, 5, 7);
  return Number.isNaN(ecrit) ? undefined : ecrit;
}

export function anneeDe(date: DateLisible, defaut: number): number {
  const ecrite = typeof date === 'string' ? lireChiffres(date, 0, 4) : NaN;
  if (ecrite >= 0) return ecrite;
  const lue = new Date(date ?? NaN).getFullYear();
  return Number.isNaN(lue) ? defaut : lue;
}

/** De 0 à 11 ; 0 quand la date est illisible. */
export function numeroMoisDe(date: DateLisible): number {
  if (typeof date === 'string' && date[4] === '-' && lireChiffres(date, 0, 4) >= 0) {
    const ecrit = lireChiffres(date, 5, 7);
    if (ecrit >= 0) return ecrit - 1;
  }
  return new Date(date ?? NaN).getMonth() || 0;
}

/** Exercice d'un mois du calendrier. */
export function exerciceDuMois(annee: number, mois: number, debut = 0): number {
  return mois < debut ? annee - 1 : annee;
}

export function exerciceCourant(date = dateJuste(), debut = 0): number {
  return exerciceDuMois(date.getFullYear(), date.getMonth(), debut);
}

/** Exercice d'une date écrite ; `defaut` quand elle est illisible. */
export function exerciceDe(date: DateLisible, defaut: number, debut = 0): number {
  if (!debut) return anneeDe(date, defaut);
  if (typeof date === 'string' && date[4] === '-') {
    const annee = lireChiffres(date, 0, 4);
    const mois = lireChiffres(date, 5, 7) - 1;
    if (annee + mois >= 0) return exerciceDuMois(annee, mois, debut);
  }
  const lue = new Date(date ?? NaN);
  return Number.isNaN(lue.getTime()) ? defaut : exerciceCourant(lue, debut);
}

/** Année civile où tombe un mois de l'exercice. */
export function anneeCivileDuMois(exercice: number, mois: string, debut = 0): number {
  return MOIS.indexOf(mois) < debut ? exercice + 1 : exercice;
}

function deMois(mois: string | undefined): string {
  const nom = (mois ?? '').toLowerCase();
  return (/^[aeiouyéèê]/.test(nom) ? "d'" : 'de ') + nom;
}

/** « d'octobre 2024 à septembre 2025 » */
export function libelleExercice(exercice: number, debut = 0): string {
  const mois = moisDeLExercice(debut);
  const dernier = (mois[11] ?? '').toLowerCase();
  return debut
    ? `${deMois(mois[0])} ${exercice} à ${dernier} ${exercice + 1}`
    : `${deMois(mois[0])} à ${dernier} ${exercice}`;
}

/** « 2024-2025 » */
export function etiquetteExercice(exercice: number, debut = 0): string {
  return debut ? `${exercice}-${exercice + 1}` : String(exercice);
}

/** Jours entiers d'ici l'événement ; l'arrondi absorbe les jours de 23 ou 25 heures. */
export function joursAvant(evenement: Pick<Evenement, 'date'>, date = dateJuste()): number {
  const ecart = dateLocale(evenement.date).getTime() - debutDuJour(date).getTime();
  return Math.round(ecart / JOUR_MS);
}

export type EtatEvenement = 'passe' | 'en-cours' | 'a-venir';

export function etatEvenement(
  evenement: Pick<Evenement, 'date'>,
  date = dateJuste(),
): EtatEvenement {
  const jours = joursAvant(evenement, date);
  if (jours < 0) return 'passe';
  return jours <= 30 ? 'en-cours' : 'a-venir';
}
