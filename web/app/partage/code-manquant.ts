import { Component, booleanAttribute, input, output } from '@angular/core';
import { rechargerPage } from '@commun/donnees/rechargement';
import { Volet } from '@commun/kit/volet';

/**
 * À la place d'un volet dont le code n'est pas arrivé : dans un `@error`, sous la même condition.
 * `enPlace` : à la place d'une partie de la page.
 */
@Component({
  selector: 'w-code-manquant',
  imports: [Volet],
  template: `
    @if (enPlace()) {
      <div class="w-vide" role="alert">
        <b>{{ titre }}</b>
        <span>{{ conseil }}</span>
        <button type="button" class="w-btn" (click)="recharger()">Recharger</button>
      </div>
    } @else {
      <w-volet centre [titre]="titre" (ferme)="ferme.emit()">
        <p>{{ conseil }}</p>
        <footer class="t-pied">
          <button type="button" class="w-btn w-btn-or" (click)="recharger()">Recharger</button>
        </footer>
      </w-volet>
    }
  `,
})
export class CodeManquant {
  readonly enPlace = input(false, { transform: booleanAttribute });
  readonly ferme = output();

  protected readonly titre = "Cette partie n'a pas pu se charger";
  protected readonly conseil = "Vérifiez votre connexion, puis rechargez l'application.";

  protected recharger(): void {
    rechargerPage();
  }
}
