import {
  Component,
  ElementRef,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { formatMontant } from '@commun/regles/argent/montants';
import { GuideTuvo, type MessageTuvo } from '../../guide/guide-tuvo';
import { lignesProposition, montantProposition, titreProposition } from '../presenter-proposition';
import type { PropositionTuvo } from '../../guide/proposition-tuvo';
import { PointsTuvo } from './points-tuvo';

/** Le temps que le nouveau tour ait sa place. */
const SUIVRE_MS = 30;
/** De la question, il reste la fin au-dessus de sa réponse. */
const AU_DESSUS_PX = 56;

/** Ce que la personne et Tuvo se sont dit, et les saisies qu'il a préparées. */
@Component({
  selector: 'w-tuvo-conversation',
  imports: [Icone, PointsTuvo, TempsDeVoir],
  templateUrl: './tuvo-conversation.html',
  styleUrl: './tuvo-conversation.css',
  host: { 'aria-live': 'polite' },
})
export class TuvoConversation {
  protected readonly guide = inject(GuideTuvo);
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** Le dernier échange seulement. */
  readonly dernier = input(false, { transform: booleanAttribute });
  readonly recommencer = output();

  protected readonly messages = computed(() => {
    const tours = this.guide.conversation();
    if (!this.dernier()) return tours;
    const question = tours.map(({ role }) => role).lastIndexOf('user');
    return tours.slice(question < 0 ? -1 : question);
  });

  /** Les saisies déjà ouvertes d'ici. */
  protected readonly faites = signal<ReadonlySet<string>>(new Set());

  protected readonly titre = titreProposition;
  protected readonly lignes = (p: PropositionTuvo) => lignesProposition(p, this.guide.debutAnnee());

  constructor() {
    effect((annuler) => {
      this.guide.conversation();
      this.guide.reflechit();
      const minuteur = setTimeout(() => this.suivre(), SUIVRE_MS);
      annuler(() => clearTimeout(minuteur));
    });
  }

  /** Garde le tour le plus récent sous les yeux. */
  private suivre(): void {
    const corps = this.hote.closest('.corps');
    if (!corps) return;
    if (!this.dernier()) {
      corps.scrollTop = corps.scrollHeight;
      return;
    }
    const reponse = Array.from(this.hote.querySelectorAll('.tuvo:not(.pense)')).at(-1);
    const ecart = reponse
      ? reponse.getBoundingClientRect().top - corps.getBoundingClientRect().top
      : -Infinity;
    corps.scrollTop = Math.max(0, corps.scrollTop + ecart - AU_DESSUS_PX);
  }

  protected cle({ id }: MessageTuvo, rang: number): string {
    return `${id}:${rang}`;
  }

  protected montant(p: PropositionTuvo): string {
    return formatMontant(montantProposition(p));
  }

  /** `auto` : l'enregistrer dès que son écran l'a reçue. */
  protected ouvrir(p: PropositionTuvo, m: MessageTuvo, rang: number, auto: boolean): void {
    this.faites.update((faites) => new Set(faites).add(this.cle(m, rang)));
    void this.guide.preparer(p, auto);
  }

  protected nouvelle(): void {
    this.guide.nouvelleConversation();
    this.faites.set(new Set());
    this.recommencer.emit();
  }
}
