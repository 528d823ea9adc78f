/*
 * Decides on entering a space whether a security proposal is worth preparing, then defers the work
 * so the space can settle first. The password flag kept in `EtatVerrou` is read once and cleared,
 * and it steers both the early exits and the later proposal. `Propositions` is imported on demand
 * after the delay, while `decision` tells the rest of the application that an answer is pending.
 */
import { Injectable, Injector, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { securiteADemander } from '@commun/regles/acces/verrou';
import { noterAccesRapide } from '../partage/noter-acces-rapide';
import { chargerSansHate } from '../partage/plus-tard';
import { EtatVerrou } from './etat-verrou';
import { CLE_NOTIFS_DEMANDE, MemoireVerrou, marquer } from './memoire-verrou';

/** L'espace s'installe d'abord. */
const DELAI_MS = 900;

/** À l'entrée d'un espace : y aura-t-il une sécurité à proposer ? Le reste se charge ensuite. */
@Injectable({ providedIn: 'root' })
export class EntreeVerrou {
  private readonly k = inject(ClientDonnees);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly injecteur = inject(Injector);

  private attendues = 0;

  entree(): void {
    const compte = this.etat.compte();
    if (!compte) return;
    const apresMdp = this.etat.connexionParMdp;
    // Consumed here, even for a plain member: a second entry without a new password must not count
    // as one that follows a login.
    this.etat.connexionParMdp = false;
    if (apresMdp) marquer(CLE_NOTIFS_DEMANDE, false, 'session');
    if (compte.role === 'membre') {
      if (!apresMdp) return;
      void noterAccesRapide(this.k, true);
      this.deciderBientot(true);
      return;
    }
    const { gestion, uid } = compte;
    const { bio, code } = this.memoire.ici(uid);
    if (apresMdp || securiteADemander({ gestion, bio, code })) this.deciderBientot(apresMdp);
  }

  /** Le compte est-il responsable d'un autre groupe ? */
  noterLienResponsable(oui: boolean): void {
    if (this.etat.lienResponsable() === oui) return;
    this.etat.lienResponsable.set(oui);
    const compte = this.etat.compte();
    if (!oui || !compte || compte.role === 'admin' || compte.role === 'tresorier') return;
    const { uid } = compte;
    // A lock screen already up, a code usable here or a postponement in this tab each make a new
    // request pointless.
    if (this.etat.ecran() || this.memoire.ici(uid).code || this.memoire.codeRemis(uid)) return;
    this.deciderBientot(false);
  }

  private deciderBientot(apresMdp: boolean): void {
    // Counts overlapping requests. With two pending, the first to finish brings 2 down to 1 and
    // `decision` stays true; the second reaches 0 and lowers it. The `finally` also covers a
    // failed import.
    this.attendues++;
    this.etat.decision.set(true);
    setTimeout(() => {
      void this.proposer(apresMdp).finally(() => this.etat.decision.set(--this.attendues > 0));
    }, DELAI_MS);
  }

  private async proposer(apresMdp: boolean): Promise<void> {
    const { Propositions } = await chargerSansHate(() => import('./propositions'));
    await this.injecteur.get(Propositions).proposer(apresMdp);
  }
}
