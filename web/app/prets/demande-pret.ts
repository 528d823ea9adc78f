/*
 * Leads a member through three steps to a loan request: the loan, the repayment, then a summary.
 * The input signal feeds the form, a normalised request and a simulation computed locally, which
 * is shown at once. On reaching the summary, an effect asks the server for its own simulation, and
 * sending stays locked until that answer arrives. Any step back, or a change of the group or its
 * conditions during the summary, throws the server figures away, so what is sent matches what is
 * displayed.
 */
import {
  Component,
  DestroyRef,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { FormField, form, maxLength, validate } from '@angular/forms/signals';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Dialogues } from '@commun/kit/dialogues';
import { Fleches } from '@commun/kit/directives/fleches';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { montrerErreurs } from '@commun/kit/formulaire';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { formatNombre } from '@commun/regles/argent/montants';
import {
  MOTIF_MAX,
  dureesProposees,
  erreurDemande,
  reglagesPrets,
  simuler,
  texteTaux,
} from '@commun/regles/prets/conditions';
import type { ConditionsPrets, SimulationPret } from '@commun/regles/prets/enregistrements';
import {
  debutParDefaut,
  moisCourt,
  moisLisible,
  moisProposes,
} from '@commun/regles/prets/mois-prets';
import { Echeancier } from './echeancier';

const DUREE_DEPART = 3;
const SANS_RESEAU = 'Pas de connexion internet';

/**
 * Demander un prêt au groupe, pour soi. Le récapitulatif montre tout de suite les chiffres calculés
 * ici ; la demande ne part qu'une fois ceux du serveur arrivés, pour exactement ce qui est à l'écran.
 */
@Component({
  selector: 'w-demande-pret',
  imports: [Echeancier, Fleches, FormField, Icone, Montant, TempsDeVoir, Volet],
  templateUrl: './demande-pret.html',
  styleUrl: './demande-pret.css',
})
export class DemandePret {
  private readonly serveurPrets = inject(FonctionsServeur);
  private readonly dialogues = inject(Dialogues, { optional: true });
  private readonly vie = inject(DestroyRef);

  readonly groupeId = input.required<string>();
  /** Le champ `prets` de la fiche du groupe, tel quel. */
  readonly reglages = input<ConditionsPrets | null>(null);
  readonly lectureSeule = input(false, { transform: booleanAttribute });
  readonly ferme = output();
  private readonly volet = viewChild.required(Volet);

  protected readonly titres = ['Le prêt', 'Le remboursement', 'Récapitulatif'];
  protected readonly mois = moisProposes();
  protected readonly motifMax = MOTIF_MAX;

  protected readonly etape = signal(1);
  private readonly saisie = signal({
    montant: 0,
    motif: '',
    duree: DUREE_DEPART,
    debut: debutParDefaut(),
  });

  /**
   * Without the comparison by content, each new group record would rerun the effect below, erase
   * the server figures and lock sending again for nothing.
   */
  protected readonly r = computed(() => reglagesPrets({ prets: { ...this.reglages() } }), {
    // La fiche du groupe revient à chaque changement, même d'un autre de ses champs.
    equal: (a, b) => JSON.stringify(a) === JSON.stringify(b),
  });
  protected readonly durees = computed(() => dureesProposees(this.r().dureeMax));
  /**
   * The typed duration is capped, not overwritten: with 6 chosen and a maximum lowered to 4, this
   * gives 4, and 6 comes back if the maximum rises again.
   */
  protected readonly dureeEff = computed(() => Math.min(this.saisie().duree, this.r().dureeMax));
  /**
   * What goes to the server, both for the calculation and for the request: the capped duration and
   * the reason without surrounding spaces.
   */
  protected readonly demande = computed(() => {
    const saisie = this.saisie();
    return { ...saisie, duree: this.dureeEff(), motif: saisie.motif.trim() };
  });
  protected readonly f = form(this.saisie, (champ) => {
    maxLength(champ.motif, MOTIF_MAX);
    // The amount is judged with a fixed text in place of the reason, so that a reason not yet
    // written is not reported on the amount field.
    validate(champ.montant, () => this.juger('sans faute'));
    // The reason is judged only once the amount is valid; otherwise an error about the amount
    // would appear under both fields.
    validate(champ.motif, ({ value, stateOf }) =>
      stateOf(champ.montant).valid() ? this.juger(value()) : null,
    );
  });

