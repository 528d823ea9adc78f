import { Directive, computed, inject, input, output } from '@angular/core';
import { Fleches } from './fleches';

const ROLES: Readonly<Record<string, string>> = { tablist: 'tab', radiogroup: 'radio' };

/**
 * Un bouton parmi d'autres : il dit s'il est pris, et se prend d'un appui.
 *
 *   <div class="w-chips" role="group" aria-label="Année">
 *     @for (annee of annees(); track annee) {
 *       <button class="w-chip" [wChoix]="annee" [(choisi)]="an">{{ annee }}</button>
 *     }
 *   </div>
 *
 * Dans un `tablist` c'est un onglet, dans un `radiogroup` une réponse : les flèches y passent de l'un
 * à l'autre, et la touche de tabulation s'arrête au seul qui est pris.
 */
@Directive({
  selector: 'button[wChoix]',
  host: {
    type: 'button',
    '[class.on]': 'pris()',
    '[attr.role]': 'role',
    '[attr.aria-pressed]': 'role ? null : pris()',
    '[attr.aria-selected]': "role === 'tab' ? pris() : null",
    '[attr.aria-checked]': "role === 'radio' ? pris() : null",
    '[attr.tabindex]': 'role && !pris() && choisi() ? -1 : null',
    '(click)': 'choisiChange.emit(wChoix())',
  },
})
export class Choix<T> {
  readonly wChoix = input.required<NoInfer<T>>();
  readonly choisi = input.required<T>();
  readonly choisiChange = output<T>();

  protected readonly role = ROLES[inject(Fleches, { optional: true })?.role ?? ''] ?? null;
  protected readonly pris = computed(() => this.wChoix() === this.choisi());
}
