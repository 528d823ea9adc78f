/** « 1 membre », « 3 membres » */
export function pluriel(n: number, singulier: string, motPluriel = `${singulier}s`): string {
  // Joins a count to its noun; 0 and 1 keep the singular.
  return `${n} ${n > 1 ? motPluriel : singulier}`;
}
