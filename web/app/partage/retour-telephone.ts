import { ElementRef, effect, inject } from '@angular/core';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';
import { nombreModales } from '@commun/kit/modale';

/**
 * Une page en plusieurs étapes : tant que `avancee`, le retour du téléphone fait comme le bouton
 * « Retour » de la page, au lieu de la quitter avec ce qui est tapé. À appeler dans son constructeur.
 */
export function retourTelephone(avancee: () => boolean, reculer: () => void): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // La navigation lit cette marque pour savoir qu'un retour a encore quelque chose à défaire ici.
  effect(() => page.toggleAttribute('data-recule', avancee()));
  const surRetour = (retour: Event) => {
    if (retour.defaultPrevented || nombreModales() || !avancee()) return;
    retour.preventDefault();
    reculer();
  };
  addEventListener('wonsara:retour', surRetour, { signal: jusquaLaFin() });
}
