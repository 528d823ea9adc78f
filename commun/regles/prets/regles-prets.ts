// Toutes les règles des prêts sous un seul nom, que les écrans donnent à leurs gabarits :
// import * as reglesPrets from '@commun/regles/prets/regles-prets'
export * from './bilan.ts';
export * from './conditions.ts';
export * from './mois-prets.ts';
export * from './suivi.ts';
