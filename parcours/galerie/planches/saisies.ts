/*
 * Brings together the ways of entering data: a large sum, a choice among tiles, dates, a checkbox,
 * a radio pair and an unfolding list. Two signals carry what moves here: the chosen nature and
 * whether the list is open. The template reads them for its aria attributes and sets them from
 * clicks; the other controls are fixed markup or plain browser inputs.
 */
import { Component, signal } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * The buttons inside the form say type="button", because a button without a type would submit it.
 * The min-height of 330px on the second block keeps room for the open list.
 */
@Component({
  selector: 'g-saisies',
  imports: [Icone],
  template: `
    <form class="w-champs demi">
      <div class="w-somme">
        <label for="g-somme">Montant</label>
        <span
          ><input id="g-somme" inputmode="numeric" value="12 450 000" style="--n: 9" /> FCFA</span
        >
      </div>
      <div>
        <h3 class="w-legende" id="g-nature">Nature</h3>
        <div class="w-choix" style="--colonnes: 3" role="group" aria-labelledby="g-nature">
          @for (nature of natures; track nature.nom) {
            <button
              type="button"
              [attr.aria-pressed]="nature.nom === choisie()"
              (click)="choisie.set(nature.nom)"
            >
              <w-icone [nom]="nature.icone" [style.--encre]="nature.encre" /> {{ nature.nom }}
            </button>
          }
        </div>
      </div>
      <label class="w-champ demi"><span>Du</span><input type="date" value="2026-03-12" /></label>
      <label class="w-champ demi"><span>Au</span><input type="date" value="2026-03-14" /></label>
      <label class="w-coche">
        <input type="checkbox" checked />
        <span
          >Prévenir les membres <small>Ils reçoivent une notification tout de suite.</small></span
        >
      </label>
      <div class="w-gestes">
        <button type="button" class="w-btn">Annuler</button>
        <button type="button" class="w-btn w-btn-nuit">Enregistrer</button>
      </div>
    </form>
    <div class="w-pile demi" style="min-height: 330px">
      <div class="w-choix" role="radiogroup" aria-label="Canal">
        <button type="button" role="radio" aria-checked="true">
          Notification <small>gratuite</small>
        </button>
        <button type="button" role="radio" aria-checked="false">
          WhatsApp <small>12 sur 100 ce mois</small>
        </button>
      </div>
      <div class="w-menu">
        <button
          type="button"
          aria-haspopup="listbox"
          aria-controls="g-options"
          [attr.aria-expanded]="ouvert()"
          (click)="ouvert.set(!ouvert())"
        >
          <w-icone nom="users" [taille]="20" /> <span>Membres en retard</span>
          <w-icone nom="chevron-down" [taille]="18" />
        </button>
        @if (ouvert()) {
          <ul class="w-options" id="g-options" role="listbox" aria-label="Destinataires">
            <li role="option" aria-selected="false" class="vise">Tous les membres</li>
            <li role="option" aria-selected="true">Membres en retard</li>
            <li role="option" aria-selected="false">Participants d’un événement</li>
          </ul>
        }
      </div>
    </div>
  `,
})
export class Saisies {
  static readonly titre = 'Saisir';
  static readonly aide =
    'La somme d’abord, puis ce qu’elle concerne. Une réponse parmi peu se touche, une parmi beaucoup se déroule.';

  /**
   * Must equal one nom in natures, or no tile is shown as pressed. Touching Alimentation sets that
   * name; its comparison then gives "true" and the two others "false", so one tile at most is
   * pressed.
   */
  protected readonly choisie = signal('Transport');
  /**
   * Open from the start, so that the list shows without a touch. While it is false the list leaves
   * the DOM, and with it the g-options id that aria-controls names.
   */
  protected readonly ouvert = signal(true);
  protected readonly natures = [
    { nom: 'Événement', icone: 'calendrier-m', encre: '#534AB7' },
    { nom: 'Transport', icone: 'camion', encre: '#185FA5' },
    { nom: 'Alimentation', icone: 'couverts', encre: '#854F0B' },
  ] as const;
}
