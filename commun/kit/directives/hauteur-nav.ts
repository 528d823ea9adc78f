/*
 * Publishes the bottom edge of the stuck header as a CSS variable on the root element. A
 * ResizeObserver on the host, and on the bar currently found, triggers each measurement; the
 * variable is removed on destroy.
 */
import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import { parImage } from './par-image';

// Les barres de l'en-tête de l'écran, et ce qu'un écran marque comme collé en haut.
const BARRES = [
  ':scope > * > :is(w-entete-gestion, w-entete-membre) :is(.w-entete, .w-entete-barre)',
  ':scope > * > [data-colle]',
].join();

/** Dit à la page, par `--hauteur-nav`, où finit l'en-tête collé en haut. */
@Directive({ selector: '[wHauteurNav]' })
export class HauteurNav {
  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly racine = document.documentElement;
  private barre: HTMLElement | undefined;
  private bas: number | undefined;

  constructor() {
    if (typeof ResizeObserver !== 'function') return;
    // `tailles` is declared on the next line, but the closure reads it only when it runs.
    const mesurer = parImage(() => this.mesurer(tailles));
    const tailles = new ResizeObserver(mesurer);
    tailles.observe(this.hote);
    inject(DestroyRef).onDestroy(() => {
      tailles.disconnect();
      this.racine.style.removeProperty('--hauteur-nav');
    });
  }

  private mesurer(tailles: ResizeObserver): void {
    const barre = [...this.hote.querySelectorAll<HTMLElement>(BARRES)].find(
      (element) =>
        element.offsetHeight > 0 && /sticky|fixed/.test(getComputedStyle(element).position),
    );
    // The observer follows the current bar, so a change in its own height is measured too.
    if (barre !== this.barre) {
      if (this.barre) tailles.unobserve(this.barre);
      if (barre) tailles.observe(barre);
      this.barre = barre;
    }
    const bas = barre ? Math.max(0, Math.round(basColle(barre))) : 0;
    // Skips the style write when the rounded value is unchanged.
    if (bas === this.bas) return;
    this.bas = bas;
    this.racine.style.setProperty('--hauteur-nav', `${bas}px`);
  }
}

function basColle(barre: HTMLElement): number {
  const { position, top } = getComputedStyle(barre);
  const cadre = barre.getBoundingClientRect();
  // A sticky bar's rectangle moves with scrolling until it sticks, so its stuck position is
  // computed: top 10 and height 56 give 66. A `top` of `auto` counts as 0.
  return position === 'fixed' ? cadre.bottom : (parseFloat(top) || 0) + cadre.height;
}
