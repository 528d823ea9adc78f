import { Component, inject } from '@angular/core';
import { GuideTuvo } from '../../guide/guide-tuvo';

/** La barre qui se vide pendant un silence : vide, la phrase part. Chaque mot entendu la remplit. */
@Component({
  selector: 'w-silence-tuvo',
  template: `
    @for (silence of [guide.silence()]; track silence?.n) {
      @if (silence) {
        <i [style.animation-duration.ms]="silence.ms"></i>
      }
    }
  `,
  styles: `
    :host {
      display: block;
      flex: none;
      height: 4px;
      background: var(--red-pale);
      overflow: clip;
    }
    i {
      display: block;
      height: 100%;
      background: var(--red);
      transform-origin: 0 0;
      animation: vider linear;
    }
    @keyframes vider {
      to {
        transform: scaleX(0);
      }
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class SilenceTuvo {
  protected readonly guide = inject(GuideTuvo);
}
