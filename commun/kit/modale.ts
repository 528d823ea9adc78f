import { FocusTrapFactory } from '@angular/cdk/a11y';
import { DestroyRef, Directive, ElementRef, afterNextRender, inject, output } from '@angular/core';
import { bloquerDefilementComposant } from './directives/defilement';

/** Ce qui demande de sortir : la touche Échap, ou le retour de l'appareil. */
export type Sortie = 'echap' | 'retour';

// Les couches ouvertes, la plus récente en dernier : elle seule répond à Échap et au retour.
const pile: Modale[] = [];

/**
 * Ce qui s'ouvre par-dessus l'écran : volet, dialogue, visionneuse. À poser sur l'élément qui porte
 * le rôle `dialog`, créé à l'ouverture et détruit à la fermeture :
 *
 *   <div role="dialog" aria-label="Affiche" wModale (quitter)="fermer()">
 *
 * Le focus y entre (sur l'élément marqué `cdkFocusInitial`, sinon le premier bouton), n'en sort pas
 * au clavier et revient d'où il venait ; la page dessous ne défile plus. Échap et le retour de
 * l'appareil ne vont qu'à la couche du dessus ; sans `(quitter)`, elle les retient sans se fermer.
 */
@Directive({ selector: '[wModale]', host: { 'aria-modal': 'true', tabindex: '-1' } })
export class Modale {
  readonly quitter = output<Sortie>();

  constructor() {
    const element: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const pieges = inject(FocusTrapFactory);
    const venuDe = document.activeElement;
    let liberer: (() => void) | undefined;

    empiler(this);
    bloquerDefilementComposant();
    afterNextRender(() => {
      const piege = pieges.create(element);
      liberer = () => piege.destroy();
      // Un écran a pu choisir son champ avant nous.
      if (element.contains(document.activeElement)) return;
      if (!piege.focusInitialElement({ preventScroll: true }))
        element.focus({ preventScroll: true });
    });
    inject(DestroyRef).onDestroy(() => {
      depiler(this);
      liberer?.();
      const actif = document.activeElement;
      const libre = !actif || actif === document.body || element.contains(actif);
      if (libre && venuDe instanceof HTMLElement) venuDe.focus({ preventScroll: true });
    });
  }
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

function surTouche(evenement: KeyboardEvent): void {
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
