import { Component, ElementRef, afterNextRender, inject, input, output } from '@angular/core';
import { rechargerPage } from '@commun/donnees/rechargement';

/**
 * Comme `w-code-manquant`, là où le volet n'est pas encore chargé : à la connexion et à la racine,
 * que tout le monde attend.
 */
@Component({
  selector: 'w-element-manquant',
  template: `
    <div class="w-fond-flou">
      <div class="w-dialogue" role="alertdialog" aria-labelledby="em-texte">
        <p id="em-texte">Un élément de l'application n'a pas pu se charger.</p>
        <footer>
          <button type="button" class="w-btn" (click)="ferme.emit()">{{ sortie() }}</button>
          @if (recharge()) {
            <button type="button" class="w-btn w-btn-or" (click)="recharger()">Recharger</button>
          }
        </footer>
      </div>
    </div>
  `,
})
export class ElementManquant {
  readonly sortie = input('Fermer');
  /** Faux quand recharger ferait perdre ce que la personne a commencé. */
  readonly recharge = input(true);
  readonly ferme = output();

  constructor() {
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => hote.querySelector('button')?.focus());
  }

  protected recharger(): void {
    rechargerPage();
  }
}
