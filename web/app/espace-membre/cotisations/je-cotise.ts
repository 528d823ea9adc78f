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
    const dus = this.e.moisAPayer();
    const siens = dus.filter((mois) => voulus.includes(mois));
    // Le dernier ouvert compte déjà, même si la liste du serveur n'est pas encore venue.
    const enCours = this.mois(this.suivis.enAttente());
    for (const mois of [...siens, ...dus]) {
      if (!enCours.has(mois)) break;
      const laisse = this.suivis.sansReponse().find((p) => this.mois([p]).has(mois));
      if (!laisse) continue;
      this.suivis.demanderSiPaye(laisse.id, () => this.commencer(laisse.mois, ensuite));
      return;
    }
    this.suivis.laisserQuestion();
    const libres = (liste: readonly string[]) => liste.filter((mois) => !enCours.has(mois));
    const choisis = libres(siens);
    this.e.commencerCotise(choisis.length ? choisis : libres(dus).slice(0, 1));
    ensuite?.();
  }

  private mois(paiements: readonly Paiement[]): ReadonlySet<string> {
    return moisEnCoursDe(paiements, this.e.groupeId, this.e.anCot());
  }
}
