import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import { formatNombre } from '@commun/regles/argent/montants';
import { moyensEnLigne } from '@commun/regles/argent/moyens-paiement';
import { modeModification } from '@commun/regles/tontine/votes';
import { TontineCotiser } from '../cotiser/tontine-cotiser';
import { TontineRecu } from '../recu/tontine-recu';
import { VoteTontine } from '../vote/vote-tontine';
import { CagnotteTour } from './cagnotte-tour';
import { HistoriqueTontine } from './historique-tontine';
import { TontineOuverte } from './tontine-ouverte';
import { ToursTontine } from './tours-tontine';
import { VersementsTontine } from './versements-tontine';

/**
 * Une tontine en gestion : la cagnotte du mois, qui a versé, les tirages, les cycles passés.
 *
 *   <w-volet-tontine
 *     [tontineId]="id"
 *     [tegui]="true"                 ouvert pour remettre la cagnotte du mois
 *     (ferme)="fermerVolet($event)"  le retirer ; une phrase à dire, s'il y en a une
 *     (modifier)="modifier($event)"  l'id : retirer le volet, ouvrir le formulaire
 *   />
 */
@Component({
  selector: 'w-volet-tontine',
  imports: [
    ...[Boites, CagnotteTour, HistoriqueTontine, Icone, Suivi, ToursTontine],
    ...[TontineCotiser, TontineRecu, VersementsTontine, Volet, VoteTontine],
  ],
  templateUrl: './volet-tontine.html',
  styleUrl: './volet-tontine.css',
  providers: [Dialogues],
})
export class VoletTontine {
  readonly tontineId = input.required<string>();
  readonly tegui = input(false);
  readonly ferme = output<string | undefined>();
  readonly modifier = output<string>();

  protected readonly o = new TontineOuverte(() => this.tontineId());
  private readonly volet = viewChild.required(Volet);
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  /** Un superviseur qui participe paie sa propre part. */
  protected readonly payer = signal(false);
  protected readonly moyens = computed(() => moyensEnLigne(this.o.g.groupe()));
  protected readonly nombre = formatNombre;
  /** Qui ajoute les participants acceptés : un administrateur, ou qui les a proposés. */
  protected readonly peutAppliquer = computed(() => {
    const { g, gestion } = this.o;
    return gestion && (g.estAdmin || this.o.t()?.demande?.par === g.uid);
  });
  protected readonly peutModifier = computed(() => {
    const mode = modeModification(this.o.t());
    return mode === 'appliquer' ? this.peutAppliquer() : this.o.gestion && mode !== 'verrouillee';
  });

  constructor() {
    // Demandé pour remettre la cagnotte : son formulaire s'ouvre dès que la tontine est là.
    const ouverture = effect(() => {
      const [t, courant] = [this.o.t(), this.o.courant()];
      if (t === undefined) return;
      untracked(() => {
        if (this.tegui() && this.o.gestion && courant?.membreId && this.o.remettable(courant))
          this.o.remise.set(courant.mois);
      });
      ouverture.destroy();
    });
    // Sur téléphone, il s'ouvrirait sous l'écran, et l'on ne verrait que « Confirmer à sa place ».
    effect(() => {
      if (this.o.remise()) untracked(() => this.amener('w-tontine-remise', 'center'));
    });
  }

  protected fermer(): void {
    this.volet().fermer();
  }

  protected basculerCal(): void {
    this.o.calOuvert.update((ouvert) => !ouvert);
    if (this.o.calOuvert()) this.amener('w-tours-tontine', 'start');
  }

  protected ouvrir(mois: string): void {
    this.o.ouvert.set(mois);
    this.o.calOuvert.set(true);
    this.amener(`[data-mois="${mois}"]`, 'center');
  }

  protected async supprimer(): Promise<void> {
    if (await this.o.supprimer()) this.fermer();
  }

  private amener(selecteur: string, block: ScrollLogicalPosition): void {
    const defiler = () =>
      this.hote
        .querySelector(selecteur)
        ?.scrollIntoView({ block, behavior: sansAnimation() ? 'auto' : 'smooth' });
    afterNextRender(defiler, { injector: this.injector });
  }
}
