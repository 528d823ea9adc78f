/*
 * Exercises the directives together on one host screen, plus the scroll lock called directly. Time
 * is faked and `animate` is replaced by a recorder, so tests move the clock by hand and count the
 * animations started. Page classes and prototype changes outlive a fixture, hence the teardown
 * after each test. Tests that need real focus attach the host element to the document themselves.
 */
import { Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { Aimant } from './aimant';
import { Barre } from './barre';
import { Cascade } from './cascade';
import { Choix } from './choix';
import { Compteur } from './compteur';
import { bloquerDefilement } from './defilement';
import { Diaporama } from './diaporama';
import { Fleches } from './fleches';

const racine = document.documentElement;

@Component({
  imports: [Aimant, Barre, Cascade, Choix, Compteur, Fleches],
  template: `
    <main wAimant>
      <b [wCompteur]="montant()" [wCompteurCle]="cle()"></b>
      <i [wBarre]="part()"></i>
      <ul wCascade>
        @for (rang of rangs; track rang) {
          <li></li>
        }
      </ul>
      <div role="radiogroup">
        @for (choix of ['un', 'deux', 'trois']; track choix) {
          <button [wChoix]="choix" [(choisi)]="choisi">{{ choix }}</button>
        }
      </div>
      <button wChoix="deux" [(choisi)]="choisi">Filtre</button>
    </main>
  `,
})
class Ecran {
  readonly cle = signal('');
  readonly montant = signal(0);
  readonly part = signal(0);
  /**
   * Shared by the radio group and the lone button, so one choice shows in both.
   */
  readonly choisi = signal('');
  /**
   * More rows than Cascade animates: 20 against its limit of 14.
   */
  readonly rangs = Array.from({ length: 20 }, (_, rang) => rang);
  readonly diapos = signal(3);
  /**
   * Built in a field initializer because Diaporama calls `inject`, which needs the component's
   * creation context.
   */
  readonly diaporama = new Diaporama(this.diapos);
}

/**
 * Drops everything but digits, so group separators do not matter; a minus sign would be lost too.
 */
const nombre = (ecran: ComponentFixture<Ecran>) =>
  Number((ecran.nativeElement as HTMLElement).querySelector('b')!.textContent?.replace(/\D/g, ''));

/**
 * Key and amount are set before the first change detection, so the counter's first run already
 * sees them.
 */
function ouvrir(cle = '', montant = 0): ComponentFixture<Ecran> {
  const ecran = TestBed.createComponent(Ecran);
  ecran.componentInstance.cle.set(cle);
  ecran.componentInstance.montant.set(montant);
  ecran.detectChanges();
  return ecran;
}

function montrer(ecran: ComponentFixture<Ecran>, montant: number): void {
  ecran.componentInstance.montant.set(montant);
  ecran.detectChanges();
}

const animations: Keyframe[][] = [];

beforeEach(() => {
  // Must come before any screen is created: Diaporama starts its interval during construction.
  vi.useFakeTimers();
  // The hover check fails, so only keyboard focus can hold the carousel.
  vi.stubGlobal('matchMedia', () => ({ matches: false }));
  animations.length = 0;
  // Le navigateur des essais n'anime pas et ne met rien en place.
  Element.prototype.animate = function (images) {
    animations.push(images as Keyframe[]);
    return { cancel: () => undefined } as Animation;
  };
  // Cascade skips elements without client rects; one fake rect lets the rows through.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList);
});

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  // Assigned by hand rather than through a spy, so restoring the mocks would not remove it.
  Reflect.deleteProperty(Element.prototype, 'animate');
  racine.classList.remove('w-anim-off');
});

it('compte depuis le dernier nombre montré, une fois, et garde son élan pendant le chargement', () => {
  const premier = ouvrir('caisse', 12_500);
  vi.advanceTimersByTime(1000);
  expect(nombre(premier)).toBe(12_500);
  premier.destroy();

  // The last value per key lives at module level and survives the destroyed screen: this counter
  // starts at 12,500, not 0.
  const second = ouvrir('caisse', 13_000);
  expect(nombre(second)).toBe(12_500);
  vi.advanceTimersByTime(400);
  expect(nombre(second)).toBeGreaterThan(12_500);
  expect(nombre(second)).toBeLessThan(13_000);
  // 400 + 600 ms goes past the 950 ms count.
  vi.advanceTimersByTime(600);
  expect(nombre(second)).toBe(13_000);
  montrer(second, 14_000);
  expect(nombre(second), 'un changement suivant s’écrit d’un coup').toBe(14_000);

  // Without a key, the initial zero does not use up the one animation, so 8000 still counts up
  // from 0.
  const charge = ouvrir();
  montrer(charge, 8000);
  expect(nombre(charge)).toBe(0);
  vi.advanceTimersByTime(1000);
  expect(nombre(charge)).toBe(8000);
});

