import { Injector, afterNextRender, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { allerAuTitre } from '@commun/kit/titre-page';
import { cheminSeul } from './chemins';

/** Un nouvel écran s'ouvre en haut, et se lit depuis son titre ; changer la requête ou l'ancre ne bouge rien. */
export function defilerEnHaut(): void {
  const injector = inject(Injector);
  let avant: string | undefined;
  inject(Router).events.subscribe((e) => {
    if (!(e instanceof NavigationEnd)) return;
    const chemin = cheminSeul(e.urlAfterRedirects);
    if (avant !== undefined && avant !== chemin) {
      scrollTo({ top: 0, left: 0, behavior: 'instant' });
      const venuDe = document.activeElement;
      afterNextRender(
        () => {
          // L'écran a pu choisir un champ, et un volet resté ouvert garde le sien.
          const libre = document.activeElement === venuDe && !venuDe?.closest('[role="dialog"]');
          if (libre && !document.querySelector('[aria-modal="true"]')) allerAuTitre();
        },
        { injector },
      );
    }
    avant = chemin;
  });
}
