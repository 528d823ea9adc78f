import { bootstrapApplication } from '@angular/platform-browser';
import { configurationApp } from './app/configuration';
import { Racine } from './app/racine';

bootstrapApplication(Racine, configurationApp).catch((erreur: unknown) => console.error(erreur));
