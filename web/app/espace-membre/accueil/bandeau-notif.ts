/*
 * Shows the advice that `NotificationsPush` gives for this device, with a button to enable
 * notifications or to try again. Both buttons go through one `ActionEnCours`, whose `enCours()`
 * disables them, and lead to `inscrire`, which registers the device for this member and group and
 * shows the outcome as a notice. Enabling asks for permission first and stops there if it is not
 * granted.
 */
import { Component, computed, inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { Icone } from '@commun/kit/icone';
import { texteEtapePush } from '../../plateforme/conseil-push';
import { NotificationsPush } from '../../plateforme/notifs-push';
import { Plateforme } from '../../plateforme/plateforme';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { RappelsEvenements } from '../evenements/rappels-evenements';

const DUREE_REFUS_MS = 2500;
/**
 * Longer than for a refusal, as this notice may carry the reason of a failure after its opening
 * words.
 */
const DUREE_ISSUE_MS = 4000;

/** Cet appareil ne reçoit pas les notifications : pourquoi, et comment y remédier. */
@Component({
  selector: 'w-bandeau-notif',
  imports: [Icone],
  template: `
    @if (conseil(); as conseil) {
      <section class="w-carte" role="status">
        <span class="ti"><w-icone nom="bell" /></span>
        <p>{{ conseil.texte }}</p>
        @if (conseil.mode === 'activer') {
          <button type="button" class="w-btn" [disabled]="action.enCours()" (click)="activer()">
            Activer les notifications
          </button>
        } @else if (conseil.mode === 'reessayer') {
          <button type="button" class="w-btn" [disabled]="action.enCours()" (click)="reessayer()">
            <w-icone nom="refresh" [taille]="18" /> Réessayer
          </button>
        }
      </section>
    }
  `,
  styles: `
    section {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: var(--e3);
    }
    .ti {
      width: 40px;
      height: 40px;
      border-radius: 13px;
    }
    p {
      flex: 1 1 200px;
      line-height: 1.35;
    }
  `,
})
export class BandeauNotif {
  private readonly e = inject(EspaceMembre);
  private readonly push = inject(NotificationsPush);
  private readonly rappels = inject(RappelsEvenements);
  private readonly avis = inject(Plateforme);

  protected readonly conseil = computed(() => this.push.bandeau());
  protected readonly action = new ActionEnCours();

  protected activer(): Promise<boolean> {
    return this.action.faire(async () => {
      const permission = await this.push.demander();
      // Started before the test and not awaited: the state of the reminders is read again whether
      // the permission was granted or not.
      void this.rappels.lireEtat();
      if (permission !== 'granted') {
        this.avis.montrerAvis('Notifications non autorisées', DUREE_REFUS_MS);
        return;
      }
      await this.inscrire("Notifications autorisées, mais l'appareil n'a pas pu s'inscrire : ");
      // Also reached when the registration comes back with `ok` false, since `inscrire` then just
      // shows a notice. Not awaited, so the action ends without waiting for the reminders.
      void this.rappels.demander();
    });
  }

  protected reessayer(): Promise<boolean> {
    return this.action.faire(() => this.inscrire('Échec : '));
  }

  /**
   * `echec` opens the failure text, so that each caller can say what had already worked;
   * `texteEtapePush` completes it from the result.
   */
  private async inscrire(echec: string): Promise<void> {
    const inscription = await this.push.inscrire(this.e.uid, this.e.groupeId);
    const texte = inscription.ok
      ? 'Notifications activées sur cet appareil'
      : echec + texteEtapePush(inscription);
    this.avis.montrerAvis(texte, DUREE_ISSUE_MS);
  }
}
