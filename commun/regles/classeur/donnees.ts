// Ce qu'un classeur lit du groupe, et ce que ses feuilles partagent.
import type { Cotisation, Depense, Entree, Evenement, Groupe, Membre } from '../enregistrements.ts';
import type { Pret } from '../prets/enregistrements.ts';
import type { Tontine } from '../tontine/enregistrements.ts';
import { texte } from './cellules.ts';

export interface DonneesClasseur {
  groupe: Groupe;
  /** Toutes les fiches, supprimées comprises, puis les administrateurs qui n'en ont pas. */
  membres: readonly Membre[];
  cotisations: readonly Cotisation[];
  depenses: readonly Depense[];
  evenements: readonly Evenement[];
  /** Absentes quand le groupe n'en a aucune. */
  entrees?: readonly Entree[];
  /** Absents quand le type du groupe n'en propose pas et qu'il n'en a aucun ; de même pour les tontines. */
  prets?: readonly Pret[];
  tontines?: readonly Tontine[];
}

export type MembresParId = ReadonlyMap<string, Membre>;

export function rangerParId(membres: readonly Membre[]): MembresParId {
  return new Map(membres.map((membre) => [String(membre.id), membre]));
}

/** Prénom et nom, ou vide. */
export function nomEntier(membre?: Membre): string {
  return `${texte(membre?.prenom)} ${texte(membre?.nom)}`.trim();
}

/** Les dates anciennes d'abord ; à date égale, l'ordre de la liste. */
export function trierParDate<T extends { date?: string }>(liste: readonly T[]): T[] {
  return [...liste].sort((a, b) => {
    const [x, y] = [texte(a.date), texte(b.date)];
    return x === y ? 0 : x < y ? -1 : 1;
  });
}
