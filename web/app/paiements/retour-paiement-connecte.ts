/*
 * Follows a payment after the provider sends the person back, and turns its outcome into a dialog.
 * The address parameters are read once and then removed; a valid payment id leads either to an
 * immediate cancellation message or to a wait. During the wait, a live listener on the payment
 * record decides the result, a timer unlocks the dialog after a while, and a PayPal order is
 * captured in parallel. A final status, closing the dialog or destroying the component ends the
 * listener and the timer together.
 */
import {
  Component,
  DestroyRef,
  Injector,
  type OnInit,
  effect,
  inject,
  input,
  signal,
} from '@angular/core';
import { type ParamMap, Router } from '@angular/router';
import { aRefuse } from '@commun/donnees/cle-envoi';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { direEcart } from '@commun/regles/argent/decisions-paiement';
import { formatNombre } from '@commun/regles/argent/montants';
import type { Paiement } from '@commun/regles/enregistrements';
import { attendre } from '../partage/attendre';

/** Ce que le fournisseur a écrit dans l'adresse en rendant la main. */
export interface RetourPaiement {
  id: string;
  annule: boolean;
  paypal: boolean;
  /** La commande PayPal à encaisser. */
  commande: string;
}

type TypeRetour = 'attente' | 'ok' | 'ko';

export interface EtatRetourPaiement {
  type: TypeRetour;
  titre: string;
  texte: string;
  /** La personne ne peut pas encore fermer. */
  bloque: boolean;
}

/**
 * Parameters removed from the address after reading. PayerID is cleared as well, although ngOnInit
 * does not use it.
 */
const PARAMETRES = ['paiement', 'annule', 'pp', 'token', 'PayerID'];
const PATIENCE_MS = 90_000;
/** Sans réponse, la capture se redemande jusqu'à en avoir une : sans elle, l'argent accepté n'est jamais pris. */
const REPRISES_MS = [2_000, 5_000, 15_000];
const REPRISE_MS = 30_000;
const RIEN_DEBITE = "Aucun montant n'a été débité. Vous pourrez réessayer.";

/** Au retour de la page de paiement, attend le résultat et le dit. Sans retour dans l'adresse, rien. */
@Component({
  selector: 'w-retour-paiement-connecte',
  imports: [Fond, Icone, Modale],
  template: `
    @if (etat(); as e) {
      <div class="w-fond-flou" (wFond)="quitter()">
        <section
          class="w-dialogue"
          role="dialog"
          aria-labelledby="titre-retour-paiement"
          aria-describedby="texte-retour-paiement"
          wModale
          (quitter)="quitter()"
        >
          <div class="signe" [class]="e.type">
            @if (e.type === 'attente') {
              <i></i>
            } @else {
              <w-icone [nom]="e.type === 'ok' ? 'check-circle' : 'close'" [taille]="36" />
            }
          </div>
          <div aria-live="polite">
            <h2 id="titre-retour-paiement">{{ e.titre }}</h2>
            <p id="texte-retour-paiement">{{ e.texte }}</p>
          </div>
          @if (!e.bloque) {
            <button type="button" class="w-btn w-btn-nuit w-btn-plein" (click)="fermer()">
              {{ e.type === 'ok' ? 'Continuer' : 'Fermer' }}
            </button>
          }
        </section>
      </div>
    }
  `,
  styles: `
    .w-dialogue {
      text-align: center;
    }
    /* Sans bouton pendant l'attente, le dialogue lui-même a le focus. */
    .w-dialogue:focus-visible {
      outline: 0;
      box-shadow: var(--ombre-haute);
    }
    p {
      margin-top: var(--e2);
      line-height: 1.45;
    }
    .signe {
      display: grid;
      place-items: center;
      width: 64px;
      height: 64px;
      margin-inline: auto;
      border-radius: 50%;
    }
    .ok {
      background: var(--ok-pale);
      color: var(--ok);
    }
    .ko {
      background: var(--red-pale);
      color: var(--red);
    }
    .attente i {
      width: 48px;
      height: 48px;
      border: 4px solid var(--bord);
      border-top-color: var(--accent);
      border-radius: 50%;
      animation: w-tourner 0.9s linear infinite;
    }
  `,
})
export class RetourPaiementConnecte implements OnInit {
  /** De l'adresse où l'espace s'est ouvert : la page a pu changer avant que ce code n'arrive. */
  readonly requete = input.required<ParamMap>();

  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly routeur = inject(Router);
  private readonly injecteur = inject(Injector);
  private readonly fin = inject(DestroyRef);

  /**
   * Null means no dialog at all.
   */
  private readonly _etat = signal<EtatRetourPaiement | null>(null);
  readonly etat = this._etat.asReadonly();
  /**
   * What to do once the dialog closes, set by conclure when there is somewhere to go.
   */
  private suite: (() => void) | null = null;
  private arreter: (() => void) | null = null;

  /**
   * Reads everything it needs synchronously, before the deferred navigation cleans the address.
   */
  ngOnInit(): void {
    const requete = this.requete();
    const id = requete.get('paiement') ?? '';
    // A missing parameter becomes an empty string and fails this test, as does an id outside 10 to
    // 40 letters and digits. Nothing is then shown and the address stays as it was.
    if (!/^[A-Za-z0-9]{10,40}$/.test(id)) return;
    const effacer = setTimeout(() => {
      // With merge, a null value removes its parameter and leaves the others in place. Replacing
      // the history entry keeps the Back button from returning to an address that would start this
      // again.
      void this.routeur.navigate([], {
        queryParams: Object.fromEntries(PARAMETRES.map((nom) => [nom, null])),
        queryParamsHandling: 'merge',
        preserveFragment: true,
        replaceUrl: true,
      });
    });
    this.fin.onDestroy(() => {
      clearTimeout(effacer);
      // Null when the payment was cancelled or has already concluded, hence the optional call.
      this.arreter?.();
    });
    this.traiter({
      id,
      annule: requete.get('annule') === '1',
      paypal: requete.get('pp') === '1',
      commande: requete.get('token') ?? '',
    });
  }

