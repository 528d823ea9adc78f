import { Directive, input, output } from '@angular/core';

/** En pixels ; plus penché que `pente`, le doigt fait défiler la page. */
const SEUILS = { px: 40, pente: 1.3 };

/**
 * Un doigt qui glisse de côté : 1 vers la suite (à gauche), -1 vers ce qui précède. Si l'élément se
 * touche aussi, le clic qui finit un glissement ne compte pas :
 *
 *   <button #doigt="wGlisser" (wGlisser)="aller($event)" (click)="doigt.glissait() || ouvrir()">
 */
@Directive({
  selector: '[wGlisser]',
  exportAs: 'wGlisser',
  host: {
    '(touchstart)': 'debut($event)',
    '(touchend)': 'fin($event)',
    '[style.touch-action]': '"pan-y pinch-zoom"',
  },
})
export class Glisser {
  readonly wGlisser = output<-1 | 1>();
  readonly seuils = input(SEUILS);
  private depart: Touch | undefined;
  private glisse = false;

  /** Vrai une fois après un glissement. */
  glissait(): boolean {
    const { glisse } = this;
    this.glisse = false;
    return glisse;
  }

  protected debut({ touches }: TouchEvent): void {
    this.depart = touches[0];
    this.glisse = false;
  }

  protected fin({ changedTouches }: TouchEvent): void {
    const [de, a] = [this.depart, changedTouches[0]];
    this.depart = undefined;
    if (!de || !a) return;
    const [dx, dy] = [a.clientX - de.clientX, a.clientY - de.clientY];
    const { px, pente } = this.seuils();
    if (Math.abs(dx) <= px || Math.abs(dx) <= pente * Math.abs(dy)) return;
    this.glisse = true;
    this.wGlisser.emit(dx < 0 ? 1 : -1);
  }
}
