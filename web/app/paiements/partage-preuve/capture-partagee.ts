import { essayerNatif, greffons } from '@commun/donnees/pont-natif';
import { CACHE_PARTAGE, ENTREE_PARTAGE } from '@commun/regles/application/remises-travailleur';

/** La coque native tient elle-même l'image ; ailleurs, le travailleur de service l'a mise de côté. */
export const partageNatif = (): boolean => !!greffons().PartageCapture;

/** L'image que la personne vient de partager avec l'application ; `null` sans image lisible. */
export async function lireCapture(): Promise<File | null> {
  try {
    return await (partageNatif() ? lireNative() : lireCache());
  } catch {
    return null;
  }
}

/** L'image a servi, ou ne servira pas. Restée là, elle se proposerait au prochain partage. */
export async function oublierCapture(): Promise<void> {
  await essayerNatif((g) => g.PartageCapture?.effacer?.());
  if (!('caches' in globalThis)) return;
  const effacer = async () => (await caches.open(CACHE_PARTAGE)).delete(ENTREE_PARTAGE);
  await effacer().catch(() => false);
}

async function lireNative(): Promise<File | null> {
  const image = await essayerNatif((g) => g.PartageCapture?.lire?.());
  if (!image?.present || !image.data) return null;
  const octets = Uint8Array.from(atob(image.data), (signe) => signe.charCodeAt(0));
  return new File([octets], 'capture.jpg', { type: image.type || 'image/jpeg' });
}

async function lireCache(): Promise<File | null> {
  if (!('caches' in globalThis)) return null;
  const reponse = await (await caches.open(CACHE_PARTAGE)).match(ENTREE_PARTAGE);
  if (!reponse) return null;
  const image = await reponse.blob();
  const type = image.type || reponse.headers.get('Content-Type') || 'image/jpeg';
  return new File([image], nomDe(reponse), { type });
}

function nomDe(reponse: Response): string {
  try {
    return decodeURIComponent(reponse.headers.get('X-Nom') ?? '') || 'capture';
  } catch {
    return 'capture';
  }
}
