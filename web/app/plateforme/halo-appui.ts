import { estTransparent, teintesHalo } from './teintes-halo';

// Le halo d'appui : une teinte se referme sur la souris, un disque grandit sous le doigt.
// Rien à écrire dans les écrans : `w-sans-halo` en exclut, `data-halo-surface` désigne où peindre.

const CIBLE =
  'button, [role="button"], a.w-btn, a.w-rond, a.w-btn-or-icone, a.w-chip, a.act, a.lien-btn, ' +
  'label.w-btn, a.tuile, a.w-halo-lien';
// Un nom qui étend sa touche à toute sa ligne : c'est elle qui se teinte.
const EXCLUE =
  ':disabled, [aria-disabled="true"], .w-etendu, .w-tabbar *, .w-sans-halo, .w-sans-halo *, ' +
  '.w-carte, li, tr, td, section, article';
const SURFACE = ':scope > .ti, :scope > [data-halo-surface]';
const FONDU_MS = 380;
const APRES_CLIC_MS = 40;

let installe = false;

export function installerHalo(): void {
  if (installe || typeof document === 'undefined') return;
  installe = true;
  const style = document.createElement('style');
  style.dataset['wHalo'] = '';
  style.textContent = STYLE;
  document.head.append(style);

  const survoler = (e: PointerEvent) => {
    if (e.pointerType !== 'mouse') return;
    const element = elementDuHalo(e.target);
    if (element) preparer(element, e);
  };
  document.addEventListener('pointerover', survoler, { passive: true });
  document.addEventListener('pointermove', survoler, { passive: true });
  document.addEventListener(
    'pointerdown',
    (e) => {
      const element = elementDuHalo(e.target);
      if (element && preparer(element, e)) appuyer(element, e.pointerId);
    },
    { passive: true },
  );
}

/** Le bouton visé, ou la surface qu'il désigne quand il est lui-même transparent. */
function elementDuHalo(cible: EventTarget | null): HTMLElement | null {
  const bouton = cible instanceof Element ? cible.closest<HTMLElement>(CIBLE) : null;
  if (!bouton || bouton.matches(EXCLUE)) return null;
  const surface = bouton.querySelector<HTMLElement>(SURFACE);
  if (!surface || !estTransparent(getComputedStyle(bouton).backgroundColor)) return bouton;
  surface.classList.add('w-halo-surface');
  return surface;
}

/** Donne au halo ses teintes et son centre ; faux quand l'élément ne s'y prête pas. */
function preparer(element: HTMLElement, e: PointerEvent): boolean {
  const { style, classList, dataset } = element;
  if (dataset['wHalo'] === 'non') return false;
  const neuf = !classList.contains('w-halo');
  if (neuf && getComputedStyle(element).backgroundImage !== 'none') {
    dataset['wHalo'] = 'non';
    return false;
  }
  if (neuf || (e.type === 'pointerover' && !element.contains(e.relatedTarget as Node | null))) {
    teinter(element);
  }
  const { left, top, width, height } = element.getBoundingClientRect();
  const borne = (valeur: number, max: number) => `${Math.min(max, Math.max(0, valeur))}px`;
  const diametre = `${1.1 * Math.hypot(width, height)}px`;
  style.setProperty('--w-hx', borne(e.clientX - left, width));
  style.setProperty('--w-hy', borne(e.clientY - top, height));
  style.setProperty('--w-hd', diametre);
  if (neuf) {
    // Le premier survol part des bords : sans ce départ, la teinte viendrait de bien plus loin.
    style.setProperty('--w-hi', diametre);
    getComputedStyle(element).getPropertyValue('--w-hi');
    classList.add('w-halo');
    style.removeProperty('--w-hi');
  }
  return true;
}

