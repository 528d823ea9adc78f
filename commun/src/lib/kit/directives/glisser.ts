import { Directive, output } from '@angular/core';

const GLISSE_MIN = 40;
/** Plus penché, le doigt fait défiler la page. */
const PENTE = 1.3;

/** Un doigt qui glisse de côté : 1 vers la suite (à gauche), -1 vers ce qui précède. */
@Directive({
  selector: '[wGlisser]',
  host: {
    '(touchstart)': 'debut($event)',
    '(touchend)': 'fin($event)',
    '[style.touch-action]': '"pan-y"',
  },
})
export class Glisser {
  readonly wGlisser = output<-1 | 1>();
  private depart: Touch | undefined;

  protected debut({ touches }: TouchEvent): void {
    this.depart = touches[0];
  }

  protected fin({ changedTouches }: TouchEvent): void {
    const [de, a] = [this.depart, changedTouches[0]];
    this.depart = undefined;
    if (!de || !a) return;
    const [dx, dy] = [a.clientX - de.clientX, a.clientY - de.clientY];
    if (Math.abs(dx) > GLISSE_MIN && Math.abs(dx) > PENTE * Math.abs(dy))
      this.wGlisser.emit(dx < 0 ? 1 : -1);
  }
}
