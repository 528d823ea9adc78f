/*
 * Asks the server to apply the starting password batch by batch, adds up the accounts changed,
 * then announces the total and logs it. Failures are caught and shown here, so a caller can start
 * it without waiting for it.
 */
import { inject } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/**
 * Upper bound on requests for one run, so the loop ends even if the server keeps reporting
 * accounts left.
 */
const APPELS_MAX = 20;

/** Donne le mot de passe de départ à tous les comptes du groupe qui ne se sont jamais connectés. */
export class MdpNouveaux {
  private readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  private readonly serveur = inject(FonctionsServeur);

  async appliquer(groupeId: string, change: boolean): Promise<void> {
    let nb = 0;
    try {
      for (let appel = 0; appel < APPELS_MAX; appel++) {
        const lot = await this.serveur.agir('compte', 'mdpDefaut', { groupeId });
        // A missing answer counts as a failure too, and joins the same catch as a failed call.
        if (lot?.ok !== true) {
          throw new Error(
            lot?.erreur || "Le serveur n'a pas pu appliquer le mot de passe par défaut",
          );
        }
        nb += lot.appliques ?? 0;
        // Continues only if accounts remain and this batch made progress. With 20 handled and 5
        // left it asks again; with 0 left, or 0 handled, it stops.
        if (!((lot.reste ?? 0) > 0 && (lot.traites ?? 0) > 0)) break;
      }
    } catch (cause) {
      const dite = texteErreurAppel(cause, 'erreur du serveur');
      this.dialogues.dire(`Mot de passe par défaut : ${dite}`, true);
      return;
    }
    // Nobody was concerned, so nothing is shown or logged.
    if (!nb) return;
    const comptes = nb > 1 ? `${nb} comptes jamais connectés` : `${nb} compte jamais connecté`;
    this.dialogues.dire(`Mot de passe par défaut donné à ${comptes}`);
    // change only alters the log text: it tells a new password handed out from an existing one
    // handed out again.
    const texte = `Mot de passe par défaut ${change ? 'changé et ' : ''}donné à ${comptes}`;
    this.g.journaliser('modification', texte, { nb, groupeId });
  }
}
