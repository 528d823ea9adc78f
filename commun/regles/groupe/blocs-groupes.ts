// Les groupes d'une personne, rangés par type dans les menus.
import { TYPES_GROUPE } from './types-groupe.ts';

interface Classable {
  code?: string;
  /** Type du groupe ; seuls ceux du compte ouvert le disent. */
  type?: string;
}

export interface BlocGroupes<L> {
  prefixe: string;
  titre: string;
  lignes: L[];
}

const ORDRE = ['PER', 'DAH', 'ASS', 'TON'];

/** Un bloc par type ; dans chacun, les lignes gardent leur ordre. */
export function blocsGroupes<L extends Classable>(lignes: readonly L[]): BlocGroupes<L>[] {
  const blocs = new Map<string, L[]>();
  for (const ligne of lignes) {
    const prefixe = prefixeDe(ligne);
    blocs.set(prefixe, [...(blocs.get(prefixe) ?? []), ligne]);
  }
  return [...blocs]
    .map(([prefixe, lignes]) => ({ prefixe, titre: titreDe(prefixe), lignes }))
    .sort((a, b) => rang(a.prefixe) - rang(b.prefixe) || (a.prefixe < b.prefixe ? -1 : 1));
}

/** Le matricule le dit ; sans lui, le type. */
function prefixeDe({ code = '', type }: Classable): string {
  const duCode = /^[A-Z]{3}(?=-)/.exec(code.toUpperCase())?.[0];
  return duCode ?? TYPES_GROUPE.find((t) => t.id === type)?.prefixe ?? 'DAH';
}

const titreDe = (prefixe: string): string =>
  TYPES_GROUPE.find((t) => t.prefixe === prefixe)?.nom ?? prefixe;

const rang = (prefixe: string): number => ORDRE.indexOf(prefixe) + 1 || ORDRE.length + 1;
