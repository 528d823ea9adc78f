// Réduire une image sur l'appareil, avant tout envoi.
import {
  COTE_MAX_PREUVE,
  POIDS_MAX_PREUVE,
  dimensionsReduites,
} from '@commun/regles/argent/preuve';

/** Une image prête à partir, et ce que la réduction a gagné. */
export interface ImageReduite {
  /** Adresse `data:` d'un WebP ou d'un JPEG. */
  data: string;
  l: number;
  h: number;
  /** Poids en octets du fichier choisi, puis de l'image réduite. */
  avant: number;
  apres: number;
}

const QUALITES = [0.78, 0.66, 0.54];
const PASSAGES = 8;

/** Ramène une image au poids d'une preuve ; échoue avec la phrase à montrer. */
export async function reduireImage(fichier: File): Promise<ImageReduite> {
  const adresse = URL.createObjectURL(fichier);
  try {
    const image = await chargerImage(adresse);
    if (!image) throw new Error("Image illisible : choisissez une capture d'écran (PNG, JPEG).");
    let { l, h } = dimensionsReduites(image.naturalWidth, image.naturalHeight);
    if (!l) throw new Error('Image illisible.');
    for (let passage = 0; passage < PASSAGES; passage++) {
      const surface = dessiner(image, l, h);
      if (!surface) throw new Error('Votre navigateur ne sait pas réduire cette image.');
      const blob = await premierAssezLeger(surface);
      const data = blob && (await lireFichierImage(blob));
      if (data) return { data, l, h, avant: fichier.size, apres: blob.size };
      [l, h] = [Math.round(l * 0.8), Math.round(h * 0.8)];
    }
    throw new Error("Image trop lourde : choisissez une capture d'écran.");
  } finally {
    URL.revokeObjectURL(adresse);
  }
}

/** L'adresse `data:` d'un fichier, ou rien s'il ne se lit pas. */
export function lireFichierImage(fichier: Blob): Promise<string | null> {
  return new Promise((rendre) => {
    const lecteur = new FileReader();
    lecteur.onload = () => rendre(lecteur.result as string);
    lecteur.onerror = () => rendre(null);
    lecteur.readAsDataURL(fichier);
  });
}

/** L'image en JPEG, son plus long côté ramené à `cote` ; rien si elle ne se lit pas. */
export async function redimensionnerImage(
  adresse: string,
  cote: number,
  qualite: number,
): Promise<string | null> {
  const image = await chargerImage(adresse);
  if (!image) return null;
  const { naturalWidth: l, naturalHeight: h } = image;
  const echelle = Math.min(1, cote / Math.max(l, h));
  const surface = dessiner(image, Math.round(l * echelle), Math.round(h * echelle));
  const blob = surface && (await encoder(surface, 'image/jpeg', qualite));
  return blob && lireFichierImage(blob);
}

/** Une image en JPEG, plus courte que `borne` caractères, ou rien. */
export async function compresserImage(fichier: File, borne = 650_000): Promise<string | null> {
  const lue = await lireFichierImage(fichier);
  let reduite = lue && (await redimensionnerImage(lue, COTE_MAX_PREUVE, 0.85));
  if (reduite && reduite.length >= borne) reduite = await redimensionnerImage(reduite, 960, 0.72);
  return reduite && reduite.length < borne ? reduite : null;
}

/** L'image au centre d'un carré de `cote` pixels, qu'elle remplit, en JPEG ; rien si elle ne s'encode pas. */
export async function carrerImage(
  image: HTMLImageElement,
  cote: number,
  qualite: number,
): Promise<string | null> {
  const surface = dessiner(image, cote, cote);
  const blob = surface && (await encoder(surface, 'image/jpeg', qualite));
  return blob && lireFichierImage(blob);
}

export async function chargerImage(adresse: string): Promise<HTMLImageElement | null> {
  const image = new Image();
  image.src = adresse;
  try {
    await image.decode();
    return image;
  } catch {
    return null;
  }
}

/** L'image couvre toute la surface : ce qui déborde est coupé, autant de chaque côté. */
function dessiner(image: HTMLImageElement, l: number, h: number): HTMLCanvasElement | null {
  const surface = document.createElement('canvas');
  surface.width = l;
  surface.height = h;
  const dessin = surface.getContext('2d');
  if (!dessin) return null;
  // Sans fond, la transparence deviendrait noire en JPEG.
  dessin.fillStyle = '#fff';
  dessin.fillRect(0, 0, l, h);
  const { naturalWidth, naturalHeight } = image;
  const echelle = Math.max(l / naturalWidth, h / naturalHeight);
  const [large, haut] = [l / echelle, h / echelle];
  const [x, y] = [(naturalWidth - large) / 2, (naturalHeight - haut) / 2];
  dessin.drawImage(image, x, y, large, haut, 0, 0, l, h);
  return surface;
}

async function premierAssezLeger(surface: HTMLCanvasElement): Promise<Blob | null> {
  for (const qualite of QUALITES) {
    for (const type of ['image/webp', 'image/jpeg']) {
      const blob = await encoder(surface, type, qualite);
      if (blob && blob.size <= POIDS_MAX_PREUVE) return blob;
    }
  }
  return null;
}

/** Un navigateur qui ne connaît pas ce type rend un PNG sans le dire : il ne compte pas. */
function encoder(surface: HTMLCanvasElement, type: string, qualite: number): Promise<Blob | null> {
  return new Promise((rendre) =>
    surface.toBlob((blob) => rendre(blob?.type === type ? blob : null), type, qualite),
  );
}
