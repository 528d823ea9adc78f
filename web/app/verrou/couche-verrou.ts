/*
 * Stacks the lock's layers, from device security and the proposal, through the code choice, up to
 * the lock screen. Signals of the shared Verrou decide which ones exist. A covered layer stays
 * mounted but inert, so it takes neither focus nor clicks until the one above closes.
 */
import { Component, inject } from '@angular/core';
import { ChoixCode } from './choix-code';
import { EcranVerrou } from './ecran-verrou';
import { ProposerVerrou } from './proposer-verrou';
import { SecuriteAppareil } from './securite-appareil';
import { Verrou } from './verrou';

/** Tout ce que le verrou montre, chaque couche par-dessus la précédente ; seule la dernière répond. */
@Component({
  selector: 'w-couche-verrou',
  imports: [ChoixCode, EcranVerrou, ProposerVerrou, SecuriteAppareil],
  template: `
    <div [inert]="!!v.ecran()">
      <div [inert]="v.choixCode()">
        @if (v.securite()) {
          <w-securite-appareil />
        }
        @if (v.proposition()) {
          <w-proposer-verrou />
        }
      </div>
      @if (v.choixCode()) {
        <w-choix-code />
      }
    </div>
    @if (v.ecran()) {
      <w-ecran-verrou />
    }
  `,
})
export class CoucheVerrou {
  protected readonly v = inject(Verrou);
}
