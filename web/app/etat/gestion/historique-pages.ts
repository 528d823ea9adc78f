/*
 * Follows the router: each finished navigation updates the trail of earlier pages, then the
 * current page, and the return target is computed from that trail.
 */
import { computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { LIBELLES_SECTIONS, sectionDe, suiteHistorique } from '@commun/regles/groupe/pages-gestion';

/** La page ouverte, celles d'avant, et où mène la flèche de retour. */
export class HistoriquePages {
  private readonly router = inject(Router);

  private readonly _page = signal(sectionDe(this.router.url));
  readonly page = this._page.asReadonly();
  private readonly _histo = signal<readonly string[]>([]);
  /** La plus récente en dernier. */
  readonly histo = this._histo.asReadonly();
  readonly retour = computed(() => {
    const page = this.histo().at(-1) ?? 'menu';
    return { page, libelle: LIBELLES_SECTIONS[page] ?? 'Menu' };
  });

  constructor(racines: () => readonly string[]) {
    // Without an argument, takeUntilDestroyed needs an injection context, so build this class
    // inside one.
    this.router.events.pipe(takeUntilDestroyed()).subscribe((evenement) => {
      if (!(evenement instanceof NavigationEnd)) return;
      const page = sectionDe(evenement.urlAfterRedirects);
      // Must run before the page is set: `this.page()` still gives the page being left.
      this._histo.update((histo) => suiteHistorique(histo, this.page(), page, racines()));
      this._page.set(page);
    });
  }

  /**
   * An ordinary navigation: the trail changes only once NavigationEnd reaches the subscription
   * above.
   */
  revenir(): void {
    void this.router.navigateByUrl(`/g/${this.retour().page}`);
  }
}
