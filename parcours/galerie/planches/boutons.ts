/*
 * Lines up the kit's button styles, with and without an icon, plus a disabled one and a full-width
 * one; nothing happens on a click.
 */
import { Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * The explicit type="button" matters when a sample is copied into a form, where a button without a
 * type submits. The disabled sample uses the real attribute, so it also leaves the tab order.
 */
@Component({
  selector: 'g-boutons',
  imports: [Icone],
  template: `
    <button type="button" class="w-btn w-btn-or">
      <w-icone nom="coins" [taille]="20" /> Cotiser
    </button>
    <button type="button" class="w-btn w-btn-nuit">Valider</button>
    <button type="button" class="w-btn">Annuler</button>
    <button type="button" class="w-btn w-btn-danger">Supprimer</button>
    <button type="button" class="w-btn w-btn-danger-doux">
      <w-icone nom="ban" [taille]="20" /> Désactiver ce membre
    </button>
    <button type="button" class="w-btn w-btn-rappel">
      <span class="w-ico-rappel"><w-icone nom="bell" [taille]="17" /></span> Relancer
    </button>
    <button type="button" class="w-btn w-btn-or" disabled>Enregistrement…</button>
    <button type="button" class="lien-btn">Tout décocher</button>
    <button type="button" class="w-btn w-btn-or w-btn-plein">Cotiser 15 000 FCFA</button>
  `,
})
export class Boutons {
  static readonly titre = 'Boutons';
  static readonly aide = 'Un seul bouton d’or par écran : ce qu’on est venu faire.';
}
