export type Rvb = [rouge: number, vert: number, bleu: number];

const COULEUR = /^rgba?\(\s*([\d.]+),\s*([\d.]+),\s*([\d.]+)(?:,\s*([\d.]+))?\s*\)$/;

/** Une couleur calculée par le navigateur, en rgb ou rgba ; `null` pour toute autre écriture. */
export function lireCouleur(texte: string): { rvb: Rvb; alpha: number } | null {
  const nombres = COULEUR.exec(texte.trim());
  if (!nombres) return null;
  const [, r, v, b, alpha = '1'] = nombres;
  return { rvb: [Number(r), Number(v), Number(b)], alpha: Number(alpha) };
}

/** Clarté perçue, de 0 (noir) à 1 (blanc). */
export function clarte([r, v, b]: Rvb): number {
  return (0.2126 * r + 0.7152 * v + 0.0722 * b) / 255;
}
