// Ce qui voyage sur le flux, et son rythme.
import type { DocumentBrut, SpecDocument, SpecRequete } from '@commun/regles/documents';

/** Silence au bout duquel le flux est tenu pour mort, selon la période des signes de vie. */
export function delaiVie(periode: number): number {
  return Math.max(1_000, Math.round(2.5 * periode) + 2_000);
}

/** Attente avant l'essai numéro `essai` (0 d'abord), étalée pour que les appareils ne reviennent pas ensemble. */
export function delaiReprise(essai: number, hasard: number): number {
  const base = Math.min(60_000, 1_000 * 2 ** Math.max(0, Math.min(essai, 16)));
  return Math.round(base * (0.75 + 0.5 * hasard));
}

/** Ce que reçoit une écoute : un document, ou la liste entière. */
export type Recu<S extends SpecRequete> = S extends SpecDocument ? DocumentBrut : DocumentBrut[];

/** Un événement du flux ; chaque type n'en remplit que ses champs. */
export interface Evenement {
  flux?: unknown;
  vie?: unknown;
  /** Ce que le serveur sait faire de plus. */
  sait?: unknown;
  ab?: string;
  docs?: DocumentBrut[];
  suppr?: string[];
  /** Combien de documents a la liste dont voici une part, ou la suite. */
  total?: number;
  /** À la fin, la somme de leurs versions. */
  somme?: number;
  /** La liste reprend du début : ce qu'on en connaissait ne vaut plus. */
  neuve?: boolean;
  doc?: DocumentBrut;
  code?: string;
  message?: string;
  motif?: string;
}

/** L'événement lu ; `null` quand ce n'est pas du JSON. */
export function lireEvenement(texte: string | undefined): Evenement | null {
  try {
    return (JSON.parse(texte || 'null') as Evenement | null) ?? {};
  } catch {
    return null;
  }
}
