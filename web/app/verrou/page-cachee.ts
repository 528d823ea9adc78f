// Toute la page se cache par sa visibilité : elle garde sa mise en place, rien n'y prend le focus ni
// ne se lit à voix haute, et le verrou, qui règle la sienne, reste montré.
import { sansAnimation } from '@commun/kit/directives/mouvement';

const racine = document.documentElement;
/** Où la personne en était : caché, un champ perd le focus, tôt ou tard selon le navigateur. */
let venuDe: Element | null = null;

export function cacherPage(): void {
  if (racine.style.visibility !== 'hidden') venuDe = document.activeElement;
  changerVisibilite('hidden');
}

/** Un champ caché garderait les chiffres tapés pour le verrou. */
export function retirerFocus(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}

export function montrerPage(): void {
  changerVisibilite('');
  if (venuDe instanceof HTMLElement) venuDe.focus({ preventScroll: true });
  venuDe = null;
}

/** Sans animation, tout change pourtant en un centième de milliseconde : une image de trop. */
function changerVisibilite(visibilite: string): void {
  if (racine.style.visibility === visibilite) return;
  const daffilee = sansAnimation();
  if (daffilee) racine.classList.add('w-sans-transition');
  racine.style.visibility = visibilite;
  if (!daffilee) return;
  // Mesurer applique le style à toute la page avant de rendre les transitions.
  void racine.offsetHeight;
  racine.classList.remove('w-sans-transition');
}
