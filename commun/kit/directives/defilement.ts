import { DestroyRef, inject } from '@angular/core';

let porteurs = 0;

/** Retient le défilement de la page ; rend la fonction qui le libère, une seule fois. */
export function bloquerDefilement(): () => void {
  if (typeof document === 'undefined') return () => undefined;
  const { classList, clientWidth } = document.documentElement;
  // Pas une variable : la page entière en hériterait, et referait tous ses styles à chaque volet.
  const { style } = document.body;
  if (porteurs++ === 0) {
    // La page garde la place de sa barre de défilement : rien ne bouge sous le volet.
    const barre = innerWidth - clientWidth;
    if (barre > 0) style.paddingRight = `${barre}px`;
    classList.add('w-bloque');
  }
  let tenu = true;
  return () => {
    if (!tenu) return;
    tenu = false;
    if (--porteurs > 0) return;
    classList.remove('w-bloque');
    style.paddingRight = '';
  };
}

/** Retient le défilement de la page tant que le composant vit. À appeler pendant sa création. */
export function bloquerDefilementComposant(): void {
  inject(DestroyRef).onDestroy(bloquerDefilement());
}
