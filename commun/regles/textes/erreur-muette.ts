/** Le texte d'une erreur que rien n'explique, comme celle d'un relais en panne : une phrase la remplace. */
export const ERREUR_MUETTE = 'Erreur';
