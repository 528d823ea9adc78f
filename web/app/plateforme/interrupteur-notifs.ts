/*
 * Renders a switch that turns on push notifications for the signed-in account on this device, and
 * renders nothing when natif is true. A tap goes through basculer, which asks NotificationsPush to
 * register the device, turns the result into a text and a duration, and hands both to Plateforme.
 * The switch position is not stored here: it is recomputed from the session and the push service.
 * Once on, the button is disabled, so nothing here turns notifications off.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { estNatif } from '@commun/donnees/pont-natif';
import { Icone } from '@commun/kit/icone';
import { conseilNotifsRefusees } from '@commun/regles/messages/invite-notifications';
import { infoAppareil } from '../partage/cet-appareil';
import { type InscriptionPush, texteEtapePush } from './conseil-push';
import { NotificationsPush } from './notifs-push';
import { Plateforme } from './plateforme';

/** Ce qui se dit après un essai, et combien de temps. */
function issue(inscription: InscriptionPush): [texte: string, duree: number] {
  if (inscription.ok) return ['Notifications activées sur cet appareil', 2500];
  switch (inscription.etape) {
    case 'permission-denied':
      return [conseilNotifsRefusees(infoAppareil()), 8000];
    // Reached when the permission prompt ended without an answer: the permission is still
    // 'default', so another tap can prompt again.
    case 'permission-default':
      return ['Notifications non autorisées : touchez de nouveau pour réessayer', 3500];
    // This step comes back with ok false, so without its own case it would get the "impossibles"
    // text below.
    case 'serveur-local':
      return ['Notifications activées (serveur local : aucun envoi, pas de service worker)', 3500];
    default:
      return [`Notifications impossibles sur cet appareil : ${texteEtapePush(inscription)}`, 5000];
  }
}

/** Allume les notifications de cet appareil ; allumées, elles le restent. Rien dans la coque native. */
@Component({
  selector: 'w-interrupteur-notifs',
  imports: [Icone],
  template: `
    @if (!natif) {
      <button
        type="button"
        role="switch"
        class="w-sans-halo"
        [title]="
          on()
            ? 'Notifications activées sur cet appareil : elles restent actives'
            : 'Activer les notifications sur cet appareil'
        "
        [attr.aria-label]="'Notifications sur cet appareil : ' + (on() ? 'activées' : 'coupées')"
        [attr.aria-checked]="on()"
        [attr.aria-busy]="enCours()"
        [disabled]="on() || enCours()"
        (click)="basculer()"
      >
        <w-icone nom="bell" [taille]="17" />
        <span class="w-interrupteur" [class.on]="on()"></span>
      </button>
    }
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: 6px;
      min-height: 44px;
      border-radius: var(--r-pilule);
      color: var(--muted);
    }
    button:disabled {
      opacity: 0.6;
    }
    [aria-checked='true'] {
      color: var(--ok);
    }
    [aria-busy='true'] {
      cursor: progress;
    }
  `,
})
export class InterrupteurNotifs {
  private readonly k = inject(ClientDonnees);
  private readonly push = inject(NotificationsPush);
  private readonly avis = inject(Plateforme);

  /** Le groupe que l'appareil nomme en s'inscrivant. */
  readonly groupeId = input<string | null>(null);

  protected readonly natif = estNatif();
  protected readonly enCours = signal(false);
  private readonly uid = computed(() => this.k.session()?.uid ?? '');
  protected readonly on = computed(() => !!this.uid() && this.push.actives(this.uid()));

  protected async basculer(): Promise<void> {
    const uid = this.uid();
    // The disabled attribute only changes at the next render, so a fast second tap could still get
    // here; enCours, set before the first await, stops it.
    if (!uid || this.enCours() || this.on()) return;
    this.enCours.set(true);
    try {
      this.avis.montrerAvis(...issue(await this.push.activer(uid, this.groupeId())));
    } finally {
      // Runs even if activer throws; otherwise the switch would stay busy and disabled.
      this.enCours.set(false);
    }
  }
}
