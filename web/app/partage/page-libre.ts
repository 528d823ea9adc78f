/** Quelqu'un peut la lire : l'application est à l'écran, et le verrou ne la cache pas. */
export function pageVue(): boolean {
  return !document.hidden && document.documentElement.style.visibility !== 'hidden';
}

/** La page se voit, et aucun dialogue ne la couvre. */
export function pageLibre(): boolean {
  return pageVue() && !document.querySelector('[aria-modal="true"]');
}
