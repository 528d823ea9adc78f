/**
 * Une adresse venue d'ailleurs (un serveur, un réglage) que l'application peut ouvrir : en https, ou
 * sur sa propre origine. `null` pour toute autre, comme « javascript: ».
 */
export function adresseSure(adresse: unknown, origine?: string): string | null {
  if (typeof adresse !== 'string') return null;
  try {
    const url = new URL(adresse, origine);
    // Une origine « null » est celle d'une adresse sans site, comme « data: ».
    const sienne = origine !== undefined && url.origin !== 'null' && url.origin === origine;
    return url.protocol === 'https:' || sienne ? url.href : null;
  } catch {
    return null;
  }
}
