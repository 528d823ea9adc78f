// Les noms des fichiers que l'application remet : sans accent, pour passer partout.

/** « Groupe d'été » → « Groupe-d-ete ». */
export function pourNomDeFichier(texte: string): string {
  return texte
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^A-Za-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}
