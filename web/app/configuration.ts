import { type ApplicationConfig, provideAppInitializer } from '@angular/core';
import { provideRouter, withComponentInputBinding, withViewTransitions } from '@angular/router';
import { ADRESSE_SERVEUR } from '@commun/donnees/client-donnees';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { defilerEnHaut } from './partage/defilement';
import { surveillerTransition } from './partage/transitions';
import { estAppareilTactile } from './plateforme/appareil';
import { ROUTES } from './routes';

export const configurationApp: ApplicationConfig = {
  providers: [
    // Au doigt, la page glisse déjà sous la main : pas de transition entre les écrans.
    estAppareilTactile()
      ? provideRouter(ROUTES, withComponentInputBinding())
      : provideRouter(
          ROUTES,
          withComponentInputBinding(),
          withViewTransitions({ onViewTransitionCreated: surveillerTransition }),
        ),
    provideAppInitializer(() => defilerEnHaut()),
    { provide: ADRESSE_SERVEUR, useFactory: adresseServeur },
  ],
};
