// Des téléphones avalent parfois le clic d'un toucher franc : la page le fait alors elle-même.

const TOUCHABLE =
  'button, a[href], [role="button"], [role="tab"], [role="menuitem"], [role="option"], ' +
  '[role="link"], [role="switch"], summary, .w-tabbar a, .tuile, .groupes .groupe, .groupes .nouveau';
/**
 * Checked on the target and its ancestors, and wins over the list above: a button inside a label
 * is left alone.
 */
const JAMAIS = 'input, select, textarea, label, [contenteditable="true"], .w-sans-secours';

/**
 * In pixels, from press to release. A drift of 6 by 8 gives exactly 10 and still counts as a tap.
 */
const ECART_MAX = 10;
const APRES_DEFILEMENT_MS = 150;
const DELAI_SECOURS_MS = 350;
const CLIC_TARDIF_MS = 1_200;

interface Appui {
  element: Element;
  pointeur: number;
  x: number;
  y: number;
}

let installe = false;

/**
 * Follows a touch from press to release, then gives the browser 350 ms to send its click; if none
 * comes, it clicks the element itself. The listeners are never removed, so only the first call
 * installs them.
 */
export function secoursToucher(): void {
  if (installe || typeof document === 'undefined') return;
  installe = true;
  // Minus infinity stands for "never": the first press passes the delay test without a special
  // case.
  let defileLe = -Infinity;
  let appui: Appui | null = null;
  /** Touchers qui attendent leur clic : deux chiffres d'un code se tapent en moins de 350 ms. */
  const attendus: { element: Element; minuteur: ReturnType<typeof setTimeout> }[] = [];
  let secouruLe = -Infinity;

  // Capture is needed to hear inner areas scroll, since that event does not bubble from them.
  const capte = { capture: true, passive: true };
  document.addEventListener(
    'scroll',
    () => {
      defileLe = performance.now();
      appui = null;
    },
    capte,
  );
  document.addEventListener(
    'pointerdown',
    (e) => {
      // A new press ends the wait for a late click, so that its own click is not swallowed.
      if (e.isPrimary) secouruLe = -Infinity;
      appui = null;
      const calme = performance.now() - defileLe >= APRES_DEFILEMENT_MS;
      const element = e.pointerType === 'touch' && e.isPrimary && calme && touchable(e.target);
      if (element) appui = { element, pointeur: e.pointerId, x: e.clientX, y: e.clientY };
    },
    capte,
  );
  document.addEventListener('pointercancel', () => (appui = null), capte);
  document.addEventListener(
    'pointerup',
    (e) => {
      if (!appui || e.pointerId !== appui.pointeur) return;
      const { element, x, y } = appui;
      appui = null;
      if (Math.hypot(e.clientX - x, e.clientY - y) > ECART_MAX) return;
      // L'événement vise toujours l'élément pressé : regarder ce qui est sous le doigt maintenant.
      if (touchable(document.elementFromPoint(e.clientX, e.clientY)) !== element) return;
      const attendu = { element, minuteur: setTimeout(secourir, DELAI_SECOURS_MS) };
      attendus.push(attendu);
      function secourir(): void {
        attendus.splice(attendus.indexOf(attendu), 1);
        // During the wait, the element may have left the page or been disabled.
        if (!element.isConnected || eteint(element)) return;
        secouruLe = performance.now();
        (element as HTMLElement).click();
      }
    },
    capte,
  );
  document.addEventListener(
    'click',
    (e) => {
      // Scripted clicks, including the one made by secourir, pass through and settle no waiting
      // touch.
      if (!e.isTrusted) return;
      // The oldest match goes first, so two quick taps on one key use up their two entries in
      // order.
      const rang = attendus.findIndex(({ element }) => element.contains(e.target as Node));
      if (rang >= 0) {
        clearTimeout(attendus[rang]?.minuteur);
        attendus.splice(rang, 1);
        return;
      }
      // With a rescue at 350 ms and the real click at 600 ms, the gap is 250 ms, so that click is
      // stopped.
      if (performance.now() - secouruLe >= CLIC_TARDIF_MS) return;
      // Le vrai clic arrive après tout : l'action a déjà eu lieu.
      secouruLe = -Infinity;
      e.preventDefault();
      e.stopImmediatePropagation();
    },
    { capture: true },
  );
}

function touchable(cible: EventTarget | null): Element | null {
  if (!(cible instanceof Element) || cible.closest(JAMAIS)) return null;
  const element = cible.closest(TOUCHABLE);
  return element && !eteint(element) ? element : null;
}

function eteint(element: Element): boolean {
  return element.matches(':disabled, [aria-disabled="true"]');
}
