/*
 * Provides the state of the management space once for its whole subtree, and lays over the page
 * the windows which that state calls for. The two tokens are aliases, so a child injecting one of
 * them shares the shell's own instance. A deferred block loads its code once and does not unload,
 * which is why two windows repeat their condition inside: that inner test closes them again.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ConfirmerEmail } from '../membres/confirmer-email';
import { Fiche } from '../membres/fiche/fiche';
import { RecuPopup } from '../paiements/recus/recu-popup';
import { SourceRecus } from '../partage/recus-suivis';
import { EspaceAVenir } from '../provisoire/espace-a-venir';
import { DemandesMdp } from './demandes-mdp/demandes-mdp';
import { FenetreDemMdp } from './demandes-mdp/fenetre-dem-mdp';
import { MDP_OUBLIES } from './etat/attentes';
import { EspaceGestion } from './etat/espace-gestion';

/** L'espace de gestion : son état, partagé par tous ses écrans. */
@Component({
  selector: 'w-coquille-gestion',
  imports: [ConfirmerEmail, EspaceAVenir, FenetreDemMdp, Fiche, RecuPopup],
  providers: [
    EspaceGestion,
    { provide: SourceRecus, useExisting: EspaceGestion },
    DemandesMdp,
    { provide: MDP_OUBLIES, useExisting: DemandesMdp },
  ],
  template: `
    <w-espace-a-venir [ouvert]="g.groupe()" />
    @defer (when g.recusAConfirmer().length) {
      <w-recu-popup />
    }
    @defer (when demandes.ouverte()) {
      @if (demandes.ouverte()) {
        <w-fenetre-dem-mdp />
      }
    }
    @defer (when demandes.fiche()) {
      @if (demandes.fiche(); as id) {
        <w-fiche [compteId]="id" retour="Retour" (fermer)="demandes.fiche.set(null)" />
      }
    }
    @defer {
      <w-confirmer-email />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoquilleGestion {
  protected readonly g = inject(EspaceGestion);
  /**
   * Drives two of the windows: ouverte() shows the requests, and fiche holds the id of the account
   * on display, null once closed.
   */
  protected readonly demandes = inject(DemandesMdp);
}
