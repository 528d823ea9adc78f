/*
 * Moves focus and choice to the neighbouring tab or radio when an arrow key is pressed in the
 * group. Choix injects this directive to learn the group's role, and its click handler does the
 * actual choosing.
 */
import { Directive, ElementRef, inject } from '@angular/core';

const PAS: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowDown: 1,
  ArrowLeft: -1,
  ArrowUp: -1,
};

/** Des onglets ou des choix : les flèches passent au voisin, comme l'annoncent les lecteurs d'écran. */
@Directive({
  selector: '[role=tablist], [role=radiogroup]',
  host: { '(keydown)': 'passer($event)' },
})
export class Fleches {
  private readonly groupe = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /**
   * Read once at creation; a later role change goes unseen.
   */
  readonly role = this.groupe.getAttribute('role');

  protected passer(touche: KeyboardEvent): void {
    const pas = PAS[touche.key];
    if (!pas || touche.altKey || touche.ctrlKey || touche.metaKey) return;
    const choix = [...this.groupe.querySelectorAll<HTMLElement>('[role=tab], [role=radio]')];
    const ici = choix.indexOf(touche.target as HTMLElement);
    // `at` accepts -1, so going back from the first lands on the last.
    const voisin = ici < 0 ? null : choix.at((ici + pas) % choix.length);
    if (!voisin) return;
    touche.preventDefault();
    voisin.focus();
    voisin.click();
  }
}
