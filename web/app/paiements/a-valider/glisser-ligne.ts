/*
 * Turns pointer movements into a row that slides left and stays open or springs back. A press
 * creates a gesture, the moves decide whether it is a sideways slide or a page scroll, and the
 * release picks the final position from place and speed. The parent owns the open state: the
 * directive emits the change it wants and an effect aligns the row with the input. The time of the
 * last slide is kept so that the click it produces does not reach the row's buttons.
 */
import { DestroyRef, Directive, ElementRef, effect, inject, input, output } from '@angular/core';
import { sansAnimation } from '@commun/kit/directives/mouvement';

/** Où reste une ligne ouverte, en pixels. */
const OUVERTE = -76;
/**
 * Pixels to travel on either axis before the direction is judged.
 */
const SEUIL_SENS = 8;
/**
 * At rest or at low speed, a row released at this position or further left opens.
 */
const SEUIL_OUVERTURE = -34;
/** Pixels par milliseconde. */
const ELAN = 0.35;
/**
 * A short history makes the speed that of the end of the slide, not of the whole gesture.
 */
const ECHANTILLONS = 5;
/** Un toucher si près d'un glissement en fait encore partie. */
const REPOS_MS = 350;

interface Geste {
  pointeur: number;
  depart: { x: number; y: number };
  /**
   * Where the row was at the press: 0 when closed, -76 when open.
   */
  origine: number;
  sens: 'inconnu' | 'cote';
  largeur: number;
  /** Les dernières places du doigt, pour son élan. */
  traces: { x: number; t: number }[];
}

/**
 * Une ligne qui glisse vers la gauche et découvre l'action rangée derrière elle, marquée
 * `data-action-glissee`. `--x` déplace le contenu, `--p` (de 0 à 1) fait grandir l'action.
 */
@Directive({ selector: '[wGlisserLigne]', exportAs: 'wGlisserLigne' })
export class GlisserLigne {
  readonly ouverte = input(false);
  /** Aucun geste ne commence. */
  readonly gele = input(false);
  readonly ouverteChange = output<boolean>();

  private readonly ligne: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly minuteurs: ReturnType<typeof setTimeout>[] = [];
  private x = 0;
  private geste: Geste | null = null;
  /**
   * Starts at minus infinity so that a click before any slide is never taken for the end of one.
   */
  private finGlissement = -Infinity;

  constructor() {
    // One abort removes all five listeners.
    const fin = new AbortController();
    const passif = { passive: true, signal: fin.signal };
    this.ligne.addEventListener('pointerdown', (e) => this.commencer(e), passif);
    this.ligne.addEventListener('pointermove', (e) => this.suivre(e), passif);
    this.ligne.addEventListener('pointerup', (e) => this.finir(e), passif);
    this.ligne.addEventListener('pointercancel', (e) => this.finir(e), passif);
    // Avant les boutons de la ligne.
    const capture = { capture: true, signal: fin.signal };
    // Not passive, unlike the others, because it may call `preventDefault`.
    this.ligne.addEventListener('click', (e) => this.filtrerClic(e), capture);
    // The input is read before the test on the gesture, so the effect keeps depending on it even
    // when a finger is holding the row.
    effect(() => {
      const ouverte = this.ouverte();
      if (!this.geste) this.placer(ouverte ? OUVERTE : 0);
    });
    inject(DestroyRef).onDestroy(() => {
      fin.abort();
      this.minuteurs.forEach(clearTimeout);
    });
  }

  /** Montre une fois que la ligne glisse. */
  montrer(): void {
    // Only a closed, idle and unfrozen row gives the hint, and not when animations are to be
    // avoided.
    if (this.geste || this.x !== 0 || this.gele() || sansAnimation()) return;
    this.ligne.classList.add('indice');
    this.placer(OUVERTE);
    // Checked again when the timer fires, since the row may have been grabbed or opened in the
    // meantime.
    const revenir = () => {
      if (!this.geste && !this.ouverte()) this.placer(0);
    };
    this.minuteurs.push(
      setTimeout(revenir, 1050),
      setTimeout(() => this.ligne.classList.remove('indice'), 1700),
    );
  }

  private placer(x: number): void {
    this.x = x;
    this.ligne.style.setProperty('--x', `${x}px`);
    // `--p` is 0 for a row pushed right, 0.5 at -38 and 1 at -76, rounded to three decimals.
    this.ligne.style.setProperty('--p', String(Math.round(Math.max(0, x / OUVERTE) * 1000) / 1000));
  }

