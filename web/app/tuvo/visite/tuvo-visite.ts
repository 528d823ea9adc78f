/*
 * Darkens a page around one element at a time and keeps an explanatory card next to it. A change
 * of step runs `montrer`, which scrolls the element into view if needed, then `mesurer`, which
 * computes the frame and hands it to `placerCarte`. Scrolling and resizing call `mesurer` too, so
 * the hole and the card follow the element. Buttons and keys go through `aller` and `finir`, which
 * act on the shared guide, while the step shown is read from the `visite` input.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  afterRenderEffect,
  computed,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';
import { Modale } from '@commun/kit/modale';
import { Plateforme } from '../../plateforme/plateforme';
import { GuideTuvo, type VisiteTuvo } from '../../guide/guide-tuvo';
import { estCoupe, trouverCible } from './cibles';
import { BAS_CARTE, type Cadre, type Ecran, cadrer, placer, tracerVoile } from './place-visite';

const GLISSER_MS = 280;
/** Le temps que la page ait fini de défiler jusqu'à l'élément. */
const REMESURER_MS = { anime: 450, immobile: 30 };
/** L'élément se voit bien entre ces deux bords de l'écran. */
const BORDS = { haut: 70, bas: 90 };

const lireEcran = (): Ecran => ({ l: innerWidth, h: innerHeight });

/** La visite d'une page : l'écran s'assombrit, sauf l'élément que Tuvo explique. */
@Component({
  selector: 'w-tuvo-visite',
  imports: [Modale],
  templateUrl: './tuvo-visite.html',
  styleUrl: './tuvo-visite.css',
})
export class TuvoVisite {
  protected readonly guide = inject(GuideTuvo);
  private readonly plateforme = inject(Plateforme);
  private readonly injecteur = inject(Injector);
  private readonly carte = viewChild.required<ElementRef<HTMLElement>>('carte');
  private readonly visage = viewChild.required<ElementRef<HTMLElement>>('visage');
  private readonly suite = viewChild.required<ElementRef<HTMLElement>>('suite');

  readonly visite = input.required<VisiteTuvo>();

  /**
   * Relies on `i` being a valid index, which `aller` preserves by clamping it.
   */
  protected readonly etape = computed(() => this.visite().etapes[this.visite().i]!);
  protected readonly derniere = computed(() => this.visite().i === this.visite().etapes.length - 1);

  private readonly ecran = signal(lireEcran());
  /** Le projecteur ; rien quand l'élément a quitté l'écran. */
  protected readonly cadre = signal<Cadre | null>(null);
  protected readonly haut = signal('auto');
  protected readonly bas = signal(BAS_CARTE);
  /**
   * Without a frame the path has no hole, so the whole screen is veiled.
   */
  protected readonly trace = computed(() => tracerVoile(this.ecran(), this.cadre()));

  private minuteur: ReturnType<typeof setTimeout> | undefined;
  private glissement: Animation | undefined;

  constructor() {
    // An abort signal that removes the window listeners below; inside this constructor the name
    // hides Angular's `signal`.
    const signal = jusquaLaFin();
    afterNextRender(() => {
      const mesurer = () => this.mesurer();
      // Scroll events of inner containers do not bubble to the window, so only the capture phase
      // lets the frame follow an element inside a scrolling panel.
      addEventListener('scroll', mesurer, { capture: true, passive: true, signal });
      addEventListener('resize', mesurer, { signal });
      addEventListener('keydown', (e) => this.surTouche(e), { capture: true, signal });
    });
    afterRenderEffect(() => {
      const { cible } = this.etape();
      // Placing the card reads and writes `ecran`, `haut` and `bas`. If those reads were tracked,
      // moving the card would run the effect again and scroll the page; only the step should do
      // that.
      untracked(() => this.montrer(cible));
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.minuteur));
  }

  private montrer(cible: string): void {
    // Drops the delayed measure of the previous step.
    clearTimeout(this.minuteur);
    const element = trouverCible(cible);
    if (element) {
      const anime = !sansAnimation();
      const { top, bottom, height } = element.getBoundingClientRect();
      // On a screen 740 high, the element must lie between 70 and 650 and not be clipped by a
      // scrolling ancestor; otherwise it is brought into view. Above 444 high it is aligned by its
      // top, so that reading starts at its beginning.
      if (top < BORDS.haut || bottom > innerHeight - BORDS.bas || estCoupe(element)) {
        element.scrollIntoView({
          block: height > 0.6 * innerHeight ? 'start' : 'center',
          behavior: anime ? 'smooth' : 'instant',
        });
      }
      const attente = anime ? REMESURER_MS.anime : REMESURER_MS.immobile;
      this.minuteur = setTimeout(() => this.mesurer(), attente);
    }
    // Measured at once so the veil answers without delay; the timer above measures again once the
    // scrolling has had time to settle.
    this.mesurer();
  }

