// Sur téléphone, un volet se tire : vers le bas pour le fermer, vers le haut pour l'agrandir.
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { crantVolet, seuilFermetureVolet } from './cran-volet';

const VOLETS = '.t-volet, section.volet, aside.volet, w-tuvo-fiche .feuille';
/**
 * A touch that starts inside one of these is left to the element, so typing, selecting and drawing
 * are not taken for a drag.
 */
const JAMAIS = 'input, textarea, select, [contenteditable], [data-sans-glisser], canvas';
const FERMER = 'button[aria-label^="Fermer"], .t-retour';

const LARGEUR_COTE = 768; // dès cette largeur, les volets sont sur le côté
const HAUTEUR_ENTETE = 76;
const RETOUR_MS = 240;
const SORTIE_MS = 300;
const COURBE = 'cubic-bezier(.2, .8, .2, 1)';

/**
 * Filled at touchstart; afterwards bouger changes only hauteur, dy and enMouvement, so the other
 * values stay fixed references until release.
 */
interface Geste {
  volet: HTMLElement;
  fond: HTMLElement | null;
  /** Ce qui défile sous le doigt, dans le volet. */
  defile: HTMLElement | null;
  enTete: boolean;
  x: number;
  y: number;
  debut: number;
  /** Hauteur au repos, agrandi, au début du geste, et maintenant. */
  base: number;
  max: number;
  depart: number;
  hauteur: number;
  dy: number;
  enMouvement: boolean;
}

/**
 * One drag at a time, shared by the listeners; lacher and annuler copy it before oublier clears
 * it.
 */
let geste: Geste | null = null;
let installe = false;

/** À appeler une fois, au démarrage. */
export function glisserVolets(): void {
  if (installe || typeof document === 'undefined') return;
  installe = true;
  document.addEventListener('touchstart', commencer, { passive: true });
}

function commencer(e: TouchEvent): void {
  // Un second doigt abandonne le geste : le volet ne reste pas en chemin.
  if (geste?.enMouvement) ranger(geste, geste.depart);
  oublier();
  const doigt = e.touches[0];
  if (!doigt || e.touches.length > 1 || innerWidth >= LARGEUR_COTE) return;
  const cible = e.target as Element;
  const volet = cible.closest<HTMLElement>(VOLETS);
  if (!volet || cible.closest(JAMAIS)) return;

  const cadre = volet.getBoundingClientRect();
  if (cadre.width < innerWidth - 2) return;
  const grand = volet.dataset['niveau'] === 'grand';
  if (!grand) {
    // A sheet at rest must touch the bottom edge: on an 800 px high screen, its bottom has to lie
    // between 740 and 804.
    if (cadre.bottom < innerHeight - 60 || cadre.bottom > innerHeight + 4) return;
    // Encore en mouvement, sa hauteur du moment n'est pas celle du repos.
    if (!volet.style.height) volet.dataset['base'] = String(Math.round(cadre.height));
  }
  const base = Number(volet.dataset['base']) || cadre.height;
  // Room up to 10 px under the notch, never less than base: with 800 px of screen and a 44 px
  // notch, a 400 px sheet can reach 746, while a 760 px one keeps 760 and has a single level.
  const max = Math.max(base, innerHeight - margeHaute() - 10);
  const depart = grand ? max : base;
  geste = {
    volet,
    fond: volet.parentElement?.querySelector(':scope > .fond, :scope > .t-fond') ?? null,
    defile: quiDefile(cible, volet),
    enTete: !!cible.closest('.t-tete') || doigt.clientY - (innerHeight - depart) < HAUTEUR_ENTETE,
    x: doigt.clientX,
    y: doigt.clientY,
    debut: performance.now(),
    base,
    max,
    depart,
    hauteur: depart,
    dy: 0,
    enMouvement: false,
  };
  // Not passive, because bouger calls preventDefault to hold back the page scroll; attached only
  // while a finger is followed, so other touches don't pay for it.
  document.addEventListener('touchmove', bouger, { passive: false });
  document.addEventListener('touchend', lacher);
  document.addEventListener('touchcancel', annuler);
}

