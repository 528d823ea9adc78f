/**
 * Ce que ce serveur sait faire de plus que ce que l'application attend de tous. Il le dit en ouvrant le
 * flux (`pret`), et l'application ne demande rien de cela à qui ne l'a pas dit : `ClientDonnees.sait`.
 */
export const SAVOIRS = [
  'abonner-ensemble',
  'reprendre-paiement',
  'retirer-paiement',
  'meme-argent',
  // Qui monte en responsabilité repart à neuf, par le contact confirmé.
  'nommer-a-neuf',
  // Un numéro confirmé par erreur se reprend à qui le tient.
  'reprendre-numero',
] as const;
export type Savoir = (typeof SAVOIRS)[number];
