/*
 * Watches whether the host sits at its sticky position and publishes that as classes, with its
 * height as a CSS variable. Scrolls and size changes both go through one measure grouped per
 * frame, which compares with the last state and writes only what changed. Inside a scrolling
 * container the height goes on that container; otherwise it goes on the root element.
 */
import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import { jusquaLaFin } from '../jusqua-la-fin';
import { parImage } from './par-image';

/** Des outils qui collent sous l'en-tête, et qui savent quand ils sont collés. */
@Directive({ selector: '[wOutilsColles]', host: { class: 'w-outils-colles' } })
export class OutilsColles {
  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly racine = document.documentElement;
  private conteneur: HTMLElement | null = null;
  private hauteur: number | undefined;
  private colle = false;

  constructor() {
    const mesurer = parImage(() => this.mesurer());
    // Scroll events of an inner element do not bubble; capture lets this one listener on the
    // document hear them too.
    document.addEventListener('scroll', mesurer, {
      capture: true,
      passive: true,
      signal: jusquaLaFin(),
    });
    const tailles = typeof ResizeObserver === 'function' ? new ResizeObserver(mesurer) : null;
    tailles?.observe(this.hote);
    mesurer();
    inject(DestroyRef).onDestroy(() => {
      tailles?.disconnect();
      (this.conteneur ?? this.racine).style.removeProperty('--hauteur-outils');
      // Ceux d'un volet laissent à la page la marque de ses propres outils.
      if (this.colle && !this.conteneur) this.racine.classList.remove('w-outils-colles-actif');
    });
  }

  private mesurer(): void {
    const conteneur = (this.conteneur = this.hote.closest('.w-aimant-conteneur'));
    const cadre = this.hote.getBoundingClientRect();
    // A top of "auto" parses to NaN and counts as 0.
    const arret = parseFloat(getComputedStyle(this.hote).top) || 0;
    const colle = conteneur
      ? conteneur.scrollTop > 0 && Math.abs(cadre.top - hautInterieur(conteneur) - arret) <= 1
      : scrollY > 0 && Math.abs(cadre.top - arret) <= 1;

    const hauteur = Math.round(cadre.height);
    if (hauteur !== this.hauteur) {
      this.hauteur = hauteur;
      // Au cadre qui défile : le focus qui remonte une liste s'arrête dessous.
      (conteneur ?? this.racine).style.setProperty('--hauteur-outils', `${hauteur}px`);
    }
    if (colle === this.colle) return;
    this.colle = colle;
    this.hote.classList.toggle('colle', colle);
    if (!conteneur) this.racine.classList.toggle('w-outils-colles-actif', colle);
  }
}

/**
 * The line where sticky content rests: a container at 100 with a 1px border and 16px of padding
 * gives 117. With a top of 0, the tools count as stuck from 116 to 118, once the container has
 * scrolled.
 */
function hautInterieur(conteneur: HTMLElement): number {
  const bord = conteneur.getBoundingClientRect().top + conteneur.clientTop;
  return bord + parseFloat(getComputedStyle(conteneur).paddingTop);
}
