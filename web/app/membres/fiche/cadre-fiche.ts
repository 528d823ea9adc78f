/** Ce que le panneau prête à la fiche qu'il montre. */
export interface CadreFiche {
  /** Le compte montré ; rien pour un nouveau membre. */
  entree: () => string | null | undefined;
  /** Referme le panneau, même pendant un envoi. */
  fermer: () => void;
  /** Ouvre le formulaire, sur ce champ. */
  editer: (champ?: string) => void;
  /** Ouvre les cotisations du membre dans le panneau. */
  surCotiser?: (membreId: string) => void;
  /** Où chercher les champs. */
  hote?: HTMLElement;
}

export const SANS_CADRE: CadreFiche = {
  entree: () => null,
  fermer: () => undefined,
  editer: () => undefined,
};
