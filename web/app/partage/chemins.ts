import type { Router } from '@angular/router';
import { CHEMINS_RACINE } from './depart';

/** Le chemin d'une adresse de l'application, sans requête ni ancre. */
export const cheminSeul = (url: string): string => url.split(/[?#]/, 1)[0] || '/';

/** L'espace du rôle : les membres ont le leur, tous les autres gèrent. */
export const espaceDe = (role: string): string => (role === 'membre' ? '/m' : '/g');

/** L'adresse est-elle dans l'espace de gestion ou celui des membres ? */
export const dansUnEspace = (url: string): boolean => /^\/[gm](?=[/?#]|$)/.test(url);

export const surCheminRacine = (url: string): boolean =>
  (CHEMINS_RACINE as readonly string[]).includes(cheminSeul(url));

/** Adresse de l'écran montré ; lue dans un calcul, elle le refait à chaque navigation finie. */
export const adresseCourante = (routeur: Router): string =>
  String(routeur.lastSuccessfulNavigation()?.finalUrl ?? '/');

/** `URL.parse` manque aux téléphones un peu anciens. */
export function lireAdresse(url: string, base?: string): URL | null {
  try {
    return new URL(url, base);
  } catch {
    return null;
  }
}

/**
 * Un chemin reçu d'ailleurs, ou « / » s'il sortirait de l'application : le navigateur lit « /\hote »
 * comme « //hote », et seule l'adresse complète le dit.
 */
export function cheminDuSite(chemin: string, origine: string): string {
  const url = chemin.startsWith('/') ? lireAdresse(chemin, origine) : null;
  return url?.origin === origine ? url.pathname + url.search + url.hash : '/';
}
