// Au doigt, le clavier couvre le bas de la page : le champ où l'on écrit remonte à sa vue.

const CHAMP =
  'input:not([type="checkbox"], [type="radio"], [type="file"], [type="range"], [type="button"], [type="submit"]), ' +
  'textarea, select, [contenteditable=""], [contenteditable="true"]';

/** Hauteur cachée au-delà de laquelle c'est un clavier, et non une barre du navigateur. */
const SEUIL_CLAVIER = 120;
/** Au-delà, la page est agrandie : la hauteur visible ne dit plus rien du clavier. */
const ECHELLE_MAX = 1.01;
const MARGE_HAUT = 56;
const MARGE_BAS = 76;
const HAUTEUR_LIBELLE = 36;
const CORRECTIONS_MAX = 3;
const CALME_APRES_DOIGT_MS = 1_500;
const MESURE_MS = 350;

const APRES_FOCUS = [60, 420, 900, 1_600];
const APRES_TAPE = [120, 500, 1_000, 1_600];
const APRES_TAILLE = [30, 200, 450, 800, 1_300];
const APRES_FERMETURE = [80, 450, 900];

let installe = false;

/** Suit le clavier de l'écran ; sans effet quand le pointeur principal n'est pas un doigt. */
export function suivreClavier(): void {
  const vue = globalThis.visualViewport;
  if (installe || !vue || !matchMedia('(pointer: coarse)').matches) return;
  installe = true;
  new SuiviClavier(vue).brancher();
}

class SuiviClavier {
  private readonly vue: VisualViewport;
  private readonly racine = document.documentElement;
  /** Hauteur de la fenêtre sans clavier. */
  private base = Math.round(innerHeight);
  private hauteur = 0;
  private place = 0;
  private ouvert = false;

  private doigt = false;
  private doigtLeveLe = -Infinity;
  private alignerAuLever = false;
  private serie: Minuteur[] = [];
  private seul: Minuteur | undefined;
  private veille: ReturnType<typeof setInterval> | undefined;

  constructor(vue: VisualViewport) {
    this.vue = vue;
  }

  brancher(): void {
    const capte = { capture: true, passive: true };
    document.addEventListener('focusin', () => {
      if (!champActif()) return;
      this.veille ??= setInterval(() => this.veiller(), MESURE_MS);
      this.alignerApres(APRES_FOCUS);
    });
    document.addEventListener('focusout', () => this.alignerBientot(120));
    document.addEventListener('input', () => champActif() && this.alignerBientot(40));
    let avant: Element | null = null;
    document.addEventListener('pointerdown', () => (avant = champActif()), capte);
    document.addEventListener(
      'click',
      ({ target }) => {
        const retouche = !!avant && avant === champActif() && avant.contains(target as Node);
        if (retouche) this.alignerApres(APRES_TAPE);
      },
      capte,
    );
    for (const nom of ['touchstart', 'touchend', 'touchcancel'] as const) {
      document.addEventListener(nom, (e) => this.noterDoigts(e.touches.length), capte);
    }
    this.vue.addEventListener('resize', () => this.alignerApres(APRES_TAILLE));
    this.vue.addEventListener('scroll', () => this.surDefilement(), { passive: true });
    addEventListener('scroll', () => this.surDefilement(), { passive: true });
  }

  /** Tant qu'un champ est actif : tous les navigateurs n'annoncent pas la fin du clavier. */
  private veiller(): void {
    if (this.hauteur || this.place || champActif()) this.mesurer();
    else {
      clearInterval(this.veille);
      this.veille = undefined;
    }
  }

  // — Mesure —

  private mesurer(): void {
    const { height, offsetTop, scale } = this.vue;
    const fenetre = Math.round(innerHeight);
    if (Math.abs(fenetre - height) <= 2 || fenetre > this.base) this.base = fenetre;
    const cachee = scale > ECHELLE_MAX ? 0 : Math.round(Math.max(0, this.base - height));
    const ouvert = cachee > SEUIL_CLAVIER && !!champActif();
    const decalage = Math.max(0, offsetTop);
    this.ecrire(
      ouvert,
      ouvert ? Math.round(Math.max(0, this.base - height - decalage)) : 0,
      ouvert ? Math.round(cachee + 0.6 * Math.max(0, height)) : 0,
    );
  }

  private ecrire(ouvert: boolean, hauteur: number, place: number): void {
    const { style, classList } = this.racine;
    if (hauteur !== this.hauteur) style.setProperty('--w-clavier', `${hauteur}px`);
    if (place !== this.place) style.setProperty('--w-clavier-page', `${place}px`);
    this.hauteur = hauteur;
    this.place = place;
    if (ouvert === this.ouvert) return;
    this.ouvert = ouvert;
    classList.toggle('w-clavier', ouvert);
    if (!ouvert) for (const ms of APRES_FERMETURE) setTimeout(() => this.secouer(), ms);
  }

