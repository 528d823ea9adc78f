/** Clé d'un lien de réinitialisation : deux parties séparées par un point. */
export function cleReinitValide(cle: string | null | undefined): boolean {
  return /^[\w-]{6,64}\.[\w-]{16,128}$/.test(cle ?? '');
}

/** Id d'un rappel, tel que les notifications le mettent dans leur lien. */
export function idRappelValide(id: string | null | undefined): boolean {
  return /^[\w-]{6,64}$/.test(id ?? '');
}

/** L'écran que demande un lien de départ, s'il en demande un. */
export function cheminDeDepart(
  requete: Record<string, string | undefined>,
  fragment: string | null,
): string | null {
  const { reinit, rappel, oubli } = requete;
  if (reinit && cleReinitValide(reinit)) return `/reinit/${encodeURIComponent(reinit)}`;
  if (rappel && idRappelValide(rappel)) return `/rappel/${encodeURIComponent(rappel)}`;
  if (fragment === 'inscription') return '/inscription';
  if (oubli) return '/oubli';
  return null;
}

/** Sur ces chemins, le retour propose de quitter l'application au lieu de reculer. */
export const CHEMINS_RACINE = ['/', '/connexion', '/m', '/m/accueil', '/g', '/g/accueil'] as const;
