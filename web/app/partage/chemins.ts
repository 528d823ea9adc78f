import type { Router } from '@angular/router';
import { CHEMINS_RACINE } from './depart';

/** Le chemin d'une adresse de l'application, sans requête ni ancre. */
export const cheminSeul = (url: string): string => url.split(/[?#]/, 1)[0] || '/';

/** L'adresse est-elle dans l'espace de gestion ou celui des membres ? */
export const dansUnEspace = (url: string): boolean => /^\/[gm](?=[/?#]|$)/.test(url);

export const surCheminRacine = (url: string): boolean =>
  (CHEMINS_RACINE as readonly string[]).includes(cheminSeul(url));

/** Adresse de l'écran montré ; lue dans un calcul, elle le refait à chaque navigation finie. */
export const adresseCourante = (routeur: Router): string =>
  String(routeur.lastSuccessfulNavigation()?.finalUrl ?? '/');
