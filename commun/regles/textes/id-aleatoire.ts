const SYMBOLES = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789';

function hasard(): number {
  if (!globalThis.crypto?.getRandomValues) return Math.random();
  const [tirage = 0] = crypto.getRandomValues(new Uint32Array(1));
  return tirage / 2 ** 32;
}

/** Id d'une fiche ou clé d'un envoi ; `source` donne un nombre de [0, 1[. */
export function idAleatoire(longueur = 20, source = hasard): string {
  return Array.from({ length: longueur }, () =>
    SYMBOLES.charAt(Math.floor(SYMBOLES.length * source())),
  ).join('');
}
