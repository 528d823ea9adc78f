// Ce qu'une mesure s'est promis, ce qu'elle trouve, et si c'est tenu.
import { availableParallelism, loadavg } from 'node:os';
import { formatNombre } from '../../commun/regles/argent/montants.ts';

/** « --a-blanc » : presque rien à mesurer, et rien à tenir ; il s'agit de savoir si la mesure tourne. */
export const aBlanc = process.argv.includes('--a-blanc');

/** De combien on ralentit le processeur, pour qu'il vaille celui d'un téléphone bon marché. */
export const RALENTI = aBlanc ? 1 : 4;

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
    if (!tenu && !aBlanc) process.exitCode = 1;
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
