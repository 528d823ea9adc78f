/*
 * Gathers the form fields in their various states: empty, filled, in error, disabled, ticked. Most
 * are plain markup; the search box and the password field are kit components, each tied by a
 * two-way binding to a signal of this class.
 */
import { Component, signal } from '@angular/core';
import { Recherche } from '@commun/kit/recherche';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';

/**
 * The field in error holds together by its ids: the label's for and the input's id are both "anc",
 * and aria-describedby must equal the message's id, "anc-err", or a screen reader would not link
 * the two. The sample value agrees with its message, 2031 being past 2026.
 */
@Component({
  selector: 'g-champs',
  imports: [ChampMdp, Recherche, VoirMdp],
  template: `
    <label class="w-champ demi"
      ><span>Prénom Nom</span><input placeholder="Ex. Awa Ndiaye"
    /></label>
    <label class="w-champ demi"
      ><span>Cotisation mensuelle</span><input inputmode="numeric" value="5 000" /><span
        class="unite"
        >FCFA</span
      ></label
    >
    <div class="w-champ demi">
      <label for="anc">Ancienneté</label
      ><input
        id="anc"
        class="w-champ-faux w-tremble"
        aria-invalid="true"
        aria-describedby="anc-err"
        value="2031"
      />
      <p class="w-msg-champ" id="anc-err" role="alert">
        L’année d’entrée ne peut pas dépasser 2026
      </p>
    </div>
    <label class="w-champ demi"
      ><span>Profil</span
      ><select>
        <option>Membre</option>
        <option>Trésorier(e)</option></select
      ><small>Le trésorier enregistre les cotisations.</small></label
    >
    <label class="w-champ demi"
      ><span>Message</span><textarea>Salam, la réunion est à 16 h.</textarea>
    </label>
    <label class="w-champ demi"><span>Matricule</span><input value="023" disabled /></label>
    <w-recherche libelle="Rechercher un membre" exemple="Nom ou matricule" [(texte)]="recherche" />
    <select class="w-select-court" aria-label="Année">
      <option>2026</option>
    </select>
    <label class="rang" style="min-height:44px"><input type="checkbox" checked /> Awa Ndiaye</label>
    <label class="rang" style="min-height:44px"
      ><input type="radio" checked name="r" /> Une fois</label
    >
    <form class="mdp-form">
      <div class="w-champ demi">
        <label for="g-mdp">Votre mot de passe</label>
        <w-voir-mdp [(voir)]="voir">
          <input wMdp id="g-mdp" value="motdepasse" autocomplete="current-password" />
        </w-voir-mdp>
      </div>
    </form>
  `,
})
export class Champs {
  static readonly titre = 'Champs';
  static readonly aide = 'Le libellé reste au-dessus. L’erreur dit quoi corriger, sous le champ.';

  /**
   * False at first; w-voir-mdp can write it back through [(voir)].
   */
  protected readonly voir = signal(false);
  /**
   * Starts filled, so the search box is shown with a text in it rather than its example.
   */
  protected readonly recherche = signal('ndiaye');
}
