// Combien le serveur accepte, à la fois ou d'une seule personne. Tout ce qui vient du réseau se mesure
// ici : sans borne, une demande arrête ou remplit le serveur pour tous les groupes. L'application reste
// loin de chacune ; `bornes.spec.ts` a une ligne pour chaque, `poids.spec.ts` et `poids-des-lots.spec.ts`
// ont celles qui comptent plusieurs envois, ou un travail.

/** Un nom de champ, une valeur cherchée, le nom d'un abonnement, en caractères. */
export const NOM_MAX = 200;
/**
 * Les conditions d'une liste : aucun écran n'en pose plus de deux. Chaque écriture se compare à celles de
 * toutes les listes suivies.
 */
export const FILTRES_MAX = 6;

/** Un document entier, en caractères ; une affiche en compte 700 000. */
export const DOCUMENT_MAX = 4 * 1024 * 1024;
/** Les participations d'un événement. */
export const PARTICIPATIONS_MAX = 10_000;
/**
 * Ce qu'un lot lit des listes qu'il complète ou vide, en éléments : une liste déjà complétée ne se relit
 * pas. Deux mille participations s'ajoutent dans un même lot à un événement qui en a autant.
 */
export const LISTES_LUES_MAX = 200_000;
/** Les documents qu'un lot touche, ensemble, en caractères : les icônes d'un groupe en pèsent six millions. */
export const TOUCHES_MAX = 16 * 1024 * 1024;
/** Les groupes d'un compte ; ceux qui sont supprimés ne comptent plus. */
export const GROUPES_MAX = 100;
/** Les fiches d'appareils d'une personne ; la plus ancienne laisse sa place. */
export const APPAREILS_MAX = 300;
/** Les noms que l'appareil d'une connexion se donne : un seul, tant que le navigateur garde ses données. */
export const NOMS_MAX = 300;

/** Une demande, en octets : un lot d'affiches et de logos en pèse quelques millions. */
export const CORPS_MAX = 16 * 1024 * 1024;
/**
 * Les valeurs qu'elle porte, à peu près : des millions de petites se lisent bien plus longtemps qu'une
 * image. Un événement et ses dix mille participations en comptent quatre-vingt mille.
 */
export const VALEURS_MAX = 200_000;
/** Celles qui ne portent ni image ni lot : un grand écran suit trente listes en dix mille octets. */
export const CORPS_DEMANDE_MAX = 256 * 1024;
/** Sans session valable. */
export const CORPS_INCONNU_MAX = 64 * 1024;
/** Sans session, la capture d'un paiement : 200 Ko d'image, écrits en base64. */
export const CORPS_PREUVE_MAX = 300 * 1024;

/**
 * Ce qui est en train d'arriver d'un compte, en octets : une mauvaise ligne laisse derrière elle des envois
 * que personne ne finira. Le plus ancien se coupe, jamais le nouveau. Puis de tous les comptes ensemble.
 */
export const RECU_MAX = 2 * CORPS_MAX;
export const RECU_TOTAL_MAX = 512 * 1024 * 1024;

/** Les flux ouverts d'un compte : un par onglet et par appareil. Le plus ancien laisse sa place. */
export const FLUX_MAX = 50;
/** Les flux ouverts à tous, ensemble : toute une ville partage parfois une adresse. */
export const FLUX_PUBLICS_MAX = 1000;
/**
 * Les listes et documents qu'un compte suit. Sur une mauvaise ligne, ses flux perdus restent ouverts un
 * quart d'heure : tous y tiennent avec leurs listes, et le plus ancien part avant qu'une liste se refuse.
 */
export const SUIVIS_MAX = 40 * FLUX_MAX;
/** Parmi elles, celles qui repartent entières à chaque changement : aucun écran n'en a. */
export const ENTIERES_MAX = 4;
/**
 * Ce qu'un flux attend qu'on lise, en octets : les listes d'un très grand groupe, envoyées d'un coup à
 * un téléphone lent, y tiennent deux fois. Puis tous les flux ensemble.
 */
export const NON_LU_MAX = 128 * 1024 * 1024;
export const NON_LU_TOTAL_MAX = 4 * NON_LU_MAX;

/** Les mots de passe hachés à la fois : il reste de quoi lire les fichiers. Puis ceux qui attendent. */
export const HACHAGES_MAX = 3;
export const HACHAGES_EN_ATTENTE_MAX = 500;
