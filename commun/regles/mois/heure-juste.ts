// Un téléphone à la mauvaise date mettrait l'argent dans la mauvaise année : aujourd'hui se demande ici.
import { JOUR_MS } from './durees.ts';

/** Ce qui manque à l'horloge de l'appareil, et l'heure qu'elle donnait quand on l'a mesuré. */
export interface Ecart {
  ms: number;
  le: number;
}

let ecart: Ecart = { ms: 0, le: 0 };

export function corrigerHorloge(mesure: Ecart): void {
  ecart = mesure;
}

/** L'heure en millisecondes : celle de l'appareil, tant que le serveur ne l'a pas démentie. */
export function heureJuste(): number {
  const ici = Date.now();
  // Remise à l'heure depuis la mesure, l'horloge a fait un saut : elle n'a plus cet écart.
  return Math.abs(ici - ecart.le) < JOUR_MS ? ici + ecart.ms : ici;
}

export const dateJuste = (): Date => new Date(heureJuste());
