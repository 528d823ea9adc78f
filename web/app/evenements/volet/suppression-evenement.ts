/*
 * Deletes an event together with its poster, if it has one, and adds a journal line. The
 * operations are prepared first, but they are handed over only inside the change callback, after
 * the event's own payments and the donations fetched from the server have both been counted. A
 * refusal is thrown as an error, so the caller receives its phrase the same way as a failed call.
 */
import { inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { ErreurApi, erreurReseau } from '@commun/donnees/erreur-api';
import { contributionsDe } from '@commun/regles/argent/montants';
import type { Ecriture } from '@commun/regles/collections';
import type { DocumentBrut } from '@commun/regles/documents';
import type { Evenement } from '@commun/regles/enregistrements';
import { refusSuppression } from '@commun/regles/evenements/evenements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** Supprime un événement qui n'a reçu aucun argent, d'après le serveur et non d'après cet écran. */
export class SuppressionEvenement {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly argent = inject(EcrituresArgent);

  async supprimer({ id, groupeId, nom }: Evenement): Promise<void> {
    const texte = `Événement « ${nom ?? ''} » supprimé`;
    const ops: Ecriture[] = [
      { collection: 'evenements', id, type: 'delete' },
      ...this.g.ligneJournal('suppression', texte, groupeId ? { groupeId } : {}),
    ];
    // The poster is a separate document under the same id and would outlive its event if it were
    // not deleted in the same batch.
    if (this.g.affiches().has(id)) {
      ops.push({ collection: 'affichesEvenements', id, type: 'delete' });
    }
    await this.argent.changer('evenements', id, async (garde) => {
      // The event is already gone, so there is nothing to write and no refusal to raise.
      if (!garde) return null;
      // Une participation a pu arriver depuis que la question est posée : elle ne doit pas partir avec lui.
      const dons = await this.nbDons(id, groupeId);
      const refus = refusSuppression(nom ?? '', contributionsDe(garde).length, dons);
      if (refus) throw new ErreurApi('refuse', refus);
      return ops;
    });
  }

  private async nbDons(id: string, groupeId: string | undefined): Promise<number> {
    const filtres = [
      ['groupeId', '==', groupeId],
      ['evenementId', '==', id],
    ];
    const { docs } = await this.k.appel<{ docs?: DocumentBrut[] }>('POST', '/api/bd/requete', {
      collection: 'entrees',
      filtres,
    });
    // A reply without a list is not a count of zero: taking it as zero would let an event with
    // donations be deleted.
    if (!docs) throw erreurReseau();
    // The request matches on group and event only; the nature of each entry is checked here before
    // it counts.
    return docs.filter(({ data }) => data['nature'] === 'evenement').length;
  }
}
