/*
 * Shows four in-page notices with fixed texts, in a plain, a red, a gold and a green variant.
 */
import { Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * The two notices that lead somewhere are real buttons with a chevron, so the keyboard reaches
 * them; the other two are plain divs. Keep that split when adding one, since a div with a chevron
 * would promise a touch it cannot take.
 */
@Component({
  selector: 'g-avis-en-place',
  imports: [Icone],
  template: `
    <div class="w-note large">
      <w-icone nom="lock" [taille]="20" />
      <div>Pas de connexion internet. Vous pouvez lire, pas enregistrer.</div>
    </div>
    <button type="button" class="w-note rouge demi">
      <w-icone nom="close" [taille]="20" />
      <div>
        <b>Reçu n° 214 contesté</b><small>par Ousmane Faye : « Je n’ai versé que 5 000 »</small>
      </div>
      <w-icone nom="chevron-right" />
    </button>
    <button type="button" class="w-note or demi">
      <w-icone nom="key" [taille]="20" />
      <div><b>2 membres ont oublié leur mot de passe</b></div>
      <w-icone nom="chevron-right" />
    </button>
    <div class="w-note vert demi">
      <w-icone nom="check-circle" [taille]="20" />
      <div>Fiche envoyée par WhatsApp</div>
    </div>
  `,
})
export class AvisEnPlace {
  static readonly titre = 'Avis en place';
  static readonly aide = 'Une phrase et, s’il le faut, un geste. Au plus un par écran.';
}
