import { inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ECRITURE_IMPOSSIBLE } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';

/** Changer une ligne du livre, une à la fois : le succès et l'échec se disent en bas de la page. */
export class EcritureLivre {
  private readonly dialogues = inject(Dialogues);
  private readonly envoi = new ActionEnCours((erreur) => this.dialogues.dire(erreur, true));
  readonly enCours = this.envoi.enCours;

  faire(action: () => Promise<void>, dit: string): Promise<boolean> {
    return this.envoi.faire(async () => {
      await action();
      this.dialogues.dire(dit);
    }, ECRITURE_IMPOSSIBLE);
  }
}
