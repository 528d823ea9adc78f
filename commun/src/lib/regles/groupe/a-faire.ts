// Ce qu'il reste à faire, et ce que le responsable en a déjà lu.

/** L'avis d'un changement des moyens de paiement reste 72 heures. */
export const DUREE_AVIS_MOYENS_MS = 72 * 3_600_000;

export interface SuiviElement {
  sig: string;
  /** Millisecondes. */
  arrive: number;
  lu: number;
}

export type SuiviLecture = Readonly<Record<string, SuiviElement>>;

/** Un élément dont la signature change redevient nouveau. */
export function signatureElement(element: {
  titre: string;
  detail?: string;
  sig?: string;
}): string {
  return element.sig ?? `${element.titre}|${element.detail ?? ''}`;
}

export function suiviLu(suivi: SuiviLecture, cle: string, maintenant = Date.now()): SuiviLecture {
  const element = Object.hasOwn(suivi, cle) ? suivi[cle] : undefined;
  return element ? { ...suivi, [cle]: { ...element, lu: maintenant } } : suivi;
}
