import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { JOUR_MS } from '@commun/regles/mois/durees';

/** L'image d'un événement, gardée sur l'appareil jusqu'à la fin de son jour. */
export interface ImageEvenement {
  /** Adresse `data:` d'un JPEG. */
  data: string;
  nom: string;
  /** Quand elle fut jointe, en millisecondes. */
  le: number;
  /** L'événement à qui elle est. */
  evt: string;
  /** Fin du jour de l'événement, en millisecondes. */
  jusqua: number;
}

const PREFIXE = 'dunevarosi_wa_image_';

export function imageValable(image: ImageEvenement | null, maintenant = Date.now()): boolean {
  return !!image?.data && maintenant < (Number(image.jusqua) || image.le + JOUR_MS);
}

/** L'image du groupe, si elle vaut encore. Celles de tous les groupes qui ont fait leur temps s'effacent. */
export function lireImageGardee(groupeId: string): ImageEvenement | null {
  for (const cle of clesGardees())
    if (!imageValable(lireJson<ImageEvenement>(cle))) ecrireJson(cle, null);
  return lireJson<ImageEvenement>(PREFIXE + groupeId);
}

export function garderImage(groupeId: string, image: ImageEvenement | null): void {
  ecrireJson(PREFIXE + groupeId, image);
}

function clesGardees(): string[] {
  try {
    return Object.keys(localStorage).filter((cle) => cle.startsWith(PREFIXE));
  } catch {
    // Stockage refusé : il n'y a rien à effacer.
    return [];
  }
}
