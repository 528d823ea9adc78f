/*
 * Checks that Txt puts starred passages in bold, keeps the spaces around them and shows tags as
 * plain text.
 */
import { TestBed } from '@angular/core/testing';
import { Txt } from './txt';

it('met en gras sans perdre les blancs, et n’interprète aucune balise', () => {
  const vue = TestBed.createComponent(Txt);
  vue.componentRef.setInput('t', 'dans **5 min** ou <i>demain</i>');
  vue.detectChanges();
  const hote = vue.nativeElement as HTMLElement;
  expect(hote.textContent).toBe('dans 5 min ou <i>demain</i>');
  expect(hote.querySelector('b')?.textContent).toBe('5 min');
});
