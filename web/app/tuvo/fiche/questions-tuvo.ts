import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  inject,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { Icone } from '@commun/kit/icone';
import { GuideTuvo } from '../../guide/guide-tuvo';
import type { IdAide, QuestionTuvo } from '../../guide/pages-tuvo';

/** Une question, et la page dont elle parle. */
export interface QuestionPlacee {
  page: IdAide;
  /** Le nom de cette page. */
  nom: string;
  question: QuestionTuvo;
  /** Elle vient d'une autre page que celle à l'écran. */
  autre: boolean;
}

/** Pendant ce temps, la liste ne défile que d'elle-même. */
const CALME_MS = { ouverture: 500, fermeture: 400 };
const REPLACER_MS = 30;
/** Une question s'arrête juste sous le bord de la liste. */
const BORD_PX = 2;
const ARRIVEE_PX = 4;

let listes = 0;

/** Des questions numérotées, une réponse à la fois. En défilant, une réponse lue se replie seule. */
@Component({
  selector: 'w-questions-tuvo',
  imports: [Icone],
  templateUrl: './questions-tuvo.html',
  styleUrl: './questions-tuvo.css',
})
export class QuestionsTuvo {
  protected readonly guide = inject(GuideTuvo);
  private readonly injecteur = inject(Injector);
  private readonly liste = viewChild.required<ElementRef<HTMLElement>>('liste');
  protected readonly ident = `tuvo-question-${++listes}-`;

  readonly questions = input.required<readonly QuestionPlacee[]>();
  /** Le texte exact de la question dépliée au départ. */
  readonly depart = input<string>();
  readonly ouvrirPage = output<QuestionPlacee>();

  protected readonly ouverte = linkedSignal<string | undefined, QuestionTuvo | null>({
    source: this.depart,
    computation: (depart) =>
      this.questions().find(({ question }) => question.q === depart)?.question ?? null,
  });

  private calmeJusqua = 0;
  private image = 0;

  constructor() {
    afterNextRender(() => this.amener('instant'));
    inject(DestroyRef).onDestroy(() => cancelAnimationFrame(this.image));
  }

  protected etapes(reponse: QuestionTuvo['r']): readonly string[] | null {
    return typeof reponse === 'string' ? null : reponse;
  }

  protected basculer(question: QuestionTuvo): void {
    const ouvre = this.ouverte() !== question;
    this.ouverte.set(ouvre ? question : null);
    if (!ouvre) return;
    afterNextRender(() => this.amener(sansAnimation() ? 'instant' : 'smooth'), {
      injector: this.injecteur,
    });
  }

  /** Amène la question dépliée en haut de la liste. */
  private amener(behavior: ScrollBehavior): void {
    const rang = this.rangOuvert();
    if (rang < 0) return;
    this.calmeJusqua = performance.now() + CALME_MS.ouverture;
    this.liste().nativeElement.scrollTo({ top: this.place(rang), behavior });
  }

  protected auDefilement(): void {
    if (this.image || !this.ouverte() || performance.now() < this.calmeJusqua) return;
    this.image = requestAnimationFrame(() => {
      this.image = 0;
      this.replierLue();
    });
  }

  /** La question suivante arrive en haut : la réponse d'avant est lue. */
  private replierLue(): void {
    const rang = this.rangOuvert();
    const suivante = this.cartes()[rang + 1];
    if (rang < 0 || !suivante) return;
    const liste = this.liste().nativeElement;
    const reste = suivante.getBoundingClientRect().top - liste.getBoundingClientRect().top;
    if (reste > ARRIVEE_PX) return;
    this.ouverte.set(null);
    this.calmeJusqua = performance.now() + CALME_MS.fermeture;
    setTimeout(() => (liste.scrollTop = this.place(rang + 1)), REPLACER_MS);
  }

  private rangOuvert(): number {
    return this.questions().findIndex(({ question }) => question === this.ouverte());
  }

  private cartes(): HTMLElement[] {
    return Array.from(this.liste().nativeElement.children) as HTMLElement[];
  }

  /** Où faire défiler la liste pour cette carte ; collée en haut, sa propre position ne le dit plus. */
  private place(rang: number): number {
    const avant = this.cartes().slice(0, rang);
    const hauteur = avant.reduce((somme, carte) => somme + carte.offsetHeight, 0);
    return Math.max(0, hauteur - BORD_PX);
  }
}
