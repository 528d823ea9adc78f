import { DestroyRef, inject } from '@angular/core';

let porteurs = 0;

/** Retient le défilement de la page ; rend la fonction qui le libère, une seule fois. */
export function bloquerDefilement(): () => void {
  if (typeof document === 'undefined') return () => undefined;
  const { classList, style, clientWidth } = document.documentElement;
  if (porteurs++ === 0) {
    // La page garde la place de sa barre de défilement : rien ne bouge sous le volet.
    style.setProperty('--w-barre', `${innerWidth - clientWidth}px`);
    classList.add('w-bloque');
  }
  let tenu = true;
  return () => {
    if (!tenu) return;
    tenu = false;
    if (--porteurs > 0) return;
    classList.remove('w-bloque');
    style.removeProperty('--w-barre');
  };
}

/** Retient le défilement de la page tant que le composant vit. À appeler pendant sa création. */
export function bloquerDefilementComposant(): void {
  inject(DestroyRef).onDestroy(bloquerDefilement());
}
