import { ChangeDetectionStrategy, Component, ViewEncapsulation, input } from '@angular/core';

/** Une page en attendant la vraie : un titre, et ce que l'espace sait déjà faire, en `section`. */
@Component({
  selector: 'w-page-provisoire',
  template: `
    <div class="w-page">
      @if (titre()) {
        <h1 class="w-titre-page">{{ titre() }}</h1>
      }
      <div><ng-content /></div>
    </div>
  `,
  // Les sections appartiennent à la page qui les écrit.
  encapsulation: ViewEncapsulation.None,
  styles: `
    w-page-provisoire {
      h1 {
        padding-block: var(--e4);
      }
      .w-page > div,
      .w-page > div > section {
        display: grid;
        grid-template-columns: minmax(0, 1fr);
        gap: var(--e5);
        align-items: start;
        max-width: 720px;
      }
      @media (min-width: 1200px) {
        .w-page > div:has(> :nth-child(2)) {
          grid-template-columns: repeat(2, minmax(0, 1fr));
          gap: var(--e8);
          max-width: none;
        }
      }
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class PageProvisoire {
  /** Sans titre, la page a déjà son en-tête. */
  readonly titre = input('');
}