function teinter(element: HTMLElement): void {
  const { style } = element;
  // Les couleurs où il va, et non celles qu'il traverse : seul le halo garde son mouvement.
  style.transitionProperty = '--w-hr, --w-hi, scale';
  const { backgroundColor, color } = getComputedStyle(element);
  const { survol, appui } = teintesHalo(backgroundColor, color);
  style.transitionProperty = '';
  style.setProperty('--w-hc', survol);
  style.setProperty('--w-hc2', appui);
}

const fondus = new WeakMap<Element, ReturnType<typeof setTimeout>>();

function appuyer(element: HTMLElement, pointeur: number): void {
  clearTimeout(fondus.get(element));
  element.classList.add('w-halo-on');
  const ecoute = new AbortController();
  // Sur le document : la souris peut se lever hors du bouton.
  const lever = (e: PointerEvent) => {
    if (e.pointerId !== pointeur) return;
    ecoute.abort();
    // Un filtre ou un onglet change de couleur au clic : ses teintes le suivent aussitôt.
    setTimeout(() => teinter(element), APRES_CLIC_MS);
    const fondu = setTimeout(() => {
      element.classList.remove('w-halo-on');
      teinter(element);
    }, FONDU_MS);
    fondus.set(element, fondu);
  };
  const options = { capture: true, passive: true, signal: ecoute.signal };
  document.addEventListener('pointerup', lever, options);
  document.addEventListener('pointercancel', lever, options);
}

// Une ligne de liste va d'un bord à l'autre : elle se teinte sans se rétracter.
const STYLE = `
@property --w-hr { syntax: "<length>"; inherits: false; initial-value: 0px; }
@property --w-hi { syntax: "<length>"; inherits: false; initial-value: 2000px; }
.w-halo {
  --w-hi: var(--w-hd, 2000px);
  background-image:
    radial-gradient(circle at var(--w-hx, 50%) var(--w-hy, 50%), var(--w-hc2) calc(var(--w-hr) - .5px), transparent var(--w-hr)),
    radial-gradient(circle at var(--w-hx, 50%) var(--w-hy, 50%), transparent calc(var(--w-hi) - .5px), var(--w-hc) var(--w-hi)) !important;
  transition:
    --w-hr .5s cubic-bezier(.2, .7, .2, 1), --w-hi .45s cubic-bezier(.3, .7, .2, 1),
    scale var(--w-hs, .48s) var(--w-ressort, cubic-bezier(.34, 1.56, .64, 1)), transform .12s,
    background-color .2s, box-shadow .2s, color .2s, opacity .2s, border-color .2s;
}
.w-halo-surface {
  transition:
    --w-hr .5s cubic-bezier(.2, .7, .2, 1), --w-hi .45s cubic-bezier(.3, .7, .2, 1),
    scale var(--w-hs, .48s) var(--w-ressort, cubic-bezier(.34, 1.56, .64, 1)), background-color .2s, color .2s;
}
.w-halo-on { --w-hr: var(--w-hd, 0px); }
.w-halo.w-ligne { --w-appui: 1; }
.w-halo:active:not(:disabled, [aria-disabled="true"]) { --w-hs: .09s; scale: var(--w-appui, .95); }
:active:not(:disabled, [aria-disabled="true"]) > .w-halo-surface { --w-hs: .09s; scale: var(--w-appui, .94); }
@media (hover: hover) {
  .w-halo:hover:not(:disabled, [aria-disabled="true"]), :hover:not(:disabled, [aria-disabled="true"]) > .w-halo-surface { --w-hi: 0px; }
}
@media (prefers-reduced-motion: reduce) {
  .w-halo, .w-halo-surface { transition-duration: .01s !important; }
}
/* Ce qui est choisi garde sa couleur sous la souris : grisé, il semblerait éteint. */
.w-halo:is([aria-pressed="true"], [aria-selected="true"], [aria-checked="true"], [aria-current]:not([aria-current="false"]), .on):hover,
.w-halo:has(> input:checked):hover { --w-hi: var(--w-hd, 2000px); }
`;
