/** Sur un téléphone, chaque réglage s'ouvre à la place du menu, sous ce titre. */
export const TITRES_REGLAGES = {
  infos: 'Infos du groupe',
  paiement: 'Paiement en ligne',
  whatsapp: 'WhatsApp',
  annee: 'Année des cotisations',
  natures: 'Natures des entrées',
  prets: 'Prêts aux membres',
  tuvo: 'Tuvo, le guide',
  suppression: 'Données du groupe',
} as const;

export type VueReglages = keyof typeof TITRES_REGLAGES;