  protected mesurer(): void {
    const ecran = lireEcran();
    const boite = trouverCible(this.etape().cible)?.getBoundingClientRect();
    const cadre = boite ? cadrer(boite, ecran) : null;
    // Must come before `placerCarte`, which reads the screen size from this signal.
    this.ecran.set(ecran);
    this.cadre.set(cadre);
    this.placerCarte(cadre);
  }

  private placerCarte(cadre: Cadre | null): void {
    const { haut, bas } = placer(cadre, this.ecran(), this.hauteurVoulue());
    // Measures come with every scroll event; without this exit, each would restart the slide even
    // though the card stays put.
    if (haut === this.haut() && bas === this.bas()) return;
    // Read before the signals change, while the card is still drawn at its old place.
    const avant = this.hautDeLaCarte();
    this.haut.set(haut);
    this.bas.set(bas);
    if (!sansAnimation()) {
      // This runs outside an injection context, so the injector has to be passed explicitly.
      afterNextRender(() => this.glisserDepuis(avant), { injector: this.injecteur });
    }
  }

  /** La carte avec tout son texte, même celui qui défile. */
  private hauteurVoulue(): number {
    // A card 200 high whose paragraph hides 40 px of text counts as 240, so `placer` picks a side
    // where more of it can show.
    const carte = this.carte().nativeElement;
    const texte = carte.querySelector('p');
    return carte.offsetHeight + (texte ? texte.scrollHeight - texte.clientHeight : 0);
  }

  private hautDeLaCarte(): number {
    return this.carte().nativeElement.getBoundingClientRect().top;
  }

  /** Tenue tantôt par le haut, tantôt par le bas, la carte glisse quand même d'une place à l'autre. */
  private glisserDepuis(avant: number): void {
    // Cancelled before measuring, because a running translation would shift the position read.
    // From 500 to 168, the card starts 332 px lower and slides up to its real place.
    this.glissement?.cancel();
    const chemin = avant - this.hautDeLaCarte();
    this.glissement = this.carte().nativeElement.animate(
      { translate: [`0 ${chemin}px`, '0 0'] },
      { duration: GLISSER_MS, easing: 'cubic-bezier(.2, .8, .2, 1)' },
    );
  }

  protected aller(pas: 1 | -1): void {
    const { i, etapes } = this.visite();
    const suivante = Math.min(etapes.length - 1, Math.max(0, i + pas));
    // At either end nothing moves: no nod, no focus change.
    if (suivante === i) return;
    this.guide.visite.set({ ...this.visite(), i: suivante });
    this.saluer();
    // Le bouton touché a pu partir avec son étape.
    afterNextRender(
      () => {
        if (!this.carte().nativeElement.contains(document.activeElement)) {
          this.suite().nativeElement.focus({ preventScroll: true });
        }
      },
      { injector: this.injecteur },
    );
  }

  /** Tuvo hoche la tête : il passe à autre chose. */
  private saluer(): void {
    if (sansAnimation()) return;
    this.visage().nativeElement.animate(
      { transform: ['none', 'translateY(-4px) rotate(-6deg)', 'rotate(4deg)', 'none'] },
      { duration: 420, easing: 'ease-out' },
    );
  }

  protected avancer(): void {
    if (this.derniere()) this.finir(true);
    else this.aller(1);
  }

  /** `fini` : la personne est allée au bout. */
  protected finir(fini: boolean): void {
    // The tour ends in both cases; only a completed one earns the message.
    this.guide.finirVisite();
    if (!fini) return;
    this.plateforme.montrerAvis(
      'Bravo, vous connaissez la page. Touchez Tuvo pour les questions fréquentes.',
      3200,
    );
  }

  private surTouche(evenement: KeyboardEvent): void {
    // Going right on the last step finishes the tour, as the button does through `avancer`; going
    // left on the first does nothing.
    const actions: Partial<Record<string, () => void>> = {
      Escape: () => this.finir(false),
      ArrowRight: () => this.avancer(),
      ArrowLeft: () => this.aller(-1),
    };
    const action = actions[evenement.key];
    // Ce qui s'est ouvert par-dessus la visite garde ses touches.
    const dialogue = (evenement.target as Partial<Element>).closest?.('[aria-modal="true"]');
    if (!action || (dialogue && dialogue !== this.carte().nativeElement)) return;
    evenement.preventDefault();
    // Listening on the window in the capture phase, this keeps the key from the page's own
    // handlers, so Escape closes the tour and nothing under it.
    evenement.stopImmediatePropagation();
    action();
  }
}
