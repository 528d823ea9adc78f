import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { essayerNatif, greffons } from '@commun/donnees/pont-natif';
import { ecrireCle, lireCle } from '@commun/donnees/stockage';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';
import { estIOS } from './appareil';
import { ReglagesRetenus } from './reglages-retenus';

const CLE = 'wonsara_vibration';
const ECART_MS = 60;
const DUREE_MS = 10;
/** Ce qui vibre au toucher : les menus. */
const MENUS = [
  '.w-tabbar a',
  '.w-tabbar button',
  '.tuile',
  'w-liste-groupes :is(.w-ligne, .w-btn)',
  '[role="menuitem"]',
  '.w-pilules [role="tab"]',
].join();

/** Une petite vibration quand le doigt touche un menu. */
@Injectable({ providedIn: 'root' })
export class Vibration {
  private readonly fin = inject(DestroyRef);
  private readonly retenus = inject(ReglagesRetenus);
  private readonly native = !!greffons().Vibreur?.impact;

  private readonly _actif = signal(lireCle(CLE) !== 'off');
  readonly actif = this._actif.asReadonly();
  /** Cet appareil sait-il vibrer ? */
  readonly possible = this.native || ('vibrate' in navigator && !estIOS());
  /** Appelé après chaque changement fait ici ; les réglages du compte s'y branchent. */
  surReglage = (vibration: boolean): void => this.retenus.noter({ vibration });

  private dernier = 0;
  private branche = false;

  /** Une vibration ; `force` : même réglage coupé. */
  tic(force = false): void {
    if (!this.possible || !(force || this.actif())) return;
    const maintenant = performance.now();
    if (maintenant - this.dernier < ECART_MS) return;
    this.dernier = maintenant;
    void essayerNatif((g) =>
      this.native ? g.Vibreur?.impact?.({ style: 'LIGHT' }) : navigator.vibrate(DUREE_MS),
    );
  }

  basculer(): void {
    const actif = !this.actif();
    this.garder(actif);
    // La vibration répond elle-même : elle est revenue.
    if (actif) this.tic(true);
    this.surReglage(actif);
  }

  /** Prend la valeur du compte. */
  appliquer(actif: boolean): void {
    if (actif !== this.actif()) this.garder(actif);
  }

  brancher(): void {
    if (this.branche) return;
    this.branche = true;
    document.addEventListener('click', (e) => this.surClic(e), {
      capture: true,
      signal: jusquaLaFin(this.fin),
    });
  }

  private surClic({ isTrusted, target }: MouseEvent): void {
    if (!isTrusted || !(target instanceof Element)) return;
    const menu = target.closest(MENUS);
    if (menu && !menu.matches(':disabled, [aria-disabled="true"]')) this.tic();
  }

  private garder(actif: boolean): void {
    this._actif.set(actif);
    ecrireCle(CLE, actif ? 'on' : 'off');
  }
}
