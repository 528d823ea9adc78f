// Le logo d'un groupe devient l'icône de l'application installée.
import type { Groupe } from '../enregistrements.ts';
import { cyrb53 } from '../hachage.ts';

/** Chemin des fonctions du serveur. */
export const FONCTIONS = '/.netlify/functions/';

/** Pixels de chaque icône ; « m » : masquable, le système en coupe les bords. */
export const TAILLES_ICONES = ['192', '512', 'm512'] as const;

/** L'id du groupe pour les liens d'icônes ; vide quand il n'a pas de logo. */
export function idIcone(groupe?: Pick<Groupe, 'id' | 'logo'> | null): string {
  const id = String(groupe?.id ?? '');
  return groupe?.logo && /^[\w-]{1,64}$/.test(id) ? id : '';
}

export function liensIconeApp(groupeId: string): {
  manifeste: string;
  apple: string;
  icone: string;
} {
  if (!groupeId) {
    return {
      manifeste: 'manifest.webmanifest',
      apple: 'icons/apple-touch-icon.png?v=w13',
      icone: 'icons/icon-192.png?v=w13',
    };
  }
  const icone = `${FONCTIONS}logo-groupe?g=${groupeId}&t=192`;
  return { manifeste: `${FONCTIONS}manifest?g=${groupeId}`, apple: icone, icone };
}

/** Rouge, vert, bleu, opacité, de 0 à 255. */
export type Pixel = readonly [number, number, number, number];

/** Fond qui prolonge le logo, d'après ses quatre coins ; blanc s'il est transparent. */
export function fondDesCoins(coins: readonly Pixel[]): string {
  if (!coins.length || coins.some((pixel) => pixel[3] < 200)) return '#ffffff';
  const moyenne = (canal: 0 | 1 | 2) =>
    Math.round(coins.reduce((somme, pixel) => somme + pixel[canal], 0) / coins.length);
  return `rgb(${moyenne(0)}, ${moyenne(1)}, ${moyenne(2)})`;
}

/** Où dessiner le logo dans une icône carrée : il couvre la zone, centré. */
export function placementIcone(
  taille: number,
  largeur: number,
  hauteur: number,
  masquable = false,
): { zone: number; o: number; x: number; y: number; w: number; h: number } {
  const zone = masquable ? Math.round(0.62 * taille) : taille;
  const echelle = Math.max(zone / largeur, zone / hauteur);
  const w = largeur * echelle;
  const h = hauteur * echelle;
  return { zone, o: (taille - zone) / 2, x: (taille - w) / 2, y: (taille - h) / 2, w, h };
}

export function empreinte(texte: string): string {
  return cyrb53(`veno-karilu·${texte.trim().toLowerCase()}`, 93).toString(36);
}

/** Marque des icônes faites de ce logo : une autre veut dire qu'elles sont à refaire. */
export function sourceIcones(logo: string): string {
  return `v2·${empreinte(logo)}`;
}
