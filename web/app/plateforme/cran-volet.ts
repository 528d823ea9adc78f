// Où va un volet qu'on lâche : un de ses crans (des hauteurs en px), ou la sortie.

const ELAN = 0.55; // px par ms : au-delà, le geste compte plus que la distance
const COURSE_ELAN = 30;

/** Descendu de plus que cela sous son repos, un volet se ferme. */
export function seuilFermetureVolet(repos: number): number {
  return Math.min(Math.max(72, 0.18 * repos), 0.4 * repos);
}

/** `vitesse` est positive vers le bas. */
export function crantVolet(
  hauteur: number,
  depart: number,
  vitesse: number,
  niveaux: readonly number[],
): number | 'fermer' {
  const crans = [...niveaux].sort((a, b) => a - b);
  const repos = crans[0] ?? depart;
  const dessous = crans.filter((cran) => cran < depart - 1).at(-1);
  const dessus = crans.find((cran) => cran > depart + 1);

  if (vitesse > ELAN && depart - hauteur > COURSE_ELAN) return dessous ?? 'fermer';
  if (vitesse < -ELAN && hauteur - depart > COURSE_ELAN) return dessus ?? crans.at(-1) ?? repos;
  if (hauteur < repos - seuilFermetureVolet(repos)) return 'fermer';

  const ecart = (cran: number) => Math.abs(cran - hauteur);
  const proche = crans.reduce((a, b) => (ecart(b) < ecart(a) ? b : a), repos);
  if (Math.abs(proche - depart) > 1) return proche;
  // Un cran se quitte avant la moitié du chemin.
  const depasse = (cran: number) =>
    Math.abs(hauteur - depart) > Math.max(56, 0.15 * Math.abs(cran - depart));
  if (dessous !== undefined && hauteur < depart && depasse(dessous)) return dessous;
  if (dessus !== undefined && hauteur > depart && depasse(dessus)) return dessus;
  return proche;
}
