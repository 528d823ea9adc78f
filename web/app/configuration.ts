/*
 * Gathers the providers the whole application starts with: error handling, start-up work, routing,
 * style retention, the server address and the service worker. The array is built once, when this
 * module loads, so the choice of router and the service worker switch are fixed for the life of
 * the page.
 */
import { type ApplicationConfig, ErrorHandler, inject, provideAppInitializer } from '@angular/core';
import {
  RouteReuseStrategy,
  provideRouter,
  withComponentInputBinding,
  withViewTransitions,
} from '@angular/router';
import { REMOVE_STYLES_ON_COMPONENT_DESTROY } from '@angular/platform-browser';
import { provideServiceWorker } from '@angular/service-worker';
import { ADRESSE_SERVEUR } from '@commun/donnees/client-donnees';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { SurveillanceErreurs } from '@commun/donnees/surveillance-erreurs';
import { garderLesNombres } from '@commun/kit/champs-nombre';
import { soignerTypographie } from '@commun/kit/typographie';
import { defilerEnHaut } from './partage/defilement';
import { surveillerTransition } from './partage/transitions';
import { estAppareilTactile, swActif } from './plateforme/appareil';
import { GestionnaireErreurs } from './plateforme/gestionnaire-erreurs';
import { PagesGardees } from './plateforme/ouvrir-de-neuf';
import { dessinerAvantEntree } from './plateforme/touche-entree';
import { ROUTES } from './routes';

/**
 * Start-up functions run in an injection context, which is why inject() works inside them. The
 * router gets view transitions on non-touch devices alone; both variants bind route parameters to
 * component inputs. useExisting makes the router share the PagesGardees instance that other code
 * injects, where useClass would create a second one with its own state. The service worker
 * registers when the application becomes stable, or after 30 seconds if it has not by then.
 */
export const configurationApp: ApplicationConfig = {
  providers: [
    { provide: ErrorHandler, useClass: GestionnaireErreurs },
    provideAppInitializer(() => inject(SurveillanceErreurs).demarrer()),
    provideAppInitializer(soignerTypographie),
    provideAppInitializer(dessinerAvantEntree),
    provideAppInitializer(garderLesNombres),
    // Au doigt, la page glisse déjà sous la main : pas de transition entre les écrans.
    estAppareilTactile()
      ? provideRouter(ROUTES, withComponentInputBinding())
      : provideRouter(
          ROUTES,
          withComponentInputBinding(),
          withViewTransitions({ onViewTransitionCreated: surveillerTransition }),
        ),
    // Chaque volet refermé emporterait ses styles, et les remettrait, pour toute la page, en se rouvrant.
    { provide: REMOVE_STYLES_ON_COMPONENT_DESTROY, useValue: false },
    { provide: RouteReuseStrategy, useExisting: PagesGardees },
    provideAppInitializer(() => defilerEnHaut()),
    { provide: ADRESSE_SERVEUR, useFactory: adresseServeur },
    // Une fois l'application posée, pour ne pas lui disputer le réseau.
    provideServiceWorker('sw.js', {
      enabled: swActif(),
      registrationStrategy: 'registerWhenStable:30000',
    }),
  ],
};
