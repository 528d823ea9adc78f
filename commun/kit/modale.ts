import { FocusTrapFactory } from '@angular/cdk/a11y';
import { DestroyRef, Directive, ElementRef, afterNextRender, inject, output } from '@angular/core';
import { bloquerDefilementComposant } from './directives/defilement';
import { allerAuTitre } from './titre-page';

/** Ce qui demande de sortir : la touche Échap, ou le retour de l'appareil. */
export type Sortie = 'echap' | 'retour';

// Les couches ouvertes, celle que l'on voit devant en dernier : elle seule répond à Échap et au retour.
const pile: Modale[] = [];
/** Ce que l'écran place lui-même, aussitôt dessiné, passe avant. */
const REPRISE_MS = 50;
const BOUTON_AVIS = '[data-avis]';

/**
 * Ce qui s'ouvre par-dessus l'écran : volet, dialogue, visionneuse. À poser sur l'élément qui porte
 * le rôle `dialog`, créé à l'ouverture et détruit à la fermeture :
 *
 *   <div role="dialog" aria-label="Affiche" wModale (quitter)="fermer()">
 *
 * Le focus y entre (sur l'élément marqué `cdkFocusInitial`, sinon le premier bouton), n'en sort pas
 * au clavier et revient d'où il venait ; la page dessous ne défile plus. Un bouton qui part, ou qui
 * s'éteint le temps d'un envoi, ne l'emporte pas. Le bouton d'un avis, posé par-dessus, s'atteint au
 * clavier par l'un ou l'autre bout de la couche. Échap et le retour de l'appareil ne vont qu'à la
 * couche du dessus ; sans `(quitter)`, elle les retient sans se fermer.
 */
@Directive({ selector: '[wModale]', host: { 'aria-modal': 'true', tabindex: '-1' } })
export class Modale {
  readonly quitter = output<Sortie>();

  private readonly element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** Le bouton qui avait le focus en s'éteignant. */
  private eteint: HTMLElement | null = null;
  private reprise: ReturnType<typeof setTimeout> | undefined;
  private etage = Number.MAX_SAFE_INTEGER;
  /** Ouverte sous une autre, elle prend le focus quand on la voit. */
  private entrer: (() => void) | undefined;

  constructor() {
    const { element } = this;
    const pieges = inject(FocusTrapFactory);
    const venuDe = document.activeElement;
    let liberer: (() => void) | undefined;

    empiler(this);
    bloquerDefilementComposant();
    afterNextRender(() => {
      const piege = pieges.create(element);
      for (const borne of [element.previousElementSibling, element.nextElementSibling])
        borne?.addEventListener('focus', allerALAvis);
      liberer = () => piege.destroy();
      this.etage = etageDe(element);
      pile.sort((a, b) => a.etage - b.etage);
      const entrer = () => {
        this.entrer = undefined;
        // Un écran a pu choisir son champ avant nous.
        if (element.contains(document.activeElement)) return;
        if (!piege.focusInitialElement({ preventScroll: true }))
          element.focus({ preventScroll: true });
      };
      if (pile.at(-1) === this) entrer();
      else this.entrer = entrer;
    });
    element.addEventListener('focusout', ({ target }) => {
      if (target instanceof HTMLElement && target.matches(':disabled')) this.eteint = target;
    });
    const vigie = new MutationObserver(() => this.surChangement());
    vigie.observe(element, { childList: true, subtree: true, attributeFilter: ['disabled'] });
    inject(DestroyRef).onDestroy(() => {
      vigie.disconnect();
      clearTimeout(this.reprise);
      depiler(this);
      liberer?.();
      const actif = document.activeElement;
      const libre = !actif || actif === document.body || element.contains(actif);
      if (!libre) return;
      const decouverte = pile.at(-1)?.entrer;
      if (decouverte) return decouverte();
      if (venuDe instanceof HTMLElement) venuDe.focus({ preventScroll: true });
      // D'où l'on venait a pu disparaître entre-temps.
      queueMicrotask(() => {
        if (!focusPerdu()) return;
        const dessous = pile.at(-1);
        if (dessous) dessous.reprendre();
        else allerAuTitre();
      });
    });
  }

  private surChangement(): void {
    this.reprise ??= setTimeout(() => {
      this.reprise = undefined;
      // Un volet qui s'en va ne reprend rien : Entrée y renverrait son formulaire.
      if (pile.at(-1) !== this || this.element.matches('.sortie')) return;
      if (focusPerdu() || document.activeElement === this.element) this.reprendre();
      else this.eteint = null;
    }, REPRISE_MS);
  }

  /** Le focus perdu revient au bouton qui l'avait, s'il s'est rallumé, sinon à la couche. */
  reprendre(): void {
    const rallume = this.element.contains(this.eteint) && !this.eteint?.matches(':disabled');
    (rallume ? this.eteint : this.element)?.focus({ preventScroll: true });
  }
}

function focusPerdu(): boolean {
  const actif = document.activeElement;
  return !actif || actif === document.body || actif.matches(':disabled');
}

/** Celui de son enveloppe la plus large : l'écran ne compare que celles-là. */
function etageDe(element: Element): number {
  let etage = 0;
  for (let e: Element | null = element; e; e = e.parentElement) {
    etage = Number(getComputedStyle(e).zIndex) || etage;
  }
  return etage;
}

export function nombreModales(): number {
  return pile.length;
}

function empiler(modale: Modale): void {
  if (pile.push(modale) > 1) return;
  document.addEventListener('keydown', surTouche);
  addEventListener('wonsara:retour', surRetour);
}

function depiler(modale: Modale): void {
  pile.splice(pile.indexOf(modale), 1);
  if (pile.length) return;
  document.removeEventListener('keydown', surTouche);
  removeEventListener('wonsara:retour', surRetour);
}

/** Après le piège, qui vient de ramener le focus dans la couche. */
function allerALAvis(): void {
  document.querySelector<HTMLElement>(`${BOUTON_AVIS}:not([inert])`)?.focus();
}

function surTouche(evenement: KeyboardEvent): void {
  if (evenement.key === 'Tab' && (evenement.target as Element).matches(BOUTON_AVIS)) {
    evenement.preventDefault();
    pile.at(-1)?.reprendre();
  }
  // Une liste ouverte dans la couche a déjà pris la touche pour elle.
  if (evenement.key === 'Escape' && !evenement.defaultPrevented) sortir(evenement, 'echap');
}

function surRetour(evenement: Event): void {
  if (!evenement.defaultPrevented) sortir(evenement, 'retour');
}

function sortir(evenement: Event, sortie: Sortie): void {
  evenement.preventDefault();
  evenement.stopImmediatePropagation();
  pile.at(-1)?.quitter.emit(sortie);
}
