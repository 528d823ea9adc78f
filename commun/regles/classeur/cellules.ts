// Les cellules d'un classeur, avant que la bibliothèque l'écrive.
import { JOUR_MS } from '../mois/durees.ts';
import { type DateLisible, dateLocale } from '../mois/mois.ts';
import { lireMontant } from '../argent/montants.ts';

export interface CelluleFormatee {
  /** Avec une formule, son résultat déjà calculé. */
  valeur: number;
  format: string;
  formule?: string;
}

/** Un texte reste un texte, même s'il commence par « = ». Vide : une cellule blanche. */
export type Cellule = string | number | CelluleFormatee;
export type LigneClasseur = Cellule[];

export interface FeuilleClasseur {
  /** 31 caractères au plus. */
  nom: string;
  lignes: LigneClasseur[];
  /** En caractères, à partir de la colonne A. */
  largeurs: number[];
}

const FORMAT_NOMBRE = '#,##0';

export function texte(valeur: unknown): string {
  return typeof valeur === 'string' || typeof valeur === 'number' ? String(valeur) : '';
}

/** Un compte, sans format ; vide quand une fiche ancienne ne l'a pas. */
export function celluleCompte(valeur: unknown): Cellule {
  return typeof valeur === 'number' ? valeur : texte(valeur);
}

export const vides = (nombre: number): string[] => Array<string>(nombre).fill('');

export function celluleNombre(valeur: unknown): CelluleFormatee {
  return { valeur: lireMontant(valeur), format: FORMAT_NOMBRE };
}

export function celluleFormule(
  formule: string,
  valeur: number,
  format = FORMAT_NOMBRE,
): CelluleFormatee {
  return { valeur, format, formule };
}

/** La somme des lignes d'une colonne ; zéro quand il n'y en a aucune. */
export function celluleSomme(
  colonne: string,
  premiere: number,
  derniere: number,
  valeur: number,
): CelluleFormatee {
  const plage = `${colonne}${premiere}:${colonne}${derniere}`;
  return celluleFormule(derniere < premiere ? '0' : `SUM(${plage})`, valeur);
}

/** Jours depuis le 30 décembre 1899, comme les comptent les tableurs ; nul sans date lisible. */
export function serieDate(date: DateLisible): number | null {
  const jour = date ? dateLocale(date) : null;
  if (!jour || Number.isNaN(jour.getTime())) return null;
  const minuit = Date.UTC(jour.getFullYear(), jour.getMonth(), jour.getDate());
  return (minuit - Date.UTC(1899, 11, 30)) / JOUR_MS;
}

export function celluleDate(date: DateLisible): Cellule {
  const valeur = serieDate(date);
  return valeur === null ? texte(date) : { valeur, format: 'dd/mm/yyyy' };
}

/** 0 → « A », 25 → « Z », 26 → « AA ». */
export function lettreColonne(index: number): string {
  const reste = String.fromCharCode(65 + (index % 26));
  return index < 26 ? reste : lettreColonne(Math.floor(index / 26) - 1) + reste;
}
