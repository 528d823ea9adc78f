// Ce que les champs d'un formulaire gardent de ce qui est tapé.
import { chiffresDeSomme } from '../argent/montants.ts';
import { sansSignesInterdits } from '../personnes/colonnes-import.ts';

/** Sans les signes qui ouvriraient une balise, ni blancs aux bouts. */
export function nettoyerSaisie(valeur?: string | null): string {
  return sansSignesInterdits(valeur ?? '').trim();
}

/** « 12 500 FCFA » vaut 12 500 ; 0 sans chiffre. */
export function entierDe(valeur?: string | number | null): number {
  return Number(chiffresDeSomme(String(valeur ?? '')));
}
