/** Les chiffres d'un champ, au plus `max` ; le reste s'efface à mesure. Vide sans chiffre. */
export function chiffresTapes(champ: HTMLInputElement, max: number): string {
  const chiffres = champ.value.replace(/\D/g, '');
  const texte = chiffres && String(Math.min(Number(chiffres), max));
  if (champ.value !== texte) champ.value = texte;
  return texte;
}
