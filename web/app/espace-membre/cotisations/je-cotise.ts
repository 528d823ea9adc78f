import { inject } from '@angular/core';
import { moisEnCoursDe } from '@commun/regles/argent/moyens-paiement';
import type { Paiement } from '@commun/regles/enregistrements';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { PaiementsSuivis } from '../../paiements/en-cours/paiements-suivis';

/** « Je cotise », partout où il se touche : `new JeCotise()` en créant l'écran. */
export class JeCotise {
  private readonly e = inject(EspaceMembre);
  private readonly suivis = inject(PaiementsSuivis);

  /**
   * Entre dans le choix des mois. Le paiement de ses premiers mois dus a pu échouer : sans capture, il dit
   * d'abord s'il l'a fait. Sinon le mois d'après se paierait à leur place.
   */
  commencer(voulus: readonly string[] = [], ensuite?: () => void): void {
    if (this.e.lectureSeule()) return;
    const laisse = this.laisse(voulus);
    if (laisse) {
      this.suivis.demanderSiPaye(laisse.id, () => this.commencer(laisse.mois, ensuite));
    } else {
      this.e.commencerCotise(voulus);
      ensuite?.();
    }
  }

  private laisse(voulus: readonly string[]): Paiement | undefined {
    const dus = this.e.moisAPayer();
    for (const mois of [...dus.filter((m) => voulus.includes(m)), ...dus]) {
      if (!this.e.moisEnCours().has(mois)) return undefined;
      const sien = this.suivis
        .sansReponse()
        .find((p) => moisEnCoursDe([p], this.e.groupeId, this.e.anCot()).has(mois));
      if (sien) return sien;
    }
    return undefined;
  }
}
