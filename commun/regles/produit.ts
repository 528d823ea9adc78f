// Le produit et ses réglages de mise en ligne. La construction, le serveur et l'application les lisent ici.

export const NOM_PRODUIT = 'Wonsara';
export const SLOGAN = 'La caisse commune';

/** Adresse publique de l'application, sans barre à la fin : aperçu des liens, page hors ligne, coque native. */
export const ADRESSE_PRODUIT = 'http://localhost:4300';

/** Site public du produit, sans barre à la fin : il porte `/conditions` et `/confidentialite`. */
export const SITE_PUBLIC = ADRESSE_PRODUIT;

/** Domaine des adresses de connexion que l'application invente ; réservé, il ne reçoit aucun courrier. */
export const DOMAINE_INTERNE = 'connexion.wonsara.invalid';
