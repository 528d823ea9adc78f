import { Component, inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';

/** Sous le numéro ou l'adresse que sa nomination a écarté : la personne peut le reconnaître. */
@Component({
  selector: 'w-contact-ecarte',
  template: `
    <p class="w-discret">
      Ne sert pas à retrouver votre mot de passe
      <button type="button" class="lien-btn" [disabled]="enCours()" (click)="reconnaitre()">
        C'est bien le mien
      </button>
    </p>
    @if (erreur(); as erreur) {
      <p class="w-msg-champ" role="alert">{{ erreur }}</p>
    }
  `,
})
export class ContactEcarte {
  private readonly serveur = inject(FonctionsServeur);

  private readonly action = new ActionEnCours();
  protected readonly enCours = this.action.enCours;
  protected readonly erreur = this.action.erreur;

  /** La fiche, suivie en direct, le montre ensuite. */
  protected reconnaitre(): void {
    void this.action.faire(
      () => this.serveur.agir('coordonnees', 'reconnaitre', {}),
      texteErreurCompte,
    );
  }
}
