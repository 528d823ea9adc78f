/** Un texte reçu, sur une ligne, sans les signes qui ouvriraient une balise, et pas plus long que prévu. */
export function texteBorne(valeur: unknown, longueur: number, interdits = /[<>]/g): string {
  const texte = typeof valeur === 'string' || typeof valeur === 'number' ? String(valeur) : '';
  return texte.replace(interdits, '').replace(/\s+/g, ' ').trim().slice(0, longueur);
}
