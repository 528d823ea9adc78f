import type { EtapeTuvo } from '../../guide/pages-tuvo';

/** Les éléments de ce sélecteur que la personne a devant elle. */
function visibles(selecteur: string): HTMLElement[] {
  return Array.from(document.querySelectorAll<HTMLElement>(selecteur)).filter((element) => {
    const { width, height } = element.getBoundingClientRect();
    return width > 0 && height > 0 && getComputedStyle(element).visibility !== 'hidden';
  });
}

/**
 * L'élément que montre une étape, marqué `data-tuvo="<cible>"`. Sous un dialogue, la page ne se
 * montre pas : seul compte ce qu'il contient, celui du dessus d'abord.
 */
export function trouverCible(cible: string): HTMLElement | null {
  const candidats = visibles('[data-tuvo]').filter((e) => e.dataset['tuvo'] === cible);
  const dialogues = visibles('[aria-modal="true"]').filter(
    (dialogue) => !dialogue.closest('w-tuvo-visite, w-tuvo-fiche'),
  );
  if (!dialogues.length) return candidats[0] ?? null;
  for (const dialogue of dialogues.reverse()) {
    const dedans = candidats.find((candidat) => dialogue.contains(candidat));
    if (dedans) return dedans;
  }
  return null;
}

/** Un volet, ou une rangée qui défile sous le doigt, cache un bout de cet élément. */
export function estCoupe(element: HTMLElement): boolean {
  const boite = element.getBoundingClientRect();
  for (let autour = element.parentElement; autour; autour = autour.parentElement) {
    if (!/auto|scroll/.test(getComputedStyle(autour).overflow)) continue;
    const { top, right, bottom, left } = autour.getBoundingClientRect();
    const dedans = boite.top >= top && boite.bottom <= bottom;
    if (!dedans || boite.left < left || boite.right > right) return true;
  }
  return false;
}

/** Les étapes dont l'élément est à l'écran en ce moment. */
export const etapesVisibles = (etapes: readonly EtapeTuvo[]): EtapeTuvo[] =>
  etapes.filter(({ cible }) => trouverCible(cible));