function oublier(): void {
  geste = null;
  document.removeEventListener('touchmove', bouger);
  document.removeEventListener('touchend', lacher);
  document.removeEventListener('touchcancel', annuler);
}

function bouger(e: TouchEvent): void {
  const doigt = e.touches[0];
  if (!geste || !doigt) return;
  const dx = doigt.clientX - geste.x;
  const dy = doigt.clientY - geste.y;
  if (!geste.enMouvement) {
    // Until the drag is decided, a mostly sideways move drops it (dx 12, dy 5), and less than 8 px
    // of vertical travel waits for the next event.
    if (Math.abs(dx) > 10 && Math.abs(dx) > Math.abs(dy)) return oublier();
    if (Math.abs(dy) < 8) return;
    // Direction is judged once, on the first real move; after that the finger may go up and down
    // freely within the same drag.
    if (!(dy > 0 ? peutDescendre(geste) : peutMonter(geste))) return oublier();
    geste.enMouvement = true;
    geste.volet.style.transition = 'none';
    geste.volet.style.willChange = 'transform, height, opacity';
    if (geste.fond) geste.fond.style.transition = 'none';
  }
  if (e.cancelable) e.preventDefault();
  geste.dy = dy;
  // Clamped between 0 and max: from 400 with max 746, dy = -400 gives 746 rather than 800. The raw
  // dy is kept for the speed.
  geste.hauteur = Math.min(geste.max, Math.max(0, geste.depart - dy));
  poser(geste, geste.hauteur);
}

/** Le contenu défile d'abord ; l'en-tête tire toujours le volet. */
const peutDescendre = (g: Geste) => g.enTete || !g.defile || g.defile.scrollTop <= 0;
/**
 * The 8 px margin is the same one lacher and ranger use to decide whether a large level exists at
 * all; change the three together.
 */
const peutMonter = (g: Geste) => g.depart < g.max - 8 && (g.enTete || !g.defile);

function lacher(): void {
  const fini = geste;
  oublier();
  if (!fini?.enMouvement) return;
  // Mean speed since touchstart, positive downwards, as crantVolet expects: 120 px in 200 ms gives
  // 0.6, above its 0.55 limit. The floor of 1 ms avoids dividing by zero.
  const vitesse = fini.dy / Math.max(1, performance.now() - fini.debut);
  const niveaux = fini.max > fini.base + 8 ? [fini.base, fini.max] : [fini.base];
  const cran = crantVolet(fini.hauteur, fini.depart, vitesse, niveaux);
  if (cran === 'fermer') fermer(fini);
  else ranger(fini, cran);
}

function annuler(): void {
  const fini = geste;
  oublier();
  if (fini?.enMouvement) ranger(fini, fini.depart);
}

/**
 * From base upwards the sheet grows in height; under base it keeps its height and slides down.
 * With base 400, hauteur 500 sets a 500 px height, and 328 gives translateY(72px).
 */
function poser({ volet, fond, base }: Geste, hauteur: number): void {
  const { style } = volet;
  const manque = base - hauteur;
  if (manque <= 0) {
    style.maxHeight = 'none';
    style.height = `${hauteur}px`;
    style.transform = '';
  } else {
    // A sheet that was enlarged has to come back to base first, or the shift would be counted from
    // its larger height.
    if (volet.dataset['niveau'] || style.height) style.height = `${base}px`;
    style.transform = `translateY(${manque}px)`;
  }
  // Fading is complete at twice the closing threshold: for base 400 the threshold is 72, so a 72
  // px shift gives 0.5, hence opacity 0.70 for the sheet and 0.65 for the backdrop. At zero, the
  // empty string drops the inline value.
  const efface = Math.min(1, Math.max(0, manque) / (2 * seuilFermetureVolet(base)));
  style.opacity = efface ? (1 - 0.6 * efface).toFixed(2) : '';
  if (fond) fond.style.opacity = efface ? (1 - 0.7 * efface).toFixed(2) : '';
}

