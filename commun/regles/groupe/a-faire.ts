// Ce qu'il reste à faire, et ce que le responsable en a déjà lu.

import { heureJuste } from '../mois/heure-juste.ts';

/** L'avis d'un changement des moyens de paiement reste 72 heures. */
export const DUREE_AVIS_MOYENS_MS = 72 * 3_600_000;

/** Ce que l'appareil retient d'un élément. */
export interface SuiviElement {
  sig: string;
  /** Millisecondes. */
  arrive: number;
  /** Absent, ou 0 : pas encore lu. */
  lu?: number;
}

export type SuiviLecture = Readonly<Record<string, SuiviElement>>;

interface Element {
  cle: string;
  titre: string;
  detail?: string;
  sig?: string;
  /** Lu ailleurs. */
  lu?: boolean;
}

/** Un élément dont la signature change redevient nouveau. */
export function signatureElement(element: Omit<Element, 'cle'>): string {
  return element.sig ?? `${element.titre}|${element.detail ?? ''}`;
}

export function suiviLu(suivi: SuiviLecture, cle: string, maintenant = heureJuste()): SuiviLecture {
  const element = connu(suivi, cle);
  return element ? { ...suivi, [cle]: { ...element, lu: maintenant } } : suivi;
}

const connu = (suivi: SuiviLecture, cle: string) =>
  Object.hasOwn(suivi, cle) ? suivi[cle] : undefined;

export interface Rangement<E> {
  suivi: SuiviLecture;
  elements: (E & { lu: boolean })[];
  /** Le suivi n'est plus celui de l'appareil. */
  change: boolean;
}

/**
 * Range les éléments, les nouveaux d'abord, et tient leur suivi. `complet` : toutes les listes ont
 * répondu ; sans cela, un élément qui manque n'est pas parti, et son suivi se garde.
 */
export function rangerAFaire<E extends Element>(
  brut: readonly E[],
  avant: SuiviLecture,
  maintenant = heureJuste(),
  complet = true,
): Rangement<E> {
  const suivi: Record<string, SuiviElement> = complet ? {} : { ...avant };
  const suivis = brut.map((element) => {
    const sig = signatureElement(element);
    const ancien = connu(avant, element.cle);
    const garde = ancien?.sig === sig ? ancien : { sig, arrive: maintenant };
    suivi[element.cle] = garde;
    return { garde, element: { ...element, lu: !!element.lu || !!garde.lu } };
  });
  // Du résultat seul : deux éléments qui se disputeraient une clé le feraient sinon changer sans fin.
  const cles = Object.keys(suivi);
  const change =
    cles.length !== Object.keys(avant).length ||
    cles.some((cle) => suivi[cle] !== connu(avant, cle));
  const quand = ({ garde, element }: (typeof suivis)[number]) =>
    element.lu ? garde.lu || garde.arrive : garde.arrive;
  suivis.sort((a, b) => Number(a.element.lu) - Number(b.element.lu) || quand(b) - quand(a));
  return { suivi, elements: suivis.map(({ element }) => element), change };
}
