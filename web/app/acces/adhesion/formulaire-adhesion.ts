/*
 * Shows the fields of the person joining and tells the parent when to send. It holds no values of
 * its own: they live in the `PersonneInvitee` received as input, so what is changed here is
 * changed for the page too.
 */
import { Component, input, output } from '@angular/core';
import { effacerErreurChamp } from '@commun/kit/directives/erreurs-champ';
import { Valeur } from '@commun/kit/directives/valeur';
import { EnVue } from '../../partage/en-vue';
import { HaloOr } from '../../plateforme/halo';
import { LigneTel } from '../ligne-tel';
import type { InvitationRecue } from './invitation-recue';
import type { PersonneInvitee } from './personne-invitee';

/** Le nom, le numéro et l'e-mail de qui rejoint le groupe. */
@Component({
  selector: 'w-formulaire-adhesion',
  imports: [EnVue, HaloOr, LigneTel, Valeur],
  templateUrl: './formulaire-adhesion.html',
  styleUrl: './formulaire-adhesion.css',
})
export class FormulaireAdhesion {
  readonly invitation = input.required<InvitationRecue>();
  readonly personne = input.required<PersonneInvitee>();
  readonly message = input('');
  readonly envoi = input(false);
  /** La vérification anti-robot n'a pas encore donné de jeton. */
  readonly verification = input(false);
  readonly envoyer = output<void>();

  /**
   * An error marked under the number may no longer hold with another dialling code, so it is
   * cleared.
   */
  protected choisirInd(indicatif: string): void {
    this.personne().indicatif.set(indicatif);
    const champ = document.getElementById('adhTel');
    if (champ) effacerErreurChamp(champ);
  }
}
