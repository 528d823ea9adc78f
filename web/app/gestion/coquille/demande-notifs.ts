/*
 * Shows a dialog offering to turn on notifications, shortly after the component is created. A
 * timer makes the decision once, and the dialog then appears when the lock has nothing of its own
 * to show. Accepting asks the browser for permission, registers the device for the current session
 * and reports the outcome as a notice. A time limit closes the dialog if the browser does not
 * answer, without abandoning the request.
 */
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { inviteNotifications } from '@commun/regles/messages/invite-notifications';
import { infoAppareil } from '../../partage/cet-appareil';
import { texteEtapePush } from '../../plateforme/conseil-push';
import { NotificationsPush } from '../../plateforme/notifs-push';
import { Plateforme } from '../../plateforme/plateforme';
import { CLE_NOTIFS_DEMANDE, estMarque, marquer } from '../../verrou/memoire-verrou';
import { Verrou } from '../../verrou/verrou';

/** L'espace s'installe d'abord. */
const DELAI_MS = 1_200;
const AVIS_MS = 3_500;
/** Écartée sans réponse, la question du navigateur reste parfois ouverte : l'application, elle, se rouvre. */
const REPONSE_MS = 15_000;

/** Demande, au plus une fois par visite, d'activer les notifications sur cet appareil. */
@Component({
  selector: 'w-demande-notifs',
  imports: [Icone, Modale],
  template: `
    @if (ouvert() && d(); as d) {
      <div class="w-fond-flou">
        <section
          class="w-dialogue"
          role="dialog"
          wModale
          aria-labelledby="dn-titre"
          aria-describedby="dn-texte"
        >
          <w-icone nom="bell" [taille]="32" />
          <h2 id="dn-titre">
            {{ d.mode === 'bloquees' ? 'Notifications bloquées' : 'Activez les notifications' }}
          </h2>
          <p id="dn-texte">{{ d.texte }}</p>
          @if (d.mode !== 'bloquees') {
            <p class="w-note">
              <span>
                <b>Très important :</b> sans les notifications, vous ne recevrez ni les rappels, ni
                les confirmations de paiement, ni les annonces d'événements.
              </span>
            </p>
          }
          <footer>
            @if (d.mode === 'activer') {
              <button type="button" class="w-btn" [disabled]="enCours()" (click)="fermer()">
                Plus tard
              </button>
              <button
                type="button"
                class="w-btn w-btn-or"
                cdkFocusInitial
                [disabled]="enCours()"
                (click)="activer()"
              >
                {{ enCours() ? 'Activation…' : 'Activer les notifications' }}
              </button>
            } @else {
              <button type="button" class="w-btn w-btn-nuit" (click)="fermer()">
                J'ai compris
              </button>
            }
          </footer>
        </section>
      </div>
    }
  `,
  styles: `
    w-icone {
      color: var(--accent);
    }
    footer {
      flex-wrap: wrap;
    }
    .w-btn {
      flex: 1 auto;
      white-space: nowrap;
    }
  `,
})
export class DemandeNotifs {
  private readonly k = inject(ClientDonnees);
  private readonly push = inject(NotificationsPush);
  private readonly verrou = inject(Verrou);
  private readonly plateforme = inject(Plateforme);

  protected readonly enCours = signal(false);
  /**
   * The decision to ask, kept apart from ouvert: if the lock takes the screen, the dialog hides
   * and returns once the lock is done.
   */
  private readonly voulu = signal(false);
  /**
   * A falsy result means there is nothing to ask: decider then leaves voulu false, and the
   * template shows no dialog.
   */
  protected readonly d = computed(() =>
    inviteNotifications({
      ...infoAppareil(),
      obstacle: this.push.obstacle(),
      permission: this.push.permission(),
    }),
  );
  /** Le verrou passe d'abord. */
  protected readonly ouvert = computed(() => {
    const { ecran, decision, proposition, choixCode } = this.verrou;
    // The lock's state is read only once voulu is true, and one active item there is enough to
    // hide the dialog.
    return this.voulu() && !ecran() && !decision() && !proposition() && !choixCode();
  });

  constructor() {
    const minuteur = setTimeout(() => this.decider(), DELAI_MS);
    // Leaving within the first 1.2 s cancels the decision, so the session is not marked and a
    // later visit to the space can still ask.
    inject(DestroyRef).onDestroy(() => clearTimeout(minuteur));
  }

  private decider(): void {
    // Read before the next line writes the same key; in the reverse order the prompt would never
    // appear.
    const vue = estMarque(CLE_NOTIFS_DEMANDE, 'session');
    // Marked whatever the outcome, so if nothing is asked now, nothing is asked later in this
    // session either.
    marquer(CLE_NOTIFS_DEMANDE, true, 'session');
    const coupees = this.push.coupees(this.k.session()?.uid ?? '');
    this.voulu.set(!vue && !!this.d() && !coupees);
  }

  protected fermer(): void {
    // Ignored during activation: closing then belongs to finir, which also resets enCours.
    if (!this.enCours()) this.voulu.set(false);
  }

  protected async activer(): Promise<void> {
    // Prevents a second request, with its own timer, while the first is pending.
    if (this.enCours()) return;
    this.enCours.set(true);
    // Can run twice, at the time limit and again in the finally block; setting both signals to
    // false again changes nothing.
    const finir = () => {
      this.voulu.set(false);
      this.enCours.set(false);
    };
    // Only frees the screen. The await below goes on, so permission granted after 20 s still
    // registers the device and shows its notice, with the dialog already gone.
    const limite = setTimeout(finir, REPONSE_MS);
    try {
      this.plateforme.montrerAvis(await this.inscrire(), AVIS_MS);
    } finally {
      // Runs on failure too, so an error cannot leave the dialog stuck with its buttons disabled.
      clearTimeout(limite);
      finir();
    }
  }

  /** Ce qu'il faut en dire. */
  private async inscrire(): Promise<string> {
    // A refusal and a question dismissed without a choice end here alike, before any registration.
    if ((await this.push.demander()) !== 'granted') {
      return 'Notifications non autorisées : elles vous seront redemandées à la prochaine ouverture';
    }
    // Read after the answer, which may take long, so the device is registered for the session
    // current at that moment.
    const session = this.k.session();
    const recu = session && (await this.push.inscrire(session.uid, session.groupeId));
    return !recu || recu.ok
      ? 'Notifications activées sur cet appareil'
      : `Notifications autorisées, mais l'appareil n'a pas pu s'inscrire : ${texteEtapePush(recu)}`;
  }
}
