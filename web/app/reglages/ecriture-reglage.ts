import { inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import type { PhraseErreur } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import type { DonneesDe } from '@commun/regles/collections';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

/**
 * Change la fiche du groupe, une écriture à la fois, et dit ce qu'il en est :
 *
 *   protected readonly ecriture = new EcritureReglage();
 *   await this.ecriture.ecrire({ accent }, 'Accent Nuit', { journal: '…' });
 */
export class EcritureReglage {
  private readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  private readonly action = new ActionEnCours((erreur) => this.dialogues.dire(erreur, true));
  readonly enCours = this.action.enCours;

  /** Vrai quand c'est écrit. */
  async ecrire(
    data: DonneesDe<'groupes'>,
    dit: string,
    { journal, phrase }: { journal?: string; phrase?: PhraseErreur } = {},
  ): Promise<boolean> {
    const id = this.g.groupeId();
    if (!id) return false;
    const ecrit = await this.action.faire(
      () => this.g.ecrire([{ collection: 'groupes', id, type: 'update', data }]),
      phrase ?? 'Enregistrement impossible',
    );
    if (!ecrit) return false;
    this.dialogues.dire(dit);
    // Le groupe ouvert a pu changer : la ligne va au journal de celui qui l'est.
    if (journal) void this.g.journaliser('modification', journal, { groupeId: id });
    return true;
  }
}
