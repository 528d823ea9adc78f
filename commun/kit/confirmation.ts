import { Component, input, output } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import { TempsDeVoir } from './directives/temps-de-voir';
import { Fond } from './fond';
import { Modale } from './modale';

export interface DemandeConfirmation {
  titre: string;
  texte: string;
  /** Ce que la question fait relire : un numéro, une adresse. */
  montre?: string;
  bouton: string;
  /** « Annuler » sans précision. */
  retour?: string;
  danger?: boolean;
  /** Une autre réponse, qui ne fait rien d'elle-même : elle pose une autre question. */
  autre?: { nom: string; choisir: () => void };
  /** L'action confirmée ; le dialogue reste ouvert tant qu'elle n'a pas réussi. */
  ok: () => Promise<unknown>;
}

/** Une question qui fait elle-même l'action, et montre son échec. */
@Component({
  selector: 'w-confirmation',
  imports: [Fond, Modale, TempsDeVoir],
  templateUrl: './confirmation.html',
  styles: `
    .montre {
      display: block;
      margin-top: var(--e2);
      font-size: 20px;
      overflow-wrap: anywhere;
    }
    .lien-btn {
      justify-self: start;
      margin-inline-start: -8px;
    }
  `,
})
export class Confirmation {
  readonly demande = input.required<DemandeConfirmation>();
  readonly fermer = output<void>();

  private readonly action = new ActionEnCours();
  protected readonly enCours = this.action.enCours;
  protected readonly erreur = this.action.erreur;

  protected annuler(): void {
    if (!this.enCours()) this.fermer.emit();
  }

  protected async confirmer(): Promise<void> {
    if (await this.action.faire(() => this.demande().ok(), texteErreurCompte)) this.fermer.emit();
  }
}
