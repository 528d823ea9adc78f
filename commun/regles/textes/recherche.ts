// Chercher dans une liste : la casse, les accents et l'ordre des mots ne comptent pas.

/** Texte comparable : sans accents, en minuscules, sans blancs autour ; les téléphones tapent « N’Diaye ». */
export function normaliserRecherche(texte: string | number | null | undefined): string {
  return String(texte ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[’‘ʼ]/g, "'")
    .toLowerCase()
    .trim();
}

/** Tous les mots cherchés sont dans le texte, sans égard aux accents ni à la casse. */
export function correspondRecherche(texte: string, recherche: string): boolean {
  const dans = normaliserRecherche(texte);
  return normaliserRecherche(recherche)
    .split(/\s+/)
    .every((mot) => dans.includes(mot));
}

export { correspondRecherche as contientMots };