  /** Certains navigateurs laissent la page décalée après le clavier : un pixel la remet en place. */
  private secouer(): void {
    if (champActif() || this.doigt) return;
    const pas = scrollY > 0 ? -1 : 1;
    scrollBy(0, pas);
    requestAnimationFrame(() => scrollBy(0, -pas));
  }

  // — Le champ à sa place —

  private aligner(essai = 0): void {
    this.mesurer();
    const champ = champActif();
    if (!champ) return;
    if (this.doigt) {
      this.alignerAuLever = true;
      return;
    }
    const ecart = this.ecart(champ);
    if (!ecart) return;
    defiler(champ, ecart);
    if (essai >= CORRECTIONS_MAX) return;
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        if (champActif() !== champ || this.doigt || Math.abs(this.ecart(champ)) <= 2) return;
        this.aligner(essai + 1);
      }),
    );
  }

  /** De combien faire monter la page pour que le champ se voie bien ; 0 quand c'est déjà le cas. */
  private ecart(champ: Element): number {
    const boite = champ.getBoundingClientRect();
    const { height, offsetTop } = this.vue;
    const haut = boite.top - offsetTop;
    const plafond = Math.max(MARGE_HAUT, hautDuVolet(champ) - offsetTop);
    if (haut >= plafond && boite.bottom - offsetTop <= height - MARGE_BAS) return 0;
    const cible = Math.max(plafond, Math.min(height / 3, height - MARGE_BAS - boite.height));
    return Math.round(haut - cible);
  }

  // — Déclencheurs —

  private alignerApres(delais: number[]): void {
    this.serie.forEach(clearTimeout);
    this.serie = delais.map((ms) => setTimeout(() => this.aligner(), ms));
  }

  private alignerBientot(ms: number): void {
    clearTimeout(this.seul);
    this.seul = setTimeout(() => this.aligner(), ms);
  }

  private surDefilement(): void {
    this.mesurer();
    const calme = performance.now() - this.doigtLeveLe >= CALME_APRES_DOIGT_MS;
    if (!this.doigt && calme && champActif()) this.alignerBientot(140);
  }

  private noterDoigts(nombre: number): void {
    this.doigt = nombre > 0;
    if (this.doigt) return;
    this.doigtLeveLe = performance.now();
    if (!this.alignerAuLever) return;
    this.alignerAuLever = false;
    this.alignerBientot(80);
  }
}

type Minuteur = ReturnType<typeof setTimeout>;

function champActif(): Element | null {
  const actif = document.activeElement;
  return actif?.matches(CHAMP) ? actif : null;
}

/** Fait monter le champ : d'abord dans son panneau, puis la page pour ce qui manque. */
function defiler(champ: Element, ecart: number): void {
  const panneau = panneauDefilant(champ);
  let reste = ecart;
  if (panneau) {
    const avant = panneau.scrollTop;
    panneau.scrollTop += ecart;
    reste -= panneau.scrollTop - avant;
    if (Math.abs(reste) <= 1) return;
  }
  // Un volet ne suit pas la page : elle bougerait sous lui pour rien.
  if (dansUnVolet(champ)) return;
  // À un pixel de là, des navigateurs ne bougent pas du tout.
  scrollBy(0, Math.abs(reste) <= 1 ? reste + 2 * Math.sign(reste) : reste);
}

const dansUnVolet = (champ: Element): boolean =>
  ancetre(champ, (_, { position }) => position === 'fixed') !== null;

/** L'en-tête d'un volet cache ce qui passe au-dessus de son contenu ; le libellé doit se voir aussi. */
function hautDuVolet(champ: Element): number {
  const contenu = dansUnVolet(champ) ? panneauDefilant(champ) : null;
  return contenu ? contenu.getBoundingClientRect().top + HAUTEUR_LIBELLE : 0;
}

function panneauDefilant(champ: Element): Element | null {
  return ancetre(
    champ,
    (e, { overflowY }) => /auto|scroll/.test(overflowY) && e.scrollHeight > e.clientHeight + 1,
  );
}

function ancetre(
  element: Element,
  convient: (e: Element, style: CSSStyleDeclaration) => boolean,
): Element | null {
  let parent = element.parentElement;
  while (parent && parent !== document.body && !convient(parent, getComputedStyle(parent))) {
    parent = parent.parentElement;
  }
  return parent === document.body ? null : parent;
}
