import { Component, computed, inject, input } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { emailDe } from '@commun/regles/personnes/nomination';
import { numeroComplet } from '@commun/regles/personnes/telephone';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import { FicheMembre } from './fiche-membre';

/** Sur sa propre fiche : le numéro ou l'adresse que sa nomination a écarté, tant qu'il ne l'a pas reconnu. */
@Component({
  selector: 'w-contact-ecarte',
  template: `
    @if (ecarte()) {
      <p class="w-discret">
        Ne sert pas à retrouver votre mot de passe
        <button type="button" class="lien-btn" [disabled]="enCours()" (click)="reconnaitre()">
          C'est bien le mien
        </button>
      </p>
      @if (erreur(); as erreur) {
        <p class="w-msg-champ" role="alert">{{ erreur }}</p>
      }
    }
  `,
})
export class ContactEcarte {
  private readonly f = inject(FicheMembre);
  private readonly serveur = inject(FonctionsServeur);
  readonly champ = input.required<'email' | 'tel'>();

  private readonly action = new ActionEnCours();
  protected readonly enCours = this.action.enCours;
  protected readonly erreur = this.action.erreur;
  protected readonly ecarte = computed(() => {
    const compte = this.f.compte();
    if (!compte?.contactEcarte || !this.f.soi()) return false;
    const contact = this.champ() === 'tel' ? numeroComplet(compte) : emailDe(compte);
    return contact === compte.contactEcarte;
  });

  /** La fiche, suivie en direct, le montre ensuite. */
  protected reconnaitre(): void {
    void this.action.faire(
      () => this.serveur.agir('coordonnees', 'reconnaitre', {}),
      texteErreurCompte,
    );
  }
}
