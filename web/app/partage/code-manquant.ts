import { ChangeDetectionStrategy, Component, output } from '@angular/core';
import { rechargerPage } from '@commun/donnees/rechargement';
import { Volet } from '@commun/kit/volet';

/** À la place d'un volet dont le code n'est pas arrivé : dans un `@error`, sous la même condition. */
@Component({
  selector: 'w-code-manquant',
  imports: [Volet],
  template: `
    <w-volet centre titre="Cette partie n'a pas pu se charger" (ferme)="ferme.emit()">
      <p>Vérifiez votre connexion, puis rechargez l'application.</p>
      <footer class="t-pied">
        <button type="button" class="w-btn w-btn-or" (click)="recharger()">Recharger</button>
      </footer>
    </w-volet>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CodeManquant {
  readonly ferme = output();

  protected recharger(): void {
    rechargerPage();
  }
}
