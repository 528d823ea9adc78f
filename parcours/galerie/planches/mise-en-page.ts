/*
 * Lays a wide card beside a stack of two small ones in a grid whose shares, 2fr and 1fr, are
 * passed through --parts. The class holds no state; its static title and sentence give it the
 * shape that Planche asks for.
 */
import { Component } from '@angular/core';

@Component({
  selector: 'g-mise-en-page',
  template: `
    <div class="w-colonnes large" style="--parts: minmax(0, 2fr) minmax(0, 1fr)">
      <div class="w-carte">
        <h3>À qui écrire</h3>
        <p>La page est longue : l’action reste au-dessus des onglets.</p>
        <div class="w-pied-colle" style="margin-top: 16px; margin-bottom: -16px">
          <button type="button" class="w-btn w-btn-nuit">Notifier 18 membres</button>
        </div>
      </div>
      <div class="w-pile">
        <div class="w-carte">Une carte</div>
        <div class="w-carte">Une autre, dessous</div>
      </div>
    </div>
  `,
})
export class MiseEnPage {
  static readonly titre = 'Mise en page';
  static readonly aide = 'Une colonne sur téléphone, deux dès 1025 px.';
}
