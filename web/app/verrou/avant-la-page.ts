import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';

/**
 * Écoute la fenêtre avant tout le reste de la page, tant que le composant vit. À appeler pendant sa
 * création.
 */
export function ecouterAvantLaPage<N extends string>(
  nom: N,
  surEvenement: (e: N extends keyof WindowEventMap ? WindowEventMap[N] : Event) => void,
): void {
  addEventListener(nom, surEvenement as EventListener, { capture: true, signal: jusquaLaFin() });
}