/** Le volet rejoint un de ses crans. */
function ranger(g: Geste, cran: number): void {
  const { volet, fond } = g;
  // Without the second test, a sheet whose max equals its base would be marked large on simply
  // returning to rest.
  const niveau = cran >= g.max - 1 && g.max > g.base + 8 ? 'grand' : undefined;
  const duree = `${RETOUR_MS}ms`;
  volet.style.transition = ['transform', 'height', 'opacity']
    .map((propriete) => `${propriete} ${duree} ${COURBE}`)
    .join();
  if (fond) fond.style.transition = `opacity ${duree} ease-out`;
  poser(g, niveau ? g.max : g.base);
  if (niveau) volet.dataset['niveau'] = niveau;
  else delete volet.dataset['niveau'];

  // Inline styles go once the transition is over, so the stylesheet rules again. They stay if the
  // sheet has left the page, changed level or been caught again meanwhile; a large sheet also
  // keeps its height and max-height.
  setTimeout(() => {
    if (fond) retirer(fond, 'transition', 'opacity');
    const repris = geste?.enMouvement && geste.volet === volet;
    if (!volet.isConnected || volet.dataset['niveau'] !== niveau || repris) return;
    retirer(volet, 'transition', 'will-change', 'opacity');
    if (!niveau) retirer(volet, 'transform', 'height', 'max-height');
  }, RETOUR_MS + 20);
}

/** Le volet s'en va, puis son propre bouton le ferme : lui seul sait ce qu'il faut défaire. */
function fermer({ volet, fond, base, hauteur }: Geste): void {
  const sobre = sansAnimation();
  // Continues from where the finger left it: base 400 released at 300 gives 100 + 56 = 156 px, or
  // 100 when animations are off.
  const course = Math.max(0, base - hauteur) + (sobre ? 0 : 56);
  volet.style.transition = ['transform', 'opacity', 'filter']
    .map((propriete) => `${propriete} ${SORTIE_MS}ms ease-out`)
    .join();
  volet.style.transform = `translateY(${course}px)`;
  volet.style.opacity = '0';
  volet.style.pointerEvents = 'none';
  if (!sobre) volet.style.filter = 'blur(14px)';
  if (fond) {
    fond.style.transition = `opacity ${SORTIE_MS}ms ease-out`;
    fond.style.opacity = '0';
  }
  setTimeout(() => {
    // A running CSS animation would override the inline transform and opacity and could make the
    // sheet reappear while it closes.
    volet.style.animation = 'none';
    (fond ?? volet.querySelector<HTMLElement>(FERMER))?.click();
    setTimeout(() => {
      if (fond) retirer(fond, 'transition', 'opacity');
      if (!volet.isConnected || volet.classList.contains('sortie')) return;
      // Son hôte l'a gardé ouvert, par exemple pendant un envoi : il revient en place.
      retirer(volet, 'transition', 'will-change', 'transform', 'height', 'max-height');
      retirer(volet, 'opacity', 'pointer-events', 'filter', 'animation');
      delete volet.dataset['niveau'];
    }, 700);
  }, SORTIE_MS);
}

/**
 * removeProperty takes CSS names, so callers pass 'max-height' and not maxHeight.
 */
function retirer(element: HTMLElement, ...proprietes: string[]): void {
  for (const propriete of proprietes) element.style.removeProperty(propriete);
}

function quiDefile(cible: Element, volet: HTMLElement): HTMLElement | null {
  // Climbs from the touched element up to and including the sheet, and returns the nearest one
  // that overflows by more than 1 px and may scroll; null means the drag has no scrolling to
  // respect.
  for (let e: Element | null = cible; e; e = e === volet ? null : e.parentElement) {
    if (!(e instanceof HTMLElement) || e.scrollHeight <= e.clientHeight + 1) continue;
    if (/auto|scroll/.test(getComputedStyle(e).overflowY)) return e;
  }
  return null;
}

let marge: number | undefined;

/** L'encoche, mesurée une fois. */
function margeHaute(): number {
  // Compared with undefined because 0 is a valid measure, on screens without a notch.
  if (marge !== undefined) return marge;
  const sonde = document.createElement('div');
  sonde.style.cssText =
    'position:fixed;visibility:hidden;height:env(safe-area-inset-top,0px);pointer-events:none';
  document.body.append(sonde);
  marge = sonde.offsetHeight;
  sonde.remove();
  return marge;
}
