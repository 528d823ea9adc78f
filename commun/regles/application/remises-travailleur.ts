// Les caches par où le travailleur de service remet des choses à l'application, qui les efface après lecture.

/** La dernière image partagée vers l'application ; son nom est dans l'en-tête `X-Nom`. */
export const CACHE_PARTAGE = 'wonsara-partage';
export const ENTREE_PARTAGE = '/partage-preuve/capture';

/** Le dernier bouton de notification touché : un `Geste`, en JSON. */
export const CACHE_GESTE = 'wonsara-geste';
export const ENTREE_GESTE = '/__geste';

export interface Geste {
  action: string;
  /** L'adresse ouverte. */
  url: string;
  /** Quand, en millisecondes. */
  t: number;
}
