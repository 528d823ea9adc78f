/*
 * Form that records the handover of one month's pot. The amount starts at the sum collected and
 * can be lowered but not exceed it, and the difference is announced as staying in the cash box.
 * One computed error message disables the button, explains why and stops the sending. Once valid,
 * the data go to the store, and the sentence to announce is passed to the parent through `fait`.
 * The parent supplies the collected sum and decides when the form closes.
 */
import {
  Component,
  DestroyRef,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { ChoixMode } from '@commun/kit/modes-paiement';
import { formatNombre } from '@commun/regles/argent/montants';
import { moisEnClair } from '@commun/regles/tontine/mois-tontine';
import { MODES_VERSEMENT_TONTINE } from '@commun/regles/tontine/saisie';
import { Plateforme } from '../../plateforme/plateforme';

/** Un responsable note la cagnotte qu'il remet : combien, et comment. */
@Component({
  selector: 'w-tontine-remise',
  imports: [ChoixMode, Montant, TempsDeVoir],
  template: `
    <form novalidate (submit)="$event.preventDefault(); remettre()">
      <label class="w-champ">
        <span
          >Montant remis à {{ nom() }} <span class="w-repere">{{ repere() }}</span></span
        >
        <input
          wMontant
          aria-label="Montant remis"
          [chiffresMax]="10"
          [attr.aria-invalid]="!!erreurMontant()"
          [(value)]="montant"
        />
        <span class="unite">FCFA</span>
        @if (reste() > 0) {
          <small>{{ nombre(reste()) }} FCFA restent dans la caisse.</small>
        }
      </label>
      <w-choix-mode
        sansRecu
        dansLOrdre
        aria-label="Mode de remise"
        [modes]="modes"
        [valeur]="mode()"
        (choisi)="mode.set($event)"
      />
      @if (envoi.erreur(); as erreur) {
        <p class="w-note rouge" role="alert">{{ erreur }}</p>
      }
      <footer>
        <button type="button" class="w-btn" (click)="fermer.emit()">Annuler</button>
        <button
          class="w-btn w-btn-or"
          wTempsDeVoir
          [disabled]="envoi.enCours() || !!erreurMontant()"
        >
          {{ envoi.enCours() ? 'Enregistrement…' : '✓ Confirmer' }}
        </button>
      </footer>
      @if (erreurMontant(); as erreur) {
        <p class="w-discret">{{ erreur }}</p>
      }
    </form>
  `,
  styles: `
    form {
      display: grid;
      gap: var(--e3);
    }
    input {
      height: 56px;
      font: 800 28px/1 var(--titre);
    }
    /* Un long nom met le libellé sur deux lignes : la monnaie reste dans le champ. */
    .unite {
      grid-row: 2;
      top: 0.7px;
      line-height: 56px;
    }
    footer {
      display: flex;
      gap: var(--e2);
    }
    footer > :last-child {
      flex: 1;
    }
  `,
})
export class TontineRemise {
  readonly tontineId = input.required<string>();
  readonly mois = input.required<string>();
  readonly nom = input('le bénéficiaire');
  /** Ce qui le distingue d'un autre du même nom. */
  readonly repere = input('');
  /** Ce qui est rassemblé pour ce mois : on ne remet pas plus. `undefined` quand on ne le sait pas. */
  readonly collecte = input<number | undefined>(0);
  /** La personne y renonce. */
  readonly fermer = output<void>();
  /** C'est noté : la phrase à dire. */
  readonly fait = output<string>();

  private readonly store = inject(TontinesGroupe);
  private readonly plateforme = inject(Plateforme);
  /**
   * Tells whether the form is still displayed when the answer arrives: emitting from an output
   * after its component is destroyed throws an error in Angular.
   */
  private readonly vie = inject(DestroyRef);
  /**
   * Separate from the one in `TontineOuverte` and created without a callback: its error is read by
   * the template and stays in the form, next to what was typed.
   */
  protected readonly envoi = new ActionEnCours();
  protected readonly modes = MODES_VERSEMENT_TONTINE;
  protected readonly nombre = formatNombre;

  // Un versement noté entre-temps change la somme à remettre.
  protected readonly montant = linkedSignal(() => this.collecte() ?? 0);
  /**
   * With 60 000 collected and 50 000 typed, 10 000 remain. Typing more than was collected makes
   * this negative, and the template then shows nothing.
   */
  protected readonly reste = computed(() => (this.collecte() ?? 0) - this.montant());
  protected readonly mode = signal('Espèces');
  /**
   * An empty text means the amount can be sent. Undefined is tested first, because a sum not yet
   * known is not an empty pot. With 60 000 collected, 0 and 60 001 are refused while 1 and 60 000
   * pass.
   */
  protected readonly erreurMontant = computed(() => {
    const [montant, collecte] = [this.montant(), this.collecte()];
    if (collecte === undefined) return 'Les cotisations du groupe ne sont pas encore là.';
    if (collecte <= 0) return 'Aucun versement enregistré pour ce mois : rien à remettre.';
    return montant <= 0 || montant > collecte ? `De 1 à ${formatNombre(collecte)} FCFA.` : '';
  });

  constructor() {
    // Une cagnotte annulée ailleurs se remet de nouveau ; déjà remise, le serveur la refuse.
    this.store.oublier();
  }

  protected async remettre(): Promise<void> {
    // Same condition as the button's, so the method holds the limits by itself, however it is
    // called.
    if (this.erreurMontant()) return;
    // Read before the wait: the inputs may change while the request is under way, and the sentence
    // must name the month that was sent.
    const mois = this.mois();
    const donnees = {
      tontineId: this.tontineId(),
      mois,
      mode: this.mode(),
      montant: this.montant(),
    };
    await this.envoi.faire(async () => {
      // This `montant` comes from the answer and hides the typed one, so the sentence states the
      // amount the server returned.
      const { montant } = await this.store.agir('remettre', donnees);
      const dit = `Cagnotte de ${moisEnClair(mois)} remise : ${formatNombre(montant)} FCFA`;
      // La liste a pu montrer la remise, et retirer ce formulaire, avant cette réponse.
      if (this.vie.destroyed) this.plateforme.succes(dit);
      else this.fait.emit(dit);
    }, 'Remise impossible : réessayez.');
  }
}
