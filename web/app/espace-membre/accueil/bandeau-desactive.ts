/*
 * Warns a deactivated member and offers two ways out: asking to be reactivated, or leaving the
 * group for good. The signal `etat` drives the messages and the buttons, and both actions call the
 * server through `agir` and share one failure path, which fills `texte`. Leaving takes two clicks,
 * the first of which just moves `etat` to 'quitter'. Whether a request is pending comes from the
 * member's record or, until that record says so, from a local flag.
 */
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Verrou } from '../../verrou/verrou';
import { EspaceMembre } from '../../etat/membre/espace-membre';

type Etat = '' | 'envoi' | 'envoye' | 'erreur' | 'quitter';

/** Désactivé par un responsable, le membre lit encore son espace : il demande à revenir, ou s'en va. */
@Component({
  selector: 'w-bandeau-desactive',
  template: `
    @if (visible()) {
      <section class="w-carte" role="alert">
        <p>
          <b>Vous ne faites plus partie de ce groupe.</b> Votre compte a été désactivé par un
          administrateur : votre espace reste visible en lecture seule.
        </p>
        @if (demandee()) {
          <p class="w-note or">Demande de réactivation envoyée aux responsables du groupe.</p>
        }
        @if (etat() === 'quitter') {
          <p class="w-note rouge">
            <span
              ><b>Quitter définitivement ?</b> Vous perdrez l'accès à ce groupe (identifiant et mot
              de passe) ; votre historique de paiements reste dans le groupe.</span
            >
          </p>
        } @else if (etat() === 'erreur') {
          <p class="w-note rouge">{{ texte() }}</p>
        }
        <div class="w-gestes">
          <button
            type="button"
            class="w-btn w-btn-or"
            [disabled]="etat() === 'envoi' || demandee() || part() || e.horsLigne()"
            (click)="demander()"
          >
            Demander la réactivation
          </button>
          @if (etat() === 'quitter') {
            <button type="button" class="w-btn" [disabled]="part()" (click)="etat.set('')">
              Annuler
            </button>
          }
          <button
            type="button"
            class="w-btn"
            [class]="etat() === 'quitter' ? 'w-btn-danger' : 'w-btn-danger-doux'"
            [disabled]="part() || e.horsLigne()"
            (click)="quitter()"
          >
            {{ etat() === 'quitter' ? 'Oui, quitter le groupe' : 'Quitter le groupe' }}
          </button>
        </div>
      </section>
    }
  `,
  styleUrl: './bandeau.css',
})
export class BandeauDesactive {
  protected readonly e = inject(EspaceMembre);
  private readonly serveur = inject(FonctionsServeur);
  private readonly verrou = inject(Verrou);

  /**
   * The strict comparison with `false` keeps the card away while the member is not loaded or has
   * no `actif` value. A deleted group hides it as well.
   */
  protected readonly visible = computed(
    () => this.e.membre()?.actif === false && !this.e.groupeSupprime(),
  );
  /** Réactivé, puis désactivé de nouveau, il repart du début. */
  protected readonly etat = linkedSignal<boolean, Etat>({
    source: this.visible,
    computation: () => '',
  });
  protected readonly texte = signal('');
  /** Il a confirmé son départ : la réponse n'est pas encore là. */
  protected readonly part = signal(false);

  private readonly gardee = computed(() => !!this.e.membre()?.demandeReactivation);
  /** Envoyée d'ici ; la fiche le dit ensuite, jusqu'à ce qu'un responsable l'ait traitée. */
  private readonly envoyee = linkedSignal({ source: this.gardee, computation: () => false });
  /**
   * Turns true as soon as the call succeeds, before the record changes. When `gardee` flips,
   * `envoyee` falls back to false, so once the record goes from true to false again the member can
   * send a new request.
   */
  protected readonly demandee = computed(() => this.gardee() || this.envoyee());

  protected async demander(): Promise<void> {
    this.etat.set('envoi');
    try {
      await this.serveur.agir('espace', 'demande-reactivation', {});
      this.envoyee.set(true);
      this.etat.set('envoye');
    } catch (cause) {
      this.echouer(cause, 'Envoi impossible');
    }
  }

  protected async quitter(): Promise<void> {
    // The first click asks for confirmation and calls nothing. Any state other than 'quitter'
    // lands here, 'erreur' included, so after a failed departure it takes two clicks again.
    if (this.etat() !== 'quitter') {
      this.etat.set('quitter');
      return;
    }
    this.part.set(true);
    try {
      await this.serveur.agir('espace', 'quitter', {});
      // Reached once the server has accepted the departure; if `agir` throws, control goes to the
      // catch and the lock is not touched.
      await this.verrou.quitter('Vous avez quitté le groupe.');
    } catch (cause) {
      this.echouer(cause, 'Impossible de quitter le groupe');
    } finally {
      // Runs after success and failure alike: `part` disables all the buttons, which would
      // otherwise stay blocked after an error.
      this.part.set(false);
    }
  }

  /**
   * Moving to 'erreur' also ends 'envoi' or 'quitter': the request button is freed in the first
   * case, the confirmation closes in the second. `sinon` names the action that failed.
   */
  private echouer(cause: unknown, sinon: string): void {
    this.texte.set(texteErreurAppel(cause, sinon));
    this.etat.set('erreur');
  }
}
