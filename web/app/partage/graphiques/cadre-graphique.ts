import { DestroyRef, ElementRef, type Signal, inject, signal } from '@angular/core';
import { echelleAxe, montantCourt } from '@commun/regles/argent/tableau-de-bord';

export interface Taille {
  largeur: number;
  hauteur: number;
}

/** La place de l'élément, en pixels, tant qu'il vit ; zéro quand il est caché. */
export function tailleSuivie(): Signal<Taille> {
  const taille = signal<Taille>({ largeur: 0, hauteur: 0 });
  const observateur = new ResizeObserver(([vu]) => {
    if (vu) taille.set({ largeur: vu.contentRect.width, hauteur: vu.contentRect.height });
  });
  observateur.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
  inject(DestroyRef).onDestroy(() => observateur.disconnect());
  return taille.asReadonly();
}

/** La place des montants de l'axe, écrits courts. */
const GAUCHE = 46;

export interface Marges {
  droite: number;
  haut: number;
  bas: number;
}

export interface CadreGraphique {
  /** La place des valeurs, sans les marges. */
  w: number;
  h: number;
  gauche: number;
  /** Où se pose une valeur nulle. */
  base: number;
  /** Hauteur d'une valeur au-dessus de la base. */
  haut: (valeur: number) => number;
  ticks: { montant: string; y: number }[];
}

/** L'échelle et ses traits, pour la plus grande valeur montrée ; rien quand la place manque. */
export function cadreGraphique(taille: Taille, marges: Marges, max: number): CadreGraphique | null {
  const w = taille.largeur - GAUCHE - marges.droite;
  const h = taille.hauteur - marges.haut - marges.bas;
  if (w <= 0 || h <= 0) return null;
  const base = marges.haut + h;
  const { haut: sommet, ticks } = echelleAxe(Math.max(1, max));
  const haut = (valeur: number) => (valeur / sommet) * h;
  return {
    w,
    h,
    base,
    haut,
    gauche: GAUCHE,
    // Au milieu d'un pixel, un trait d'un pixel reste net.
    ticks: ticks.map((valeur) => ({
      montant: montantCourt(valeur),
      y: Math.round(base - haut(valeur)) + 0.5,
    })),
  };
}