it('anime les quatorze premières lignes et la première vraie longueur d’une barre', () => {
  const ecran = ouvrir();
  const barre = (ecran.nativeElement as HTMLElement).querySelector('i')!;
  // All from the list: a bar at zero starts no animation.
  expect(animations).toHaveLength(14);
  // Clamped to 100, and the first length above zero, hence the fifteenth animation. The later 40
  // is written without one.
  ecran.componentInstance.part.set(130);
  ecran.detectChanges();
  expect(barre.style.width).toBe('100%');
  expect(animations).toHaveLength(15);
  ecran.componentInstance.part.set(40);
  ecran.detectChanges();
  expect(barre.style.width).toBe('40%');
  expect(animations).toHaveLength(15);
});

it('pose tout d’un coup quand les animations sont coupées', () => {
  racine.classList.add('w-anim-off');
  const ecran = ouvrir('', 900);
  ecran.componentInstance.part.set(50);
  ecran.detectChanges();
  expect(nombre(ecran)).toBe(900);
  expect(animations).toHaveLength(0);
});

it('fait avancer le carrousel seul, en boucle, sauf page cachée, carte unique ou visée', () => {
  const ecran = ouvrir();
  const { diaporama, diapos } = ecran.componentInstance;
  // One step back from index 0 wraps to 2, the last of three. The automatic step is always +1, so
  // it then wraps to 0 and the direction flips back.
  diaporama.aller(-1);
  expect([diaporama.index(), diaporama.sens()]).toEqual([2, -1]);
  vi.advanceTimersByTime(10_000);
  expect([diaporama.index(), diaporama.sens()]).toEqual([0, 1]);
  const visibilite = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  vi.advanceTimersByTime(10_000);
  expect(diaporama.index()).toBe(0);
  visibilite.mockRestore();
  const hote = ecran.nativeElement as HTMLElement;
  // Focus only takes effect on an element that is in the document.
  document.body.append(hote);
  hote.querySelector('button')!.focus();
  vi.advanceTimersByTime(10_000);
  expect(diaporama.index(), 'son bouton ne change pas sous le clavier').toBe(0);
  hote.remove();
  vi.advanceTimersByTime(10_000);
  expect(diaporama.index()).toBe(1);
  // Moves the stored index to 2. The public index is clamped on read: with one slide min(2, 0)
  // gives 0, and with none min(2, -1) is raised to 0.
  diaporama.aller(1);
  diapos.set(1);
  expect(diaporama.index(), 'la liste a raccourci').toBe(0);
  diapos.set(0);
  expect(diaporama.index()).toBe(0);
});

it('garde la page retenue et aimantée tant qu’il reste un porteur', () => {
  const [un, deux] = [bloquerDefilement(), bloquerDefilement()];
  un();
  // A second release by the same holder must not count, or it would free the page while the other
  // still holds it.
  un();
  expect(racine.classList).toContain('w-bloque');
  deux();
  expect(racine.classList).not.toContain('w-bloque');

  const [page, suivante] = [ouvrir(), ouvrir()];
  page.destroy();
  expect(racine.classList).toContain('w-aimant-actif');
  suivante.destroy();
  expect(racine.classList).not.toContain('w-aimant-actif');
  // The anchors stay after both pages are gone, and the second page reused those of the first: one
  // top, one bottom.
  expect(document.querySelectorAll('.w-ancre-haut, .w-ancre-bas')).toHaveLength(2);
});

it('les flèches choisissent le voisin, en boucle', () => {
  const ecran = ouvrir();
  const hote = ecran.nativeElement as HTMLElement;
  document.body.append(hote);
  const appuyer = (key: string) => {
    const touche = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
    // Sent from the focused button so that it is the event's target, then bubbles to the group
    // that listens.
    document.activeElement!.dispatchEvent(touche);
    return [ecran.componentInstance.choisi(), document.activeElement!.textContent?.trim()];
  };
  hote.querySelector<HTMLElement>('[role=radio]')!.focus();
  // From index 0, (0 - 1) % 3 is -1, which `at` reads as the last. Down from index 2 gives 3 % 3 =
  // 0, the first.
  expect(appuyer('ArrowLeft')).toEqual(['trois', 'trois']);
  expect(appuyer('ArrowDown')).toEqual(['un', 'un']);
  expect(appuyer('Tab')).toEqual(['un', 'un']);
});

it('un choix se dit pris comme le veut son groupe, et lui seul arrête la touche de tabulation', () => {
  const ecran = ouvrir();
  const boutons = [...(ecran.nativeElement as HTMLElement).querySelectorAll('button')];
  // Radios carry `aria-checked`; the button outside the group has no role and carries
  // `aria-pressed`.
  const pris = () => {
    ecran.detectChanges();
    return boutons.map((b) => b.getAttribute('aria-checked') ?? b.getAttribute('aria-pressed'));
  };
  expect(pris()).toEqual(['false', 'false', 'false', 'false']);
  expect(
    boutons.map((b) => b.tabIndex),
    'rien de pris : on peut venir partout',
  ).toEqual([0, 0, 0, 0]);
  boutons[1]!.click();
  expect(pris()).toEqual(['false', 'true', 'false', 'true']);
  // The lone button has no role, so it never leaves the tab order.
  expect(boutons.map((b) => b.tabIndex)).toEqual([-1, 0, -1, 0]);
  expect(boutons.map((b) => b.getAttribute('role'))).toEqual(['radio', 'radio', 'radio', null]);
});
