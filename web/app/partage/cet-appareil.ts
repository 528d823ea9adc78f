// Ce que l'on sait de cet appareil sans rien demander à personne.
import { estInstallee } from '@commun/donnees/sessions-appareil';
import { CLES_STOCKAGE, ecrireJson, lireJson } from '@commun/donnees/stockage';
import type { AccesRapide } from '@commun/regles/acces/acces';
import type { EnvNotifs } from '@commun/regles/messages/invite-notifications';

/**
 * Reads the browser again on each call, so it needs a page: navigator and location must exist.
 */
export function infoAppareil(): EnvNotifs {
  const agent = navigator.userAgent;
  return {
    ios: /iPhone|iPad|iPod/.test(agent),
    android: /Android/i.test(agent),
    installee: estInstallee(),
    hote: location.host,
  };
}

export const lireAccesRapide = (): AccesRapide | null => lireJson<AccesRapide>(CLES_STOCKAGE.acces);

/**
 * The current time comes first in the object, so a « le » already present in champs replaces it.
 */
export function ecrireAccesRapide(champs: AccesRapide): void {
  ecrireJson(CLES_STOCKAGE.acces, { le: Date.now(), ...champs });
}
