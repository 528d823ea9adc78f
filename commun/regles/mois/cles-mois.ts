// Un mois s'écrit AAAA-MM : l'ordre des textes est celui du calendrier.

import { dateJuste } from './heure-juste.ts';

const CLE_MOIS = /^\d{4}-(0[1-9]|1[0-2])$/;

export function estCleMois(valeur: unknown): valeur is string {
  return typeof valeur === 'string' && CLE_MOIS.test(valeur);
}

/** Le mois d'une date, à l'heure locale. */
export function moisCle(date = dateJuste()): string {
  return ecrire(date.getFullYear() * 12 + date.getMonth());
}

/** Le mois situé `n` mois plus tard, ou plus tôt ; la clé doit être valide. */
export function decalerCleMois(cle: string, n: number): string {
  return ecrire(Number(cle.slice(0, 4)) * 12 + Number(cle.slice(5)) - 1 + n);
}

function ecrire(rang: number): string {
  const annee = Math.floor(rang / 12);
  return `${String(annee).padStart(4, '0')}-${String(rang - annee * 12 + 1).padStart(2, '0')}`;
}
