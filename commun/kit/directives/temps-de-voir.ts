import { Directive, ElementRef, effect, inject, input } from '@angular/core';

const TEMPS_DE_VOIR_MS = 500;

/**
 * Un bouton qui décide de l'argent laisse le temps de voir ce qu'il dit. Pendant une demi-seconde, il ne
 * prend ni toucher ni touche s'il vient d'apparaître, ou de passer de lui-même à un autre mois ou à une
 * autre personne : le second d'un double appui ne tombe pas sur lui.
 *
 *   <button wTempsDeVoir (click)="enregistrer()">Cotiser</button>
 *   <button [wTempsDeVoir]="$index" (click)="valider(p)">Valider</button>   la liste remonte d'une ligne
 *
 * La valeur change avec ce que le bouton fait de lui-même, jamais avec ce que la personne saisit.
 */
@Directive({ selector: 'button[wTempsDeVoir]', host: { 'data-bref': '' } })
export class TempsDeVoir {
  readonly wTempsDeVoir = input<unknown>();

  constructor() {
    const { nativeElement: bouton } = inject<ElementRef<HTMLElement>>(ElementRef);
    let pret = false;
    effect((fin) => {
      this.wTempsDeVoir();
      pret = false;
      bouton.setAttribute('aria-disabled', 'true');
      const minuteur = setTimeout(() => {
        pret = true;
        bouton.removeAttribute('aria-disabled');
      }, TEMPS_DE_VOIR_MS);
      fin(() => clearTimeout(minuteur));
    });
    // Avant ce que l'écran écoute. Un clic que la page fait elle-même ne vient pas d'un doigt.
    const retenir = (clic: Event) => {
      if (pret || !clic.isTrusted) return;
      clic.preventDefault();
      clic.stopImmediatePropagation();
    };
    bouton.addEventListener('click', retenir, { capture: true });
  }
}
