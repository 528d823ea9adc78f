// La preuve d'un paiement : une capture d'écran ou une photo, réduite avant l'envoi.

/** Plus long côté d'une preuve réduite, en pixels. */
export const COTE_MAX_PREUVE = 1280;
/** Poids d'une preuve envoyée, en octets. */
export const POIDS_MAX_PREUVE = 204_800;

const MO = 1_048_576;
const POIDS_MAX_FICHIER = 25 * MO;

/** Un fichier sans type passe : certains partages n'en donnent pas. */
export function erreurImagePreuve(type: string, octets: number): string | null {
  if (type && (!type.startsWith('image/') || type === 'image/svg+xml'))
    return "Choisissez une image (capture d'écran ou photo).";
  return octets > POIDS_MAX_FICHIER ? "Image trop lourde : choisissez une capture d'écran." : null;
}

/** Garde les proportions, et n'agrandit jamais. */
export function dimensionsReduites(largeur: number, hauteur: number): { l: number; h: number } {
  if (!(largeur > 0 && hauteur > 0)) return { l: 0, h: 0 };
  const rapport = Math.min(1, COTE_MAX_PREUVE / Math.max(largeur, hauteur));
  const reduire = (cote: number) => Math.max(1, Math.round(cote * rapport));
  return { l: reduire(largeur), h: reduire(hauteur) };
}

/** « 2,5 Mo », « 180 Ko » */
export function tailleLisible(octets: number): string {
  if (octets < MO) return `${Math.max(1, Math.round(octets / 1024))} Ko`;
  return `${String(Math.round((octets / MO) * 10) / 10).replace('.', ',')} Mo`;
}
