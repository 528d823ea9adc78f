import { Directive, output } from '@angular/core';

/**
 * Le fond autour d'un dialogue : le toucher, c'est renoncer.
 *
 *   <div class="w-fond-flou" (wFond)="annuler()"><div role="dialog" wModale>…</div></div>
 */
@Directive({
  selector: '[wFond]',
  host: {
    role: 'presentation',
    '(pointerdown)': 'parti = $event.target',
    '(click)': 'surClic($event)',
  },
})
export class Fond {
  readonly wFond = output<void>();
  /** Où le geste a commencé : une sélection de texte qui déborde du dialogue finit sur le fond. */
  protected parti: EventTarget | null = null;

  protected surClic({ target, currentTarget }: Event): void {
    if (target === currentTarget && (this.parti ?? target) === target) this.wFond.emit();
  }
}
