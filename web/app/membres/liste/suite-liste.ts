import {
  Component,
  DestroyRef,
  ElementRef,
  EnvironmentInjector,
  type Signal,
  type WritableSignal,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';

const PREMIERS = 40;
const SUIVANTS = 60;
/**
 * D'elles-mêmes, les lignes arrivent par lots. Trop petits, ils coûtent plus qu'ils n'apportent : à
 * chacun, toute la page se remet en place. Trop grands, le doigt attendrait.
 */
const LOT = 12;
/** Une ligne, une tuile ou un rang de tableau. */
const LIGNES = 'li, tr, w-carte-membre';

/**
 * Les premières lignes d'une longue liste, puis la suite ; une autre liste se montre depuis son début.
 * `laquelle` dit quand c'en est une autre, pour celle où l'on ajoute et supprime sous ses yeux.
 */
export class ParEtapes<E extends { id: string }> {
  private readonly liste: Signal<readonly E[]>;
  private readonly nb: WritableSignal<number>;
  readonly visibles = computed(() => this.liste().slice(0, this.nb()));
  readonly reste = computed(() => Math.max(0, this.liste().length - this.nb()));

  constructor(
    liste: Signal<readonly E[]>,
    // Comparé : une fiche modifiée ailleurs ne ramène pas au début.
    laquelle: () => string = () => `${liste().length}/${liste()[0]?.id}`,
  ) {
    this.liste = liste;
    this.nb = linkedSignal({ source: computed(laquelle), computation: () => PREMIERS });
  }

  plus(lignes = SUIVANTS): void {
    this.nb.update((n) => n + lignes);
  }
}

/**
 * Sous une longue liste : la suite arrive d'elle-même avant qu'on touche la fin.
 *
 *   @if (lignes.reste(); as reste) { <w-suite-liste [reste]="reste" (plus)="lignes.plus($event)" /> }
 */
@Component({
  selector: 'w-suite-liste',
  template: `
    <button type="button" class="w-btn" (click)="montrer()">
      Afficher la suite ({{ reste() }})
    </button>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--e5) 0;
      text-align: center;
    }
  `,
})
export class SuiteListe {
  readonly reste = input.required<number>();
  /** À combien de pixels de la fin de la liste la suite arrive. */
  readonly avance = input(900);
  /** Combien de lignes ajouter. */
  readonly plus = output<number>();

  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  // La dernière suite emporte ce composant avant d'être dessinée.
  private readonly injector = inject(EnvironmentInjector);

  constructor() {
    if (typeof IntersectionObserver !== 'function') return;
    const fin = inject(DestroyRef);
    afterNextRender(() => {
      const vigie = new IntersectionObserver(
        (entrees) => {
          if (!entrees.at(-1)?.isIntersecting) return;
          this.plus.emit(LOT);
          // Encore en vue après ces lignes, la fin ne préviendrait plus : la regarder à nouveau.
          vigie.unobserve(this.hote);
          vigie.observe(this.hote);
        },
        { rootMargin: `${this.avance()}px 0px` },
      );
      vigie.observe(this.hote);
      fin.onDestroy(() => vigie.disconnect());
    });
  }

  /** La première des lignes demandées prend le focus, que le bouton perdrait en reculant. */
  protected montrer(): void {
    const liste = this.hote.parentElement!;
    const lignes = () => Array.from(liste.querySelectorAll<HTMLElement>(LIGNES));
    const avant = new Set(lignes());
    this.plus.emit(SUIVANTS);
    const suivre = () => {
      const ligne = lignes().find((l) => !avant.has(l));
      const bouton = ligne?.querySelector<HTMLElement>('button, a');
      if (ligne && !bouton) ligne.tabIndex = -1;
      (bouton ?? ligne)?.focus();
    };
    afterNextRender(suivre, { injector: this.injector });
  }
}
