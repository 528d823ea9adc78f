/*
 * Shows the group's code to copy or share, and asks the server for one on demand. `generer` runs
 * its call through `creation`, which exposes the running state as `envoi` and sends failures to
 * the dialogue. The share link is recomputed whenever the group or its type changes.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { copier } from '@commun/kit/copier';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { lienPartageGroupe } from '@commun/regles/groupe/partage-groupe';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { MessageGroupe } from './message-groupe';

/**
 * Used twice: when the server gives no code and no reason, and as the default text passed to
 * `creation.faire`.
 */
const IMPOSSIBLE = 'Code impossible à créer';

/** Le matricule du groupe, à copier ou à partager. La page fournit son `Dialogues`. */
@Component({
  selector: 'w-matricule-groupe',
  imports: [Icone, LogoWhatsapp, MessageGroupe],
  templateUrl: './matricule-groupe.html',
  styleUrl: './matricule-groupe.css',
  host: { class: 'w-carte' },
})
export class MatriculeGroupe {
  private readonly serveur = inject(FonctionsServeur);
  private readonly dialogues = inject(Dialogues);
  protected readonly g = inject(EspaceGestion);

  protected readonly lien = computed(() =>
    lienPartageGroupe(
      this.g.groupe(),
      this.g.typeGroupe().nom,
      adresseServeur() || location.origin,
    ),
  );
  /** Le dialogue du message est ouvert. */
  protected readonly message = signal(false);
  /**
   * Errors are said through the page's `Dialogues`, with `true` as for the failed copy below.
   */
  private readonly creation = new ActionEnCours((erreur) => this.dialogues.dire(erreur, true));
  protected readonly envoi = this.creation.enCours;

  protected async copier(code: string): Promise<void> {
    // Calls the imported helper, not this method; a falsy result leads to the advice to select the
    // code by hand.
    if (await copier(code)) this.dialogues.dire('Code copié');
    else this.dialogues.dire('Copie impossible : sélectionnez le code', true);
  }

  protected async generer(): Promise<void> {
    const groupeId = this.g.groupeId();
    if (!groupeId) return;
    await this.creation.faire(async () => {
      const { code, erreur } = await this.serveur.agir('compte', 'codeGroupe', { groupeId });
      // An answer without a code counts as a failure even though the call itself succeeded.
      // Throwing hands it to `creation`, with the server's own reason when there is one.
      if (!code) throw new Error(erreur || IMPOSSIBLE);
      this.dialogues.dire(`Matricule du groupe : ${code}`);
    }, IMPOSSIBLE);
  }
}
