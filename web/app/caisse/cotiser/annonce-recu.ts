/*
 * Shows a receipt notice that fades and then leaves the page by itself. The effect drives etat
 * from 'vue' to 'part' at 3000 ms and to 'partie' at 3300 ms, and the template follows: full,
 * transparent, removed. The status container stays in place throughout.
 */
import { Component, computed, effect, input, signal } from '@angular/core';
import { MODE_ESPECES } from '@commun/regles/argent/moyens-paiement';

const VUE_MS = 3000;
/**
 * Must match the 0.3s opacity transition in the styles: any shorter and the paragraph is removed
 * before it has finished fading.
 */
const FONDU_MS = 300;

/** Dit, le temps de le lire, que ce mode de paiement enverra un reçu au membre. */
@Component({
  selector: 'w-annonce-recu',
  template: `
    <div role="status">
      @if (etat() !== 'partie') {
        <p class="w-note vert" [class.part]="etat() === 'part'">
          <span>
            Un reçu numéroté sera envoyé à <b>{{ nom() }}</b>, qui confirmera {{ quoi() }}.
          </span>
        </p>
      }
    </div>
  `,
  styles: `
    p {
      margin-top: var(--e3);
      font-size: var(--t-aide);
      transition: opacity 0.3s;
    }
    .part {
      opacity: 0;
    }
    @media (prefers-reduced-motion: reduce) {
      p {
        transition: none;
      }
    }
  `,
})
export class AnnonceRecu {
  readonly nom = input.required<string>();
  readonly mode = input.required<string>();

  protected readonly etat = signal<'vue' | 'part' | 'partie'>('vue');
  protected readonly quoi = computed(() =>
    this.mode() === MODE_ESPECES ? 'avoir remis l’argent' : 'son virement',
  );

  constructor() {
    effect((surFin) => {
      // Read only to make the effect depend on it: a change of mode shows the notice again from
      // the start.
      this.mode();
      this.etat.set('vue');
      const fondu = setTimeout(() => this.etat.set('part'), VUE_MS);
      const fin = setTimeout(() => this.etat.set('partie'), VUE_MS + FONDU_MS);
      // Without this, timers from the previous mode would hide the new notice too early.
      surFin(() => {
        clearTimeout(fondu);
        clearTimeout(fin);
      });
    });
  }
}
