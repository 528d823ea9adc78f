/*
 * Checks that soignerTypographie, run as an app initializer before the component exists, puts
 * non-breaking spaces in both fixed and interpolated text.
 */
import { Component, provideAppInitializer, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { soignerTypographie } from './typographie';

@Component({ template: `<p>Code oublié ? {{ suite() }}</p>` })
class Phrase {
  readonly suite = signal('');
}

it('attache les signes doubles et les guillemets, dans le gabarit comme dans ce qui change', () => {
  TestBed.configureTestingModule({ providers: [provideAppInitializer(soignerTypographie)] });
  const vue = TestBed.createComponent(Phrase);
  // The colon in 14:30 has no space before it, so it must stay unchanged.
  vue.componentInstance.suite.set('Page « Groupes » : 12 % à 14:30');
  vue.detectChanges();
  expect((vue.nativeElement as HTMLElement).textContent).toBe(
    'Code oublié\u00a0? Page «\u00a0Groupes\u00a0»\u00a0: 12\u00a0% à 14:30',
  );
});
