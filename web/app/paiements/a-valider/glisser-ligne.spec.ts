/*
 * Tests the sliding row with simulated fingers inside a small host component that stores the open
 * state, as a real parent would. `monter` supplies a fixed width and a hand-driven clock, since
 * the result of a slide depends on distance, speed and the time since the last one. Positions are
 * read from the `--x` property.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { GlisserLigne } from './glisser-ligne';

/**
 * The first button is the action uncovered by the slide, the second belongs to the row's content;
 * `touches` records the clicks that get through.
 */
@Component({
  imports: [GlisserLigne],
  template: `
    <div wGlisserLigne [ouverte]="ouverte()" [gele]="gele()" (ouverteChange)="ouverte.set($event)">
      <button data-action-glissee (click)="touches.push('refuser')">Refuser</button>
      <button (click)="touches.push('valider')">Valider</button>
    </div>
  `,
})
class Ligne {
  readonly ouverte = signal(false);
  readonly gele = signal(false);
  readonly touches: string[] = [];
}

function monter() {
  const ecran = TestBed.createComponent(Ligne);
  ecran.detectChanges();
  const ligne = (ecran.nativeElement as HTMLElement).querySelector('div')!;
  // A fixed width makes the resistance predictable: the free travel is 0.55 × 300 = 165 px.
  Object.defineProperty(ligne, 'offsetWidth', { value: 300 });
  let maintenant = 1000;
  // An event's `timeStamp` cannot be assigned, so it is redefined on the instance with the test's
  // clock.
  const dater = (evenement: Event) =>
    Object.defineProperty(evenement, 'timeStamp', { value: maintenant });
  const pointer = (type: string, x: number, y = 0) => {
    const geste = { pointerId: 1, clientX: 200 + x, clientY: y, bubbles: true };
    ligne.dispatchEvent(dater(new PointerEvent(`pointer${type}`, geste)));
    ecran.detectChanges();
  };
  return {
    ecran: ecran.componentInstance,
    x: () => ligne.style.getPropertyValue('--x'),
    pointer,
    /** Le doigt va en `x` en `duree` millisecondes, puis se lève. */
    glisser(x: number, duree = 1000, fin = 'up') {
      pointer('down', 0);
      maintenant += duree;
      pointer('move', x);
      pointer(fin, x);
    },
    // `rang` 0 is the hidden action and 1 the content; `apres` is the time since the slide ended.
    toucher(rang: number, apres = 1000) {
      maintenant += apres;
      const clic = new MouseEvent('click', { bubbles: true, cancelable: true });
      ligne.querySelectorAll('button')[rang]!.dispatchEvent(dater(clic));
      ecran.detectChanges();
    },
  };
}

// Slow slides are judged by position, with the limit at -34 px. The flick covers 10 px in 25 ms,
// or 0.4 px/ms, above the 0.35 needed to open whatever the distance.
it.each([
  { cas: 'lentement de 40 px', x: -40, ouvre: true },
  { cas: 'lentement de 30 px', x: -30, ouvre: false },
  { cas: 'd’un coup sec de 10 px', x: -10, duree: 25, ouvre: true },
  { cas: 'vers la droite', x: 100, ouvre: false },
  { cas: 'puis annulée', x: -100, fin: 'cancel', ouvre: false },
])('glissée $cas : ouverte, $ouvre', ({ x, duree, fin, ouvre }) => {
  const ligne = monter();
  ligne.glisser(x, duree, fin);
  expect([ligne.ecran.ouverte(), ligne.x()]).toEqual([ouvre, ouvre ? '-76px' : '0px']);
});

it('résiste aux deux bouts de sa course, et laisse la page défiler', () => {
  const ligne = monter();
  ligne.pointer('down', 0);
  // 100 px past the 165 px of travel count for a quarter: 165 + 25 = 190. To the right, 50 px
  // count for a fifth: 10.
  ligne.pointer('move', -265);
  expect(ligne.x()).toBe('-190px');
  ligne.pointer('move', 50);
  expect(ligne.x()).toBe('10px');
  ligne.pointer('up', 50);

  ligne.pointer('down', 0);
  // As much down as sideways is taken for scrolling, and the gesture stays dropped even when the
  // finger then goes far left.
  ligne.pointer('move', -10, 10);
  ligne.pointer('move', -80, 10);
  expect(ligne.x()).toBe('0px');
});

it('un toucher qui finit un glissement ne valide rien ; sur une ligne ouverte, il la referme', () => {
  const ligne = monter();
  ligne.glisser(-80);
  // 100 ms after the slide is within the 350 ms rest, so the click is swallowed and the row stays
  // open.
  ligne.toucher(1, 100);
  expect([ligne.ecran.touches, ligne.ecran.ouverte()]).toEqual([[], true]);
  ligne.toucher(1);
  expect([ligne.ecran.touches, ligne.ecran.ouverte()]).toEqual([[], false]);
  ligne.ecran.ouverte.set(true);
  // On an open row the uncovered action still receives its click.
  ligne.toucher(0);
  expect(ligne.ecran.touches).toEqual(['refuser']);
});

it('gelée, elle ne bouge pas', () => {
  const ligne = monter();
  ligne.ecran.gele.set(true);
  // A release with no gesture under way must do nothing.
  ligne.pointer('up', 0);
  ligne.glisser(-80);
  expect(ligne.x()).toBe('0px');
});
