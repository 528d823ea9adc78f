/*
 * Tells the member, while `groupeSupprime()` is true, that the group is gone and the space is
 * read-only. It keeps no state of its own: the group's id, name and history go from `EspaceMembre`
 * to the account deletion component, and the other button calls `quitter` on the lock.
 */
import { Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { SuppressionCompte } from '../../verrou/compte/suppression-compte';
import { Verrou } from '../../verrou/verrou';
import { EspaceMembre } from '../../etat/membre/espace-membre';

/** Le groupe ferme : le membre emporte son historique en supprimant son compte. */
@Component({
  selector: 'w-bandeau-groupe-supprime',
  imports: [Icone, SuppressionCompte],
  template: `
    @if (e.groupeSupprime()) {
      <section class="w-carte" role="alert">
        <p>
          <b>Ce groupe a été supprimé par son administrateur.</b> Votre espace reste visible en
          lecture seule : vous pouvez consulter vos versements, sans rien modifier.
        </p>
        <p>
          En supprimant votre compte, vous recevez l'historique de vos cotisations et de vos
          participations, en PDF.
        </p>
        <div class="deux">
          <w-suppression-compte
            plein
            roleConnu="membre"
            [groupeId]="e.groupeId"
            [groupeNom]="e.groupe()?.nom ?? ''"
            [historique]="e.historique"
          />
          <button type="button" class="w-btn w-btn-plein" (click)="verrou.quitter()">
            <w-icone nom="logout" [taille]="20" /> Se déconnecter
          </button>
        </div>
      </section>
    }
  `,
  styleUrl: './bandeau.css',
})
export class BandeauGroupeSupprime {
  /**
   * The template hands `e.historique` to the child without calling it, whereas `e.groupe()` is
   * read on the spot, with an empty name while there is no group.
   */
  protected readonly e = inject(EspaceMembre);
  protected readonly verrou = inject(Verrou);
}
