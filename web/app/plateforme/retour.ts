/** Sur un chemin racine, un second retour dans ce délai quitte l'application. */
export const DELAI_QUITTER_MS = 2_000;
export const TEXTE_QUITTER = 'Refaites le geste retour pour quitter Wonsara';

/**
 * Le premier effet d'un retour : fermer ce qui est ouvert par-dessus l'écran. Un panneau se ferme
 * en annulant `wonsara:retour`, un dialogue à la touche Échap. Faux quand rien n'était ouvert.
 */
export function fermerOuvert(): boolean {
  if (!dispatchEvent(new Event('wonsara:retour', { cancelable: true }))) return true;
  if (!document.querySelector('[aria-modal="true"]')) return false;
  const touche = { key: 'Escape', code: 'Escape', bubbles: true, cancelable: true };
  document.dispatchEvent(new KeyboardEvent('keydown', touche));
  return true;
}
