/*
 * Offers to reopen the application with the device's own security, and passes the answer to
 * `Propositions`. The offer itself lives in `Verrou`, from which the wording flags are derived.
 * While an activation runs, `enCours` blocks both closing and refusing, so two answers cannot
 * cross.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { iconeBio } from '@commun/regles/acces/ouvrir-verrou';
import { noterAccesRapide } from '../partage/noter-acces-rapide';
import { HaloOr } from '../plateforme/halo';
import { Propositions } from './propositions';
import { Verrou } from './verrou';

/** Après une connexion : rouvrir désormais l'application par la sécurité de l'appareil. */
@Component({
  selector: 'w-proposer-verrou',
  imports: [HaloOr, Icone, Modale],
  templateUrl: './proposer-verrou.html',
  styleUrl: './proposer-verrou.css',
})
export class ProposerVerrou {
  protected readonly v = inject(Verrou);
  private readonly propositions = inject(Propositions);
  private readonly k = inject(ClientDonnees);

  protected readonly icone = iconeBio(this.v.bio);
  protected readonly enCours = signal(false);
  protected readonly gestion = computed(() => this.v.proposition()?.gestion === true);
  /** Le compte est déjà protégé sur un autre appareil. */
  protected readonly compte = computed(() => this.v.proposition()?.compte === true);

  protected async activer(): Promise<void> {
    this.enCours.set(true);
    // Recorded for accounts without management duties, and not awaited: the activation starts
    // without waiting for this request.
    if (!this.gestion()) void noterAccesRapide(this.k, true);
    try {
      await this.propositions.terminerActivation(true);
    } finally {
      // Runs on failure too; otherwise the dialog could no longer be closed or refused.
      this.enCours.set(false);
    }
  }

  protected fermer(): void {
    // Closing differs from refusing: for a manager it postpones the request in this tab, and for
    // others it leaves no mark.
    if (!this.enCours()) this.propositions.fermerProposition();
  }

  protected non(): void {
    if (this.enCours()) return;
    if (!this.gestion()) void noterAccesRapide(this.k, false);
    this.propositions.refuserTout();
  }
}
