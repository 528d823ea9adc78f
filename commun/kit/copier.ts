/** Met un texte dans le presse-papiers ; faux quand l'appareil ne le permet pas. */
export async function copier(texte: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(texte);
    return true;
  } catch {
    return false;
  }
}
