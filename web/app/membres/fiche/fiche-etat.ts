/*
 * Offers one button according to the account's state, and both lead to `f.changerEtatCompte`: true
 * to bring the member in, false to take them out. The test is strictly `actif === false`, so an
 * account without that field counts as active and gets the button to deactivate. Among inactive
 * accounts, one waiting after the joining link is told first; otherwise the text says whether it
 * was deleted, left or deactivated, and adds the date of a request to return.
 */
import { Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { FicheMembre } from './fiche-membre';

/** La place du membre dans le groupe : l'en sortir, ou l'y faire revenir. */
@Component({
  selector: 'w-fiche-etat',
  imports: [Icone],
  template: `
    @let compte = f.compte();
    @if (compte?.actif === false) {
      <p>
        @if (compte?.adhesionAttente) {
          Inscrit par le lien d'adhésion le {{ f.adhesionAttente() }} :
          <b>en attente de votre accord</b>. Pour refuser, supprimez le compte (Membres ›
          Désactivés).
        } @else {
          @if (compte?.suppressionCompte) {
            <b>Compte supprimé</b>
            — par le membre lui-même ; ses versements restent dans les comptes du groupe
          } @else {
            {{ compte?.quitte ? 'A quitté le groupe' : 'Compte désactivé' }}
          }
          @if (f.demandeReactivation()) {
            ·
            <b>demande de réactivation du {{ f.demandeReactivation() }}</b>
          }
        }
      </p>
      <button type="button" class="w-btn w-btn-plein" (click)="f.changerEtatCompte(true)">
        <w-icone nom="coche" [taille]="20" />
        {{ f.libelleReactiver() }}
      </button>
    } @else {
      <button
        type="button"
        class="w-btn w-btn-danger-doux w-btn-plein"
        (click)="f.changerEtatCompte(false)"
      >
        <w-icone nom="ban" [taille]="20" />
        Désactiver ce membre
      </button>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
    }
  `,
})
export class FicheEtat {
  protected readonly f = inject(FicheMembre);
}
