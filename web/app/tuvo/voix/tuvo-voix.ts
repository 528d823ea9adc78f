import {
  Component,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  input,
  viewChild,
} from '@angular/core';
import { TextesApp } from '@commun/donnees/textes-app';
import { Icone } from '@commun/kit/icone';
import { PointsTuvo } from '../conversation/points-tuvo';
import { SilenceTuvo } from '../conversation/silence-tuvo';
import { TuvoConversation } from '../conversation/tuvo-conversation';
import { GuideTuvo } from '../../guide/guide-tuvo';

/** Parler à Tuvo sans quitter la page : ce qu'il entend, puis sa réponse. */
@Component({
  selector: 'w-tuvo-voix',
  imports: [Icone, PointsTuvo, SilenceTuvo, TuvoConversation],
  templateUrl: './tuvo-voix.html',
  styleUrl: './tuvo-voix.css',
  host: { '(document:keydown.escape)': 'surEchap($event)' },
})
export class TuvoVoix {
  protected readonly guide = inject(GuideTuvo);
  protected readonly textes = inject(TextesApp);
  private readonly croix = viewChild.required<ElementRef<HTMLButtonElement>>('croix');

  readonly gestion = input(false);

  protected readonly etat = computed(() => {
    if (this.guide.ecoute()) return 'ecoute';
    if (this.guide.reflechit()) return 'reflechit';
    return this.guide.parle() ? 'parle' : 'repos';
  });
  protected readonly echange = computed(
    () => this.guide.conversation().length > 0 || this.guide.reflechit(),
  );
  protected readonly exemple = computed(() => {
    if (this.guide.typeGroupe()?.fonctions.membres === false)
      return 'Comment ajouter une dépense ?';
    if (!this.gestion()) return 'Suis-je à jour de mes cotisations ?';
    return this.guide.ia()?.peutPreparer
      ? 'Awa Ndiaye a payé novembre en espèces'
      : 'Qui est en retard ce mois-ci ?';
  });

  constructor() {
    afterNextRender(() => this.garderFocus());
  }

  /** Les boutons du bas changent avec ce que fait Tuvo : le focus les quitte avant eux. */
  protected garderFocus(): void {
    this.croix().nativeElement.focus({ preventScroll: true });
  }

  /** Un dialogue ouvert par-dessus a pris la touche pour lui. */
  protected surEchap(touche: Event): void {
    if (!touche.defaultPrevented) this.guide.fermerVoix();
  }
}
