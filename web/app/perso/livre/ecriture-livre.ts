import { inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ECRITURE_IMPOSSIBLE } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';

/** Changer une ligne du livre, une à la fois : le succès et l'échec se disent en bas de la page. */
export class EcritureLivre {
  private readonly dialogues = inject(Dialogues);
  private readonly envoi = new ActionEnCours();
  readonly enCours = this.envoi.enCours;

  async faire(action: () => Promise<void>, dit: string): Promise<boolean> {
    if (this.enCours()) return false;
    const fait = await this.envoi.faire(action, ECRITURE_IMPOSSIBLE);
    this.dialogues.dire(fait ? dit : this.envoi.erreur(), !fait);
    return fait;
  }
}
