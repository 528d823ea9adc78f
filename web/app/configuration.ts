import { type ApplicationConfig } from '@angular/core';
import { provideRouter } from '@angular/router';
import { ROUTES } from './routes';

export const configurationApp: ApplicationConfig = { providers: [provideRouter(ROUTES)] };