  protected readonly local = computed(() =>
    simuler(this.saisie().montant, this.dureeEff(), this.saisie().debut, this.r()),
  );
  /**
   * Null means that no server answer holds for the request on display. The figures shown then fall
   * back to the local calculation, and sending is refused.
   */
  private readonly serveur = signal<SimulationPret | null>(null);
  protected readonly confirme = computed(() => this.serveur() !== null);
  protected readonly sim = computed(() => this.serveur() ?? this.local());
  protected readonly taux = computed(() => {
    const { taux, tauxMode } = this.sim();
    return texteTaux({ tauxActif: true, taux, tauxMode });
  });

  /**
   * Kept apart from the sending action, so that abandoning an outdated calculation does not touch
   * a request being sent.
   */
  private readonly calcul = new ActionEnCours();
  protected readonly envoi = new ActionEnCours();
  protected readonly envoye = signal(false);
  protected readonly erreur = computed(() => this.envoi.erreur() || this.calcul.erreur());

  protected readonly nombre = formatNombre;
  protected readonly moisLisible = moisLisible;
  protected readonly moisCourt = moisCourt;

  constructor() {
    // La même demande a pu être refusée depuis un envoi resté sans réponse : celle-ci en est une autre.
    this.serveurPrets.oublier('pret', 'demander');
    effect(() => {
      // Once the request is sent this turns false, so the effect does not start another
      // calculation and the figures returned with the sending stay on screen.
      const recapitulatif = this.etape() === 3 && !this.envoye();
      // Le groupe peut changer ses conditions pendant qu'on lit le récapitulatif.
      this.r();
      this.groupeId();
      // Untracked because verifier reads the whole request and the action's state: only the step,
      // the sent flag, the conditions and the group should restart the calculation.
      untracked(() => (recapitulatif ? void this.verifier() : this.calcul.lacher()));
    });
  }

  private juger(motif: string) {
    // The given reason replaces the one in the request, which lets both validators share the same
    // rule.
    const message = erreurDemande({ ...this.demande(), motif }, this.r());
    return message ? { kind: 'demande', message } : null;
  }

  protected suivant(): void {
    this.envoi.erreur.set('');
    // An invalid form keeps the step and reports its errors through the sending action's message,
    // the one the panel already displays.
    if (this.f().valid()) this.etape.update((etape) => etape + 1);
    else montrerErreurs(this.f, (message) => this.envoi.erreur.set(message));
  }

  /** Faux à la première étape, et après l'envoi : le volet se ferme. */
  protected readonly precedent = (): boolean => {
    if (this.envoye() || this.etape() === 1) return false;
    this.envoi.erreur.set('');
    // The member may now change the request, so the confirmed figures no longer hold. Coming back
    // to the summary asks for them again.
    this.serveur.set(null);
    this.etape.update((etape) => etape - 1);
    return true;
  };

  /** Une réponse qui n'est plus pour la demande affichée se perd. */
  protected verifier(): Promise<boolean> {
    // Lets go of the earlier calculation before starting the new one, and clears its figures so
    // that confirme is false in the meantime.
    this.calcul.lacher();
    this.serveur.set(null);
    return this.calcul.faire(
      async (encore) => {
        const corps = { groupeId: this.groupeId(), ...this.demande() };
        const { simulation } = await this.serveurPrets.lire('pret', 'simuler', corps);
        // The request may have changed while the server was answering; a late simulation would
        // otherwise confirm figures for another request.
        if (encore()) this.serveur.set(simulation);
      },
      { reseau: SANS_RESEAU, autre: 'Calcul impossible pour le moment.' },
    );
  }

  protected reverifier(): void {
    this.envoi.erreur.set('');
    void this.verifier();
  }

  protected async envoyer(): Promise<void> {
    // Holds the rule even if the button is triggered too early: nothing leaves in read-only mode
    // or before the server's figures are in.
    if (this.lectureSeule() || !this.confirme()) return;
    const fait = await this.envoi.faire(
      async () => {
        const corps = { groupeId: this.groupeId(), ...this.demande() };
        const { simulation } = await this.serveurPrets.agir('pret', 'demander', corps);
        // The figures returned with the request replace those of the preview, so the panel ends on
        // what the server answered last.
        this.serveur.set(simulation);
        this.envoye.set(true);
      },
      { reseau: SANS_RESEAU, autre: 'Envoi impossible pour le moment.' },
    );
    // Le volet s'est fermé entre-temps : l'échec se dit ailleurs.
    if (!fait && this.vie.destroyed) this.dialogues?.dire(this.envoi.erreur(), true);
  }

  protected fermer(): void {
    this.volet().fermer();
  }
}
