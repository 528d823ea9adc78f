import { DestroyRef, inject } from '@angular/core';

let porteurs = 0;

/** Retient le défilement de la page ; rend la fonction qui le libère, une seule fois. */
export function bloquerDefilement(): () => void {
  if (typeof document === 'undefined') return () => undefined;
  const { classList } = document.documentElement;
  if (porteurs++ === 0) classList.add('w-bloque');
  let tenu = true;
  return () => {
    if (!tenu) return;
    tenu = false;
    if (--porteurs === 0) classList.remove('w-bloque');
  };
}

/** Retient le défilement de la page tant que le composant vit. À appeler pendant sa création. */
export function bloquerDefilementComposant(): void {
  inject(DestroyRef).onDestroy(bloquerDefilement());
}
