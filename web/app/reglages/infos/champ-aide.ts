/*
 * Wraps a field with a label and a help text that two independent states can reveal. ecrit follows
 * the focus of the element whose id is pour, and shows the help in place; ouverte is toggled by
 * the button and turns it into a floating bubble. The help stays in the DOM even when neither is
 * true, so an aria-describedby pointing to it keeps its target. Focus changes are read after a
 * short timer and ignored while a pointer is down, then read again on release.
 */
import { Component, DestroyRef, ElementRef, inject, input, signal } from '@angular/core';

/**
 * Un champ dont l'aide se montre tant qu'on y écrit, ou en bulle par son « ? » :
 *
 *   <w-champ-aide pour="cfg_nom" titre="Nom du groupe">
 *     <input id="cfg_nom" aria-describedby="cfg_nom_aide" />
 *     <ng-container aide>…</ng-container>
 *   </w-champ-aide>
 */
@Component({
  selector: 'w-champ-aide',
  template: `
    <div class="titre">
      <label [for]="pour()">{{ titre() }}</label>
      <button
        type="button"
        aria-label="Aide"
        title="Aide"
        [attr.aria-expanded]="ouverte()"
        (click)="ouverte.set(!ouverte())"
      >
        ?
      </button>
    </div>
    <ng-content />
    <small
      [id]="pour() + '_aide'"
      [class.bulle]="ouverte()"
      [class.w-hors-vue]="!ouverte() && !ecrit()"
    >
      <ng-content select="[aide]" />
    </small>
  `,
  styles: `
    :host {
      position: relative;
    }
    .titre {
      font-size: var(--t-aide);
      font-weight: 600;
    }
    /* Petit à l'œil, 44 px sous le doigt */
    button {
      position: relative;
      width: 20px;
      height: 20px;
      margin: -6px 0 -6px 6px;
      padding: 0;
      border: 1.5px solid var(--bord-fort);
      border-radius: 50%;
      color: var(--muted);
      font: 700 12px/1 var(--texte);
    }
    button::after {
      content: '';
      position: absolute;
      inset: -12px;
    }
    .bulle {
      position: absolute;
      z-index: var(--z-liste);
      top: 28px;
      left: 0;
      right: 0;
      padding: 12px 14px;
      border: 1px solid var(--bord);
      border-radius: var(--r-champ);
      background: var(--carte);
      box-shadow: var(--ombre-haute);
      color: var(--text);
    }
  `,
  host: {
    class: 'w-champ',
    '(focusin)': 'suivreFocus()',
    '(focusout)': 'suivreFocus()',
    '(document:pointerdown)': 'appuie = true',
    '(document:pointerup)': 'relacher()',
    '(document:pointercancel)': 'relacher()',
    '(document:click)': 'fermerDehors($event)',
    '(keydown.escape)': 'ouverte.set(false)',
  },
})
export class ChampAide {
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly pour = input.required<string>();
  readonly titre = input.required<string>();

  protected readonly ouverte = signal(false);
  protected readonly ecrit = signal(false);
  protected appuie = false;
  private minuterie = 0;

  constructor() {
    // A timer still pending would otherwise write to the state of a destroyed component.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.minuterie));
  }

  /** Jamais pendant un appui : ce qui est sous le doigt ne doit pas bouger. */
  protected suivreFocus(): void {
    clearTimeout(this.minuterie);
    // Moving between elements fires focusout then focusin. Waiting for the next task, with the
    // earlier timer cancelled, gives a single reading once the focus has settled.
    this.minuterie = window.setTimeout(() => {
      if (!this.appuie) this.ecrit.set(document.activeElement?.id === this.pour());
    });
  }

  protected relacher(): void {
    // The flag must fall before the call, or the reading it schedules would be ignored too. This
    // catches up on a focus change skipped during the press.
    this.appuie = false;
    this.suivreFocus();
  }

  protected fermerDehors({ target }: Event): void {
    // A click on the button is inside the host, so this listener does not undo the toggle it has
    // just made.
    if (this.ouverte() && !this.hote.contains(target as Node)) this.ouverte.set(false);
  }
}
