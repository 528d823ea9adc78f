/** La page se voit : aucun dialogue ne la couvre, et le verrou ne la cache pas. */
export function pageLibre(): boolean {
  const { visibility } = document.documentElement.style;
  return visibility !== 'hidden' && !document.querySelector('[aria-modal="true"]');
}
