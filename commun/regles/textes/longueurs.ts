// Combien de signes tient ce qui se tape librement : la même limite dans le champ et chez le serveur.

/** Le nom d'un événement, d'une commission, d'une catégorie. */
export const LONGUEUR_NOM = 160;
/** Le motif d'une dépense. */
export const LONGUEUR_MOTIF_DEPENSE = 200;
