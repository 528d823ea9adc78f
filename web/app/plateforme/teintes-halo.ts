import { type Rvb, clarte, lireCouleur } from './couleurs';

/** Les fonds des boutons d'or ; leur halo fonce vers l'or du contour. */
const FONDS_OR = ['217,163,34', '233,185,73', '224,174,56', '247,215,116'];
const ENCRE: Rvb = [20, 63, 46];
const PRESQUE_INVISIBLE = 0.2;

export interface Teintes {
  survol: string;
  appui: string;
}

export const estTransparent = (fond: string): boolean =>
  (lireCouleur(fond)?.alpha ?? 0) < PRESQUE_INVISIBLE;

/** Les deux teintes du halo d'un bouton, d'après son fond et son texte tels que calculés. */
export function teintesHalo(fond: string, texte: string): Teintes {
  const lu = lireCouleur(fond);
  if (lu && FONDS_OR.includes(lu.rvb.join(','))) {
    return { survol: 'rgb(217, 163, 34)', appui: 'rgb(200, 150, 42)' };
  }
  if (!lu || estTransparent(fond)) {
    const encre = lireCouleur(texte)?.rvb ?? ENCRE;
    return { survol: rgba(encre, 0.12), appui: rgba(encre, 0.22) };
  }
  const clair = clarte(lu.rvb) > 0.55;
  const alpha = Math.max(lu.alpha, 0.9);
  const vers = (fonce: number, eclairci: number) =>
    rgba(lu.rvb.map((c) => Math.round(clair ? c * fonce : c + (255 - c) * eclairci)) as Rvb, alpha);
  return { survol: vers(0.88, 0.16), appui: vers(0.78, 0.3) };
}

const rgba = (rvb: Rvb, alpha: number): string => `rgba(${rvb.join(', ')}, ${alpha})`;
