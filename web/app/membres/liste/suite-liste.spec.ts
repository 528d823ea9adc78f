/*
 * Renders a 120-row list with its "show more" button and checks that focus moves to the first row
 * added at each click.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ParEtapes, SuiteListe } from './suite-liste';

@Component({
  imports: [SuiteListe],
  template: `
    <ul>
      @for (l of lignes.visibles(); track l.id) {
        <li>
          <button type="button">{{ l.id }}</button>
        </li>
      }
    </ul>
    @if (lignes.reste(); as reste) {
      <w-suite-liste [reste]="reste" (plus)="lignes.plus($event)" />
    }
  `,
})
class Liste {
  /**
   * 120 rows split into 40, 60 and 20, so the second click shows the last ones and removes the
   * button's component.
   */
  readonly lignes = new ParEtapes(signal(Array.from({ length: 120 }, (_, i) => ({ id: `${i}` }))));
}

it('mène à la première ligne ajoutée, même quand la suite était la dernière', async () => {
  const ecran = TestBed.createComponent(Liste);
  const hote = ecran.nativeElement as HTMLElement;
  document.body.append(hote);
  // Ids start at 0: after 40 rows the first new one is "40", and after 100 it is "100".
  for (const premiere of ['40', '100']) {
    await ecran.whenStable();
    hote.querySelector<HTMLElement>('w-suite-liste button')!.click();
    await ecran.whenStable();
    // Focus lands on the button inside the new row, whose text is the id.
    expect(document.activeElement?.textContent).toBe(premiere);
  }
  expect(hote.querySelector('w-suite-liste')).toBeNull();
});
