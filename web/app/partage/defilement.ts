import { inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { cheminSeul } from './chemins';

/** Un nouvel écran s'ouvre en haut ; changer la requête ou l'ancre ne bouge rien. */
export function defilerEnHaut(): void {
  let avant: string | undefined;
  inject(Router).events.subscribe((e) => {
    if (!(e instanceof NavigationEnd)) return;
    const chemin = cheminSeul(e.urlAfterRedirects);
    if (avant !== undefined && avant !== chemin) {
      scrollTo({ top: 0, left: 0, behavior: 'instant' });
    }
    avant = chemin;
  });
}