  fermer(): void {
    this._etat.set(null);
    // Closing during a long wait also stops the listener, so a late confirmation does not reopen
    // the dialog. The capture loop is not affected and goes on.
    this.arreter?.();
    const suite = this.suite;
    // Cleared before the call, so closing a second time cannot navigate again.
    this.suite = null;
    suite?.();
  }

  protected quitter(): void {
    if (!this._etat()?.bloque) this.fermer();
  }

  private montrer(type: TypeRetour, titre: string, texte: string, bloque = false): void {
    this._etat.set({ type, titre, texte, bloque });
  }

  private traiter({ id, annule, paypal, commande }: RetourPaiement): void {
    if (annule) {
      this.montrer(
        'ko',
        'Paiement annulé',
        "Aucun montant n'a été débité. Vous pourrez réessayer quand vous voulez.",
      );
      // Returns before anything is started: a cancellation from the address needs neither listener
      // nor timer.
      return;
    }
    this.montrer(
      'attente',
      'Confirmation de votre paiement…',
      'Quelques secondes : nous attendons la confirmation du fournisseur.',
      true,
    );
    // L'écoute et le délai n'attendent pas la capture : sa réponse peut ne jamais venir.
    if (paypal && commande) void this.capturer(id, commande);
    const { doc, arreter } = this.k.ecouterDoc('paiements', id);
    // ngOnInit is not an injection context, so the effect needs the injector passed explicitly.
    // Its first run comes after this method returns, when arreter is already assigned and conclure
    // can call it.
    const suivi = effect(
      () => {
        const paiement = doc();
        if (paiement) this.conclure(paiement);
      },
      { injector: this.injecteur },
    );
    // After 90 seconds the message changes and, with bloque left at false, the person may close.
    // The listener stays on: if the dialog is still open when the final status arrives, conclure
    // replaces this text.
    const delai = setTimeout(() => {
      this.montrer(
        'attente',
        'Pas encore confirmé',
        "Le fournisseur n'a pas encore confirmé. Votre paiement sera pris en compte dès sa confirmation, sans rien refaire. Vous pouvez fermer.",
      );
    }, PATIENCE_MS);
    this.arreter = () => {
      // Reset first, so the several callers (conclure, fermer, destruction) can each ask for the
      // stop without running it twice.
      this.arreter = null;
      clearTimeout(delai);
      suivi.destroy();
      arreter();
    };
  }

  /**
   * Repeats until the server accepts or refuses, or the component is destroyed. Failed attempts
   * are followed by waits of 2, 5 and 15 seconds; from the fourth failure the index runs past the
   * array and 30 seconds applies.
   */
  private async capturer(paiementId: string, commande: string): Promise<void> {
    for (let essai = 0; !this.fin.destroyed; essai++) {
      try {
        await this.serveur.agir('paiement', 'capturer', { paiementId, commande });
        return;
      } catch (cause) {
        // Refusée, la fiche du paiement dira la suite.
        if (aRefuse(cause)) return;
        await attendre(REPRISES_MS[essai] ?? REPRISE_MS);
      }
    }
  }

  /**
   * Runs on each change of the record. A status that is neither failed nor paid returns early and
   * leaves the listener running.
   */
  private conclure(paiement: Paiement): void {
    const { statut, type, montant = 0, mois, annee } = paiement;
    // Remplacé par une demande plus récente, il ne sera jamais confirmé.
    if (statut === 'annule' || statut === 'echoue' || statut === 'remplace') {
      const titre = statut === 'annule' ? 'Paiement annulé' : 'Paiement non abouti';
      this.montrer('ko', titre, RIEN_DEBITE);
    } else if (statut === 'paye') {
      // Set before the discrepancy check, so a member's contribution leads to the contributions
      // page in both cases, and only once the dialog is closed.
      if (type === 'cotisation' && this.k.session()?.role === 'membre') {
        this.suite = () => void this.routeur.navigateByUrl('/m/cotisations');
      }
      const ecart = direEcart(paiement);
      // A discrepancy takes the place of the standard confirmation, whose text would announce the
      // payment as applied normally.
      if (ecart) {
        this.montrer('ok', ecart.titre, `${ecart.raison} ${ecart.suite}`);
        this.arreter?.();
        return;
      }
      // For a contribution with months janvier and février and year 2025, the text reads "janvier,
      // février 2025. Vos mois sont marqués payés." Missing months or year become empty text
      // rather than "undefined".
      const regle: Record<string, string> = {
        cotisation: `${(mois ?? []).join(', ')} ${annee ?? ''}. Vos mois sont marqués payés.`,
        evenement: 'votre participation est enregistrée. Merci !',
        tontine: 'votre versement à la tontine est enregistré. Merci !',
      };
      // An absent or unlisted type falls back to the general sentence.
      const suite = regle[type ?? ''] ?? 'votre paiement est enregistré. Merci !';
      this.montrer('ok', 'Paiement confirmé ✓', `${formatNombre(montant)} FCFA — ${suite}`);
    } else return;
    this.arreter?.();
  }
}
