// Combien le serveur accepte, à la fois ou d'une seule personne. Tout ce qui vient du réseau se mesure
// ici : sans borne, une demande arrête ou remplit le serveur pour tous les groupes. L'application reste
// loin de chacune ; `bornes.spec.ts` a une ligne pour chaque.

/** Un nom de champ, une valeur cherchée, le nom d'un abonnement, en caractères. */
export const NOM_MAX = 200;

/** Un document entier, en caractères ; une affiche en compte 700 000. */
export const DOCUMENT_MAX = 4 * 1024 * 1024;
/** Les participations d'un événement. */
export const PARTICIPATIONS_MAX = 10_000;
/** Les groupes d'un compte ; ceux qui sont supprimés ne comptent plus. */
export const GROUPES_MAX = 100;
/** Les fiches d'appareils d'une personne ; la plus ancienne laisse sa place. */
export const APPAREILS_MAX = 300;

/** Une demande, en octets : un lot d'affiches et de logos en pèse quelques millions. */
export const CORPS_MAX = 16 * 1024 * 1024;
/** Sans session valable. */
export const CORPS_INCONNU_MAX = 64 * 1024;
/** Sans session, la capture d'un paiement : 200 Ko d'image, écrits en base64. */
export const CORPS_PREUVE_MAX = 300 * 1024;
