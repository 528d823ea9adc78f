import { CACHE_GESTE, ENTREE_GESTE } from '@commun/regles/application/remises-travailleur';

/** Le dernier bouton de notification touché : ne se lit qu'une fois. */
export async function prendreGeste(): Promise<unknown> {
  try {
    const cache = await caches.open(CACHE_GESTE);
    const geste = await cache.match(ENTREE_GESTE);
    if (!geste) return null;
    await cache.delete(ENTREE_GESTE);
    return await geste.json();
  } catch {
    // Sans cette mémoire, la question se pose à l'écran.
    return null;
  }
}
