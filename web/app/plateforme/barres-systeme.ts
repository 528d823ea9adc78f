/*
 * Reads the page's background near its top and bottom edges and sends both colours to the native
 * shell for the phone's bars. Page mutations and outside calls to planifier restart the same
 * timer, so painting waits for a pause. What was last sent is remembered, which spares the bridge
 * repeated calls.
 */
import { essayerNatif } from '@commun/donnees/pont-natif';
import { type Rvb, clarte, lireCouleur } from './couleurs';

/** Quand l'écran n'a pas de couleur à donner, et pendant l'animation d'ouverture. */
const COULEUR_BARRES: Rvb = [20, 63, 46];
const CALME_MS = 180;

type Style = 'DARK' | 'LIGHT';

/** Les deux barres du téléphone prennent la couleur de l'écran qui les touche. */
export class BarresSysteme {
  private minuteur: ReturnType<typeof setTimeout> | undefined;
  private observateur: MutationObserver | undefined;
  private style: Style = 'DARK';
  private posees = '';

  constructor() {
    // The same green as COULEUR_BARRES: 20, 63, 46 is 14, 3F, 2E in hexadecimal.
    void essayerNatif((g) => g.BarreEtat?.couleur?.({ color: '#143F2E' }));
    void essayerNatif((g) => g.BarreEtat?.style?.({ style: this.style }));
  }

  /** Suit la page dès qu'elle est dessinée. */
  suivre(): void {
    this.observateur = new MutationObserver(() => this.planifier());
    this.observateur.observe(document.body, { childList: true, subtree: true });
    // couleurSous depends on classes of the root element, and a class change there is not a
    // childList mutation.
    this.observateur.observe(document.documentElement, { attributeFilter: ['class'] });
    this.planifier();
  }

  /** Repeint quand l'écran ne change plus. */
  planifier(): void {
    clearTimeout(this.minuteur);
    this.minuteur = setTimeout(() => this.peindreBarres(), CALME_MS);
  }

  arreter(): void {
    clearTimeout(this.minuteur);
    this.observateur?.disconnect();
  }

  private peindreBarres(): void {
    const rvbHaut = couleurSous(4);
    const haut = enHexa(rvbHaut);
    // With `plein`, a strip lower than half the screen is skipped and the colour behind it is
    // read.
    const bas = enHexa(couleurSous(innerHeight - 3, true));
    if (haut + bas !== this.posees) {
      this.posees = haut + bas;
      void essayerNatif((g) => g.FondBarres?.poser?.({ haut, bas }));
    }
    // The top colour alone decides the style. The default green has a lightness of about 0.21,
    // under 0.55, hence the initial DARK.
    const style = estSombre(rvbHaut) ? 'DARK' : 'LIGHT';
    if (style === this.style) return;
    this.style = style;
    void essayerNatif((g) => g.BarreEtat?.style?.({ style }));
  }
}

const enHexa = (rvb: Rvb): string =>
  '#' + rvb.map((part) => part.toString(16).padStart(2, '0')).join('');

const estSombre = (rvb: Rvb): boolean => clarte(rvb) < 0.55;

/** Couleur de l'écran à cette hauteur ; `plein` ne compte que ce qui couvre l'écran. */
function couleurSous(y: number, plein = false): Rvb {
  const racine = document.documentElement;
  if (racine.matches('.intro, .reprise')) return COULEUR_BARRES;
  let element = document.elementFromPoint(Math.round(innerWidth / 2), Math.max(0, Math.round(y)));
  // When no ancestor qualifies, the climb ends on null and the root's own background is read.
  while (element && !(estPeint(element) && (!plein || couvreEcran(element)))) {
    element = element.parentElement;
  }
  const lue = lireCouleur(getComputedStyle(element ?? racine).backgroundColor);
  return lue
    ? (lue.rvb.map((part) => Math.min(255, Math.max(0, Math.round(part)))) as Rvb)
    : COULEUR_BARRES;
}

function estPeint(element: Element): boolean {
  const fond = getComputedStyle(element).backgroundColor;
  // A colour lireCouleur cannot read counts as painted, since undefined is not 0; couleurSous then
  // falls back to COULEUR_BARRES.
  return fond !== '' && fond !== 'transparent' && lireCouleur(fond)?.alpha !== 0;
}

function couvreEcran(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  return width >= innerWidth - 2 && height >= innerHeight / 2;
}
