// Ce qu'une mesure s'est promis, ce qu'elle trouve, et si c'est tenu.
import { availableParallelism, loadavg } from 'node:os';
import { formatNombre } from '../../commun/regles/argent/montants.ts';

/** « --essai » : avec presque rien à mesurer, il s'agit de savoir si la mesure tourne. */
export const essai = process.argv.includes('--essai');

export interface Promesse {
  mesure: number;
  promis: number;
  unite: string;
  /** Il en faut au moins autant, au lieu d'au plus. */
  auMoins?: boolean;
}

/** Une ligne par promesse ; une seule manquée fait échouer la mesure. */
export function tenir(promesses: Record<string, Promesse>): void {
  const lignes = Object.entries(promesses).map(([quoi, { mesure, promis, unite, auMoins }]) => {
    const tenu = auMoins ? mesure >= promis : mesure <= promis;
    const valeur = (nombre: number) => `${formatNombre(Math.round(nombre))} ${unite}`;
    if (!tenu && !essai) process.exitCode = 1;
    return [
      quoi,
      {
        mesure: valeur(mesure),
        promis: `${auMoins ? 'au moins' : 'au plus'} ${valeur(promis)}`,
        tenu: tenu ? 'oui' : 'NON',
      },
    ] as const;
  });
  console.table(Object.fromEntries(lignes));
  if (process.exitCode && loadavg()[0]! > availableParallelism()) {
    console.warn('La machine faisait trop d’autres choses : à refaire au calme.');
  }
}
