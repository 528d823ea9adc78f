/** Le titre de l'écran : où reprendre au clavier, et à voix haute, quand rien d'autre n'est désigné. */
export function allerAuTitre(): void {
  const titre = document.querySelector('h1');
  if (!titre) return;
  titre.tabIndex = -1;
  titre.focus({ preventScroll: true });
}