  private commencer(e: PointerEvent): void {
    // A second finger is ignored while a gesture is under way, and a mouse must use its main
    // button.
    if (this.gele() || this.geste || (e.pointerType === 'mouse' && e.button !== 0)) return;
    this.geste = {
      pointeur: e.pointerId,
      depart: { x: e.clientX, y: e.clientY },
      origine: this.x,
      sens: 'inconnu',
      largeur: this.ligne.offsetWidth || 320,
      traces: [{ x: e.clientX, t: e.timeStamp }],
    };
  }

  private suivre(e: PointerEvent): void {
    const geste = this.geste;
    // Covers both no gesture and another pointer.
    if (geste?.pointeur !== e.pointerId) return;
    const dx = e.clientX - geste.depart.x;
    const dy = e.clientY - geste.depart.y;
    if (geste.sens === 'inconnu') {
      if (Math.abs(dx) < SEUIL_SENS && Math.abs(dy) < SEUIL_SENS) return;
      // The sideways distance must exceed 1.2 times the vertical one: 10 across and 10 down is a
      // scroll, 13 across and 10 down is a slide.
      if (Math.abs(dx) <= 1.2 * Math.abs(dy)) {
        // C'est la page que l'on fait défiler.
        this.geste = null;
        return;
      }
      geste.sens = 'cote';
      this.ligne.classList.add('en-geste');
      try {
        this.ligne.setPointerCapture(e.pointerId);
      } catch {
        // Le doigt est déjà levé : la suite arrive quand même sur la ligne.
      }
    }
    // Builds a new array capped at the last five places.
    geste.traces = [...geste.traces, { x: e.clientX, t: e.timeStamp }].slice(-ECHANTILLONS);
    this.placer(retenir(geste.origine + dx, geste.largeur));
  }

  private finir(e: PointerEvent): void {
    const geste = this.geste;
    if (geste?.pointeur !== e.pointerId) return;
    // Cleared first, so the effect can place the row again once the parent reacts to the change
    // emitted below.
    this.geste = null;
    if (geste.sens !== 'cote') return;
    this.ligne.classList.remove('en-geste');
    const ouvre =
      e.type === 'pointercancel' ? geste.origine !== 0 : resteOuverte(this.x, elan(geste, e));
    this.placer(ouvre ? OUVERTE : 0);
    this.finGlissement = e.timeStamp;
    // The row is already in place; the parent is told only when the state really changes.
    if (ouvre !== this.ouverte()) this.ouverteChange.emit(ouvre);
  }

  private filtrerClic(e: MouseEvent): void {
    const glisse = e.timeStamp - this.finGlissement < REPOS_MS;
    const surAction = e.target instanceof Element && e.target.closest('[data-action-glissee]');
    // Outside the rest period, clicks pass on a closed row, and on an open one when they hit the
    // uncovered action. Other clicks are stopped here in the capture phase, before the buttons get
    // them.
    if (!glisse && (!this.ouverte() || surAction)) return;
    e.stopPropagation();
    e.preventDefault();
    // Asks the parent to close; the row moves when the `ouverte` input comes back false.
    if (!glisse) this.ouverteChange.emit(false);
  }
}

/** La ligne suit le doigt, puis résiste au-delà de sa course. */
function retenir(x: number, largeur: number): number {
  // At least 76 px, so the open position is always reachable, and at most 220: a width of 100
  // gives 76, 300 gives 165 and 500 gives 220.
  const course = Math.max(-OUVERTE, Math.min(0.55 * largeur, 220));
  const arrondi = (valeur: number) => Math.round(valeur * 10) / 10;
  if (x > 0) return arrondi(x * 0.2);
  return x < -course ? arrondi(-(course + (-x - course) * 0.25)) : x;
}

/**
 * Speed in px/ms from the oldest kept trace to the release, negative towards the left; 0 when no
 * time has passed, which avoids a division by zero.
 */
function elan({ traces }: Geste, { clientX, timeStamp }: PointerEvent): number {
  const ancienne = traces[0]!;
  const duree = timeStamp - ancienne.t;
  return duree > 0 ? (clientX - ancienne.x) / duree : 0;
}

/**
 * A fast flick wins over position in either direction: -0.4 opens at -10 px, +0.4 closes at -70
 * px. Between the two, -40 px opens and -30 px closes.
 */
function resteOuverte(x: number, vitesse: number): boolean {
  if (vitesse <= -ELAN) return true;
  return vitesse < ELAN && x <= SEUIL_OUVERTURE;
}
