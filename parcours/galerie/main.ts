// La page d'essai du kit : chaque élément partagé, dans chacun de ses états.
// `npm run galerie` l'ouvre ; les parcours la vérifient. Elle n'entre jamais dans l'application.
import { bootstrapApplication } from '@angular/platform-browser';
import { inject, provideAppInitializer } from '@angular/core';
import { provideRouter } from '@angular/router';
import { glisserVolets } from '../../web/app/plateforme/glisser-volets';
import { NavigationRetour } from '../../web/app/plateforme/navigation-retour';
import { Galerie } from './galerie';

bootstrapApplication(Galerie, {
  providers: [
    // Toute adresse l'ouvre : le geste retour ne fait pas la même chose sur « / » et ailleurs.
    provideRouter([{ path: '**', children: [] }]),
    // Ce que la racine de l'application installe pour tous les écrans.
    provideAppInitializer(() => {
      glisserVolets();
      inject(NavigationRetour).brancher();
    }),
  ],
}).catch((erreur: unknown) => console.error(erreur));
