// La page d'essai du kit : chaque élément partagé, dans chacun de ses états.
// `npm run galerie` l'ouvre ; les parcours la vérifient. Elle n'entre jamais dans l'application.
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter } from '@angular/router';
import { Galerie } from './galerie';

bootstrapApplication(Galerie, {
  // Deux adresses : un chemin racine et un autre, pour les gestes de retour.
  providers: [provideRouter([{ path: '**', children: [] }])],
}).catch((erreur: unknown) => console.error(erreur));
