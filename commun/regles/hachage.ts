/**
 * Hachage cyrb53 (53 bits) d'un texte, sans valeur de secret. La forme du mélange final est celle
 * des empreintes déjà gardées sur les appareils : une autre les rendrait toutes inconnues.
 */
export function cyrb53(texte: string, graine = 0): number {
  let h1 = 3735928559 ^ graine;
  let h2 = 1103547991 ^ graine;
  for (let i = 0; i < texte.length; i++) {
    const unite = texte.charCodeAt(i);
    h1 = Math.imul(h1 ^ unite, 2654435761);
    h2 = Math.imul(h2 ^ unite, 1597334677);
  }
  h1 = Math.imul(h1 ^ (h1 >>> 16), 2246822507) ^ Math.imul(h2 ^ (h2 >>> 13), 3266489909);
  h2 = Math.imul(h2 ^ (h2 >>> 16), 2246822507) ^ Math.imul(h1 ^ (h1 >>> 13), 3266489909);
  return 4294967296 * (h2 & 2097151) + (h1 >>> 0);
}
