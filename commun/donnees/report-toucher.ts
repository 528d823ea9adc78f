const REPRISE_APRES_LEVER_MS = 150;
const APPUI_OUBLIE_MS = 10_000;
const REGARDER_MS = 120;

/**
 * Retient les mises à jour des listes tant qu'un doigt est posé : une ligne qui bouge
 * sous le doigt ferait toucher la voisine. La dernière mise à jour de chaque liste suffit.
 */
export class ReportPendantToucher {
  private readonly retenues = new Map<object, () => void>();
  private minuteur: ReturnType<typeof setTimeout> | undefined;
  private appuiLe: number | null = null;
  private leveLe = -Infinity;
  private ecoute: AbortController | undefined;

  /** Applique maintenant, ou quand le doigt sera levé ; `cle` est la valeur mise à jour. */
  differer(cle: object, appliquer: () => void): void {
    this.surveiller();
    if (!this.retenues.size && !this.occupe()) {
      appliquer();
      return;
    }
    this.retenues.set(cle, appliquer);
    this.minuteur ??= setTimeout(() => this.regarder(), REGARDER_MS);
  }

  oublier(cle: object): void {
    this.retenues.delete(cle);
  }

  fermer(): void {
    this.ecoute?.abort();
    clearTimeout(this.minuteur);
    this.retenues.clear();
  }

  private regarder(): void {
    this.minuteur = undefined;
    if (this.occupe()) {
      this.minuteur = setTimeout(() => this.regarder(), REGARDER_MS);
      return;
    }
    const retenues = [...this.retenues.values()];
    this.retenues.clear();
    for (const appliquer of retenues) appliquer();
  }

  private occupe(): boolean {
    const maintenant = performance.now();
    // Un appui sans fin est un doigt dont le navigateur n'a pas annoncé le lever.
    if (this.appuiLe !== null && maintenant - this.appuiLe > APPUI_OUBLIE_MS) this.appuiLe = null;
    return this.appuiLe !== null || maintenant - this.leveLe < REPRISE_APRES_LEVER_MS;
  }

  private surveiller(): void {
    if (this.ecoute) return;
    this.ecoute = new AbortController();
    const options = { capture: true, passive: true, signal: this.ecoute.signal };
    const lever = () => {
      this.appuiLe = null;
      this.leveLe = performance.now();
    };
    document.addEventListener('pointerdown', () => (this.appuiLe = performance.now()), options);
    document.addEventListener('pointerup', lever, options);
    document.addEventListener('pointercancel', lever, options);
  }
}
