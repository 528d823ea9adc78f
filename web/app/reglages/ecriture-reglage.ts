import { inject } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { modifierSousVersion } from '@commun/donnees/sous-version';
import type { PhraseErreur } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import type { ChampsDe, DonneesDe } from '@commun/regles/collections';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

/**
 * Change la fiche du groupe, une écriture à la fois, et dit ce qu'il en est :
 *
 *   protected readonly ecriture = new EcritureReglage();
 *   await this.ecriture.ecrire({ accent }, 'Accent Nuit', { journal: '…' });
 *
 * Un champ qui tient plusieurs réglages se change d'après ce que le serveur en garde : un autre
 * responsable a pu régler le reste.
 *
 *   await this.ecriture.ecrire((garde) => ({ whatsapp: { …garde } }), '…');
 */
export class EcritureReglage {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly dialogues = inject(Dialogues);
  private readonly action = new ActionEnCours((erreur) => this.dialogues.dire(erreur, true));
  readonly enCours = this.action.enCours;

  /** Vrai quand c'est écrit. `groupeId` : celui où la personne l'a voulu, quand elle a pu en changer. */
  async ecrire(
    changement:
      DonneesDe<'groupes'> | ((garde: Partial<ChampsDe<'groupes'>>) => DonneesDe<'groupes'>),
    dit: string,
    options: { journal?: string; phrase?: PhraseErreur; groupeId?: string } = {},
  ): Promise<boolean> {
    const { journal, phrase = 'Enregistrement impossible' } = options;
    const id = options.groupeId ?? this.g.groupeId();
    if (!id) return false;
    const fiche = { collection: 'groupes', id } as const;
    // Le groupe ouvert a pu changer : la ligne va au journal de celui qui l'est.
    const ligne = journal ? this.g.ligneJournal('modification', journal, { groupeId: id }) : [];
    const ecrit = await this.action.faire(async () => {
      if (typeof changement !== 'function') {
        await this.g.ecrire([{ ...fiche, type: 'update', data: changement }, ...ligne]);
        return;
      }
      const changer = (garde: Partial<ChampsDe<'groupes'>> | null) => changement(garde ?? {});
      await modifierSousVersion(this.k, fiche, changer, () => ligne);
    }, phrase);
    if (ecrit) this.dialogues.dire(dit);
    return ecrit;
  }
}
