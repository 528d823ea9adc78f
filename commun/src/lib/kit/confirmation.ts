/*
 * Asks a question and runs the confirmed action itself: the caller hands over `ok` and hears only
 * `fermer`, emitted on cancelling or after success, while a failure is shown in the dialog.
 */
import { ChangeDetectionStrategy, Component, input, output, signal } from '@angular/core';
import { Fond } from './fond';
import { Modale } from './modale';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';

export interface DemandeConfirmation {
  titre: string;
  texte: string;
  bouton: string;
  /** « Annuler » sans précision. */
  retour?: string;
  danger?: boolean;
  /** L'action confirmée ; le dialogue reste ouvert tant qu'elle n'a pas réussi. */
  ok: () => Promise<unknown>;
}

/** Une question qui fait elle-même l'action, et montre son échec. */
@Component({
  selector: 'w-confirmation',
  imports: [Fond, Modale],
  templateUrl: './confirmation.html',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Confirmation {
  readonly demande = input.required<DemandeConfirmation>();
  readonly fermer = output<void>();

  protected readonly enCours = signal(false);
  protected readonly erreur = signal('');

  protected annuler(): void {
    // Ignored while the action runs, so that a failure still has a dialog to appear in.
    if (!this.enCours()) this.fermer.emit();
  }

  protected async confirmer(): Promise<void> {
    // A second click would run `ok` twice.
    if (this.enCours()) return;
    this.enCours.set(true);
    this.erreur.set('');
    try {
      await this.demande().ok();
      this.fermer.emit();
    } catch (erreur) {
      this.erreur.set(texteErreurCompte(erreur));
    } finally {
      // Also reached after a failure, which makes retrying or cancelling possible again.
      this.enCours.set(false);
    }
  }
}
