import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { SwUpdate } from '@angular/service-worker';
import { rechargementVoulu } from '@commun/donnees/stockage';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';

const INTERVALLE_VERIF_VERSION = 300_000;
const RECHERCHE_MAX_MS = 15_000;
/** Tient lieu de version quand le travailleur de service ne peut plus servir la page. */
const IRRECUPERABLE = 'irrecuperable';

/** Les nouvelles versions de l'application, telles que le travailleur de service les annonce. */
@Injectable({ providedIn: 'root' })
export class VersionApp {
  private readonly maj = inject(SwUpdate, { optional: true });
  private readonly fin = inject(DestroyRef);

  private readonly _nouvelleVersion = signal(false);
  private readonly _majEnCours = signal(false);
  /** Une version est prête, et personne ne l'a remise à plus tard. */
  readonly nouvelleVersion = this._nouvelleVersion.asReadonly();
  readonly majEnCours = this._majEnCours.asReadonly();

  private versionServie: string | null = null;
  private versionIgnoree: string | null = null;
  private derniereVerif = 0;

  demarrer(): void {
    const { maj } = this;
    if (!maj?.isEnabled) return;
    maj.versionUpdates.pipe(takeUntilDestroyed(this.fin)).subscribe((e) => {
      if (e.type !== 'VERSION_READY') return;
      this.versionServie = e.latestVersion.hash;
      if (this.versionServie !== this.versionIgnoree) this._nouvelleVersion.set(true);
    });
    maj.unrecoverable.pipe(takeUntilDestroyed(this.fin)).subscribe(() => {
      this.versionServie = IRRECUPERABLE;
      this._nouvelleVersion.set(true);
    });
    document.addEventListener(
      'visibilitychange',
      () => {
        if (document.visibilityState === 'visible') this.verifierVersion();
      },
      { signal: jusquaLaFin(this.fin) },
    );
    this.verifierVersion(true);
  }

  /** Fait chercher une version ; celle qu'on trouve arrive par l'annonce du travailleur. */
  verifierVersion(force = false): void {
    if (!force && Date.now() - this.derniereVerif < INTERVALLE_VERIF_VERSION) return;
    this.interroger()?.catch(() => undefined);
  }

  /** Y a-t-il une nouvelle version ? Sans réponse en 15 s, non. */
  async chercherVersion(): Promise<boolean> {
    if (this.joignable() && this.versionServie) return true;
    let limite: ReturnType<typeof setTimeout> | undefined;
    const patience = new Promise<boolean>((finir) => {
      limite = setTimeout(() => finir(false), RECHERCHE_MAX_MS);
    });
    try {
      return await Promise.race([this.interroger() ?? false, patience]);
    } catch {
      return false;
    } finally {
      clearTimeout(limite);
    }
  }

  async mettreAJour(): Promise<void> {
    this._majEnCours.set(true);
    if (this.versionServie !== IRRECUPERABLE) {
      // Sans réponse du travailleur, le rechargement prend quand même la dernière version connue.
      await this.maj?.activateUpdate().catch(() => undefined);
    }
    rechargementVoulu();
    location.reload();
  }

  plusTard(): void {
    this.versionIgnoree = this.versionServie;
    this._nouvelleVersion.set(false);
  }

  private joignable(): boolean {
    return this.maj?.isEnabled === true && navigator.onLine !== false;
  }

  private interroger(): Promise<boolean> | undefined {
    if (!this.joignable()) return undefined;
    this.derniereVerif = Date.now();
    return this.maj?.checkForUpdate();
  }
}
