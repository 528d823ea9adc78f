/*
 * Lists the settings tied to the device in hand, plus signing out. The component keeps no state:
 * each row calls a shared service, and the sound row rereads its signals to update its icon and
 * label by itself.
 */
import { Component, inject } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { Sons } from '../../plateforme/sons/sons';
import { Verrou } from '../../verrou/verrou';
import { FicheMembre } from './fiche-membre';

/** Ce que la personne règle sur l'appareil qu'elle tient, et la sortie. */
@Component({
  selector: 'w-mon-appareil',
  imports: [Icone],
  template: `
    <h3>Cet appareil</h3>
    <div class="w-liste">
      <button type="button" class="w-ligne" (click)="verrou.ouvrirSecurite()">
        <w-icone nom="shield-check" />
        <div>
          <b>Sécurité</b>
          <small>Face ID, empreinte ou code à 4 chiffres</small>
        </div>
        <w-icone nom="chevron-right" [taille]="18" />
      </button>
      <button type="button" class="w-ligne" (click)="sons.ouvrir()">
        <w-icone [nom]="sons.actif() ? 'volume' : 'volume-off'" />
        <div>
          <b>Son des clics</b>
          <small>{{ sons.actif() ? 'Activé · ' + sons.nomDuSon() : 'Coupé' }}</small>
        </div>
        <w-icone nom="chevron-right" [taille]="18" />
      </button>
      <button type="button" class="w-ligne w-sort" (click)="f.quitter()">
        <w-icone nom="logout" />
        <div>
          <b>Se déconnecter</b>
          <small>L'appareil reçoit encore vos notifications</small>
        </div>
      </button>
    </div>
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
    }
    .w-ligne {
      text-align: left;
    }
  `,
})
export class MonAppareil {
  /**
   * Comes from the surrounding panel, which must provide it; only its `quitter` is used here, for
   * signing out.
   */
  protected readonly f = inject(FicheMembre);
  protected readonly verrou = inject(Verrou);
  /**
   * The sound's name is read only while sound is on; otherwise the row just says 'Coupé'.
   */
  protected readonly sons = inject(Sons);
}
