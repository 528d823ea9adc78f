import { Component } from '@angular/core';

/** Trois points qui battent : Tuvo réfléchit. */
@Component({
  selector: 'w-points-tuvo',
  template: '<i></i><i></i><i></i>',
  styles: `
    :host {
      display: inline-flex;
      gap: 4px;
      margin-right: 4px;
    }
    i {
      width: 7px;
      height: 7px;
      border-radius: 50%;
      background: currentColor;
      animation: battre 1.2s ease-in-out infinite;
    }
    i:nth-child(2) {
      animation-delay: 0.16s;
    }
    i:nth-child(3) {
      animation-delay: 0.32s;
    }
    @keyframes battre {
      50% {
        opacity: 0.3;
        translate: 0 -3px;
      }
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class PointsTuvo {}
