// Combien le serveur accepte, à la fois ou d'une seule personne. Tout ce qui vient du réseau se mesure
// ici : sans borne, une demande arrête ou remplit le serveur pour tous les groupes. L'application reste
// loin de chacune ; `bornes.spec.ts` a une ligne pour chaque.

/** Un nom de champ, une valeur cherchée, le nom d'un abonnement, en caractères. */
export const NOM_MAX = 200;
