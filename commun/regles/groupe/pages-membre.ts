// Les pages de l'espace membre, et d'où l'on revient.

/** Celles que le menu ouvre. */
const DU_MENU: readonly string[] = ['commissions', 'paiements', 'groupe', 'prets', 'tontine'];

/** La page d'une adresse : ce qui suit `/m/` ; vide hors de l'espace membre. */
export function pageMembreDe(chemin: string): string {
  return /^\/m\/([a-z-]+)/.exec(chemin)?.[1] ?? '';
}

export interface RetourMembre {
  lien: string;
  libelle: string;
}

/** `null` sur une page par où l'on commence. */
export function retourMembreDe(page: string): RetourMembre | null {
  if (page === 'notifications') return { lien: '/m/accueil', libelle: 'Accueil' };
  return DU_MENU.includes(page) ? { lien: '/m/menu', libelle: 'Menu' } : null;
}
