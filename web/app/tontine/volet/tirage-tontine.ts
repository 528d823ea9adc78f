import { DestroyRef, inject, signal } from '@angular/core';
import { sansAnimation } from '@commun/kit/directives/mouvement';

const NOM_MS = 90;
/** Le temps que tout le monde voie les noms défiler. */
const DEFILEMENT_MS = 1_500;
const RESULTAT_MS = 2_400;

interface TirageVu {
  mois: string;
  nom: string;
  /** Le sort est tombé sur ce nom. */
  fini: boolean;
}

/** Les noms défilent pendant que le serveur tire au sort, puis s'arrêtent sur celui qu'il donne. */
export class TirageTontine {
  private readonly _vu = signal<TirageVu | null>(null);
  readonly vu = this._vu.asReadonly();

  private debut = 0;
  private defilement: ReturnType<typeof setInterval> | undefined;
  private effacement: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      clearInterval(this.defilement);
      clearTimeout(this.effacement);
    });
  }

  lancer(mois: string, noms: readonly string[]): void {
    this.arreter();
    if (sansAnimation() || noms.length < 2) return;
    this.debut = Date.now();
    let rang = 0;
    const montrer = () =>
      this._vu.set({ mois, nom: noms[rang++ % noms.length] ?? '', fini: false });
    montrer();
    this.defilement = setInterval(montrer, NOM_MS);
  }

  async montrer(mois: string, nom: string): Promise<void> {
    const reste = this.defilement ? this.debut + DEFILEMENT_MS - Date.now() : 0;
    if (reste > 0) await new Promise((suite) => setTimeout(suite, reste));
    this.arreter();
    this._vu.set({ mois, nom, fini: true });
    this.effacement = setTimeout(() => this._vu.set(null), RESULTAT_MS);
  }

  arreter(): void {
    clearInterval(this.defilement);
    clearTimeout(this.effacement);
    this.defilement = undefined;
    this._vu.set(null);
  }
}
