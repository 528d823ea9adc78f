import { ApplicationRef, inject } from '@angular/core';

/**
 * La touche Entrée n'envoie rien tant que le bouton du formulaire est éteint. Le dernier caractère
 * tapé l'allume, mais au dessin suivant : il se fait donc avant que le navigateur ne regarde.
 */
export function dessinerAvantEntree(): void {
  const application = inject(ApplicationRef);
  const dessiner = ({ key }: KeyboardEvent) => {
    if (key === 'Enter') application.tick();
  };
  document.addEventListener('keydown', dessiner, { capture: true });
}
