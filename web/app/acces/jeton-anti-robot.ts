import { computed, signal } from '@angular/core';

/** Ce que la page garde de la vérification anti-robot ; `w-turnstile` la montre. */
export class JetonAntiRobot {
  /** Clé du site, donnée par le serveur ; vide : aucune vérification. */
  readonly cleTurnstile = signal('');
  readonly jetonTurnstile = signal('');
  /** Chaque hausse fait recommencer la vérification. */
  readonly remiseTurnstile = signal(0);
  /** Le jeton se fait attendre : rien ne peut partir. */
  readonly verification = computed(() => !!this.cleTurnstile() && !this.jetonTurnstile());

  /** Le jeton, pour le corps d'une demande : il ne sert qu'une fois. */
  prendre(): { turnstile?: string } {
    const turnstile = this.jetonTurnstile();
    this.nouveauJetonTurnstile();
    return turnstile ? { turnstile } : {};
  }

  nouveauJetonTurnstile(): void {
    if (!this.cleTurnstile()) return;
    this.jetonTurnstile.set('');
    this.remiseTurnstile.update((n) => n + 1);
  }
}
