import type { Methodes } from '../fonction.ts';

/** Le lieu de la connexion, montré dans la liste des appareils. */
export const lieu: Methodes = { GET: ({ lieu }) => lieu };
