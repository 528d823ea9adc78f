/*
 * Turns a mark into five stars, each an outline with a gold copy clipped to the filled share. The
 * mark is first rounded to the nearest half, and both the drawing and the accessible label read
 * that rounded value, so they agree.
 */
import { Component, computed, input } from '@angular/core';

/** L'assiduité d'un membre, en cinq étoiles remplies par moitiés. */
@Component({
  selector: 'w-etoiles',
  template: `
    @for (part of etoiles(); track $index) {
      <svg viewBox="0 0 24 24" [attr.width]="taille()" [attr.height]="taille()" aria-hidden="true">
        <path
          [attr.d]="d"
          fill="none"
          stroke="#c9a24a"
          stroke-width="1.6"
          stroke-linejoin="round"
        />
        @if (part) {
          <!-- Ce dessin-là coupe ce qui dépasse de sa largeur. -->
          <svg [attr.width]="24 * part" height="24">
            <path class="or" [attr.d]="d" stroke-width="1.6" stroke-linejoin="round" />
          </svg>
        }
      </svg>
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      gap: 1px;
      vertical-align: middle;
    }
    .or {
      fill: var(--gold, #d9a322);
      stroke: var(--gold, #d9a322);
    }
  `,
  host: { role: 'img', '[attr.aria-label]': 'titre()', '[title]': 'titre()' },
})
export class Etoiles {
  readonly note = input(5);
  readonly taille = input(14);

  protected readonly d =
    'M12 2.5l2.94 5.95 6.56.96-4.75 4.63 1.12 6.53L12 17.48l-5.87 3.09 1.12-6.53L2.5 9.41l6.56-.96z';

  /**
   * 3.7 doubles to 7.4, rounds to 7 and gives 3.5.
   */
  private readonly demis = computed(() => Math.round(this.note() * 2) / 2);
  /**
   * Each star takes what is left after those before it, held between 0 and 1: 3.5 gives 1, 1, 1,
   * 0.5, 0. The half star is then clipped at 12 of its 24 units.
   */
  protected readonly etoiles = computed(() =>
    [0, 1, 2, 3, 4].map((k) => Math.min(1, Math.max(0, this.demis() - k))),
  );
  private readonly texte = computed(() => `${String(this.demis()).replace('.', ',')} sur 5`);
  protected readonly titre = computed(() => `Assiduité : ${this.texte()}`);
}
