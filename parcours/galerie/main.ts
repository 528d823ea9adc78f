// La page d'essai du kit : chaque élément partagé, dans chacun de ses états.
// `npm run galerie` l'ouvre ; les parcours la vérifient. Elle n'entre jamais dans l'application.
import { bootstrapApplication } from '@angular/platform-browser';
import { Component, inject, provideAppInitializer } from '@angular/core';
import { RouterOutlet, provideRouter, withComponentInputBinding } from '@angular/router';
import { soignerTypographie } from '@commun/kit/typographie';
import { glisserVolets } from '../../web/app/plateforme/glisser-volets';
import { NavigationRetour } from '../../web/app/plateforme/navigation-retour';
import { Ecran } from './ecran';
import { Galerie } from './galerie';

@Component({ selector: 'app-racine', imports: [RouterOutlet], template: '<router-outlet />' })
class Racine {}

bootstrapApplication(Racine, {
  providers: [
    provideRouter(
      [
        { path: 'ecran', component: Ecran },
        // Toute autre adresse : le geste retour ne fait pas la même chose sur « / » et ailleurs.
        { path: '**', component: Galerie },
      ],
      withComponentInputBinding(),
    ),
    // Ce que la racine de l'application installe pour tous les écrans.
    provideAppInitializer(() => {
      soignerTypographie();
      glisserVolets();
      inject(NavigationRetour).brancher();
    }),
  ],
}).catch((erreur: unknown) => console.error(erreur));
