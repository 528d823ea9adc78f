/** Début des phrases d'un fichier qui dépasse une borne : l'atelier les dit, la page les complète. */
export const TROP = 'Fichier trop';
