import { ApplicationRef, inject } from '@angular/core';

/**
 * La touche Entrée n'envoie rien tant que le bouton du formulaire est éteint. Le dernier caractère
 * tapé l'allume, mais au dessin suivant : il se fait donc avant que le navigateur ne regarde.
 *
 * Tenue, elle ne touche qu'une fois : le clic se répéterait sur ce que le premier a fait apparaître.
 */
export function dessinerAvantEntree(): void {
  const application = inject(ApplicationRef);
  const surTouche = (touche: KeyboardEvent) => {
    if (touche.key !== 'Enter') return;
    if (touche.repeat && !(touche.target instanceof HTMLTextAreaElement)) touche.preventDefault();
    application.tick();
  };
  document.addEventListener('keydown', surTouche, { capture: true });
}
