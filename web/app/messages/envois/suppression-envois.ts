/*
 * Deletes a sent message everywhere once the person confirms, and clears out old sent rows without
 * asking. A confirmed deletion first gathers its operations, then marks the row as leaving, waits
 * for it to go, and writes the operations in batches. The ids of leaving rows are kept in one
 * signal, published read-only, which also blocks a second deletion of the same message. A failure
 * takes the id back out of that set and shows an error; the cleanup goes straight to the batches
 * and only logs a failure.
 */
import { Injectable, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import type { Ecriture } from '@commun/regles/collections';
import type { MessageBoite, MessageEnvoye } from '@commun/regles/enregistrements';
import { rappelsDuMessage, typeEnvoi } from '@commun/regles/messages/messages-envoyes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/**
 * Upper bound on the operations handed to one write: 850 of them go out as 400, 400 and 50.
 */
const OPERATIONS_PAR_LOT = 400;
/** Le temps que la ligne s'en aille. */
const DEPART_MS = 260;

const SUPPRESSION_IMPOSSIBLE = {
  'permission-denied': "Accès refusé : votre compte n'a pas le droit de faire cette modification",
  reseau: 'Pas de connexion réseau',
  autre: 'Suppression impossible',
};

const supprimer = (
  collection: 'messagesEnvoyes' | 'rappels' | 'rappelsEnvois',
  id: string,
): Ecriture => ({
  collection,
  id,
  type: 'delete',
});

/** Supprime un envoi partout : sa ligne, les messages dans les boites, et l'envoi lui-même. */
@Injectable()
export class SuppressionEnvois {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly dialogues = inject(Dialogues);

  private readonly _retirees = signal<ReadonlySet<string>>(new Set());
  /** Les lignes qui s'en vont. */
  readonly retirees = this._retirees.asReadonly();

  async demander(envoi: MessageEnvoye, rappels: readonly MessageBoite[]): Promise<void> {
    const groupeId = this.g.groupeId();
    const { un } = typeEnvoi(envoi.type);
    const whatsapp = envoi.type === 'whatsapp';
    const boites = whatsapp ? '' : ' et des boîtes de notifications des membres';
    const oui = await this.dialogues.demander({
      titre: `Supprimer ce ${un.toLowerCase()} partout ?`,
      texte: `Il disparaît de cette page${boites}.`,
      bouton: 'Supprimer partout',
      danger: true,
    });
    // Tested after the dialog closes, because the same message may have been marked as leaving
    // while the question was open.
    if (!oui || this.retirees().has(envoi.id)) return;
    try {
      const a = envoi.cible ? `à ${envoi.cible.nom ?? ''}` : `${envoi.nb ?? 0} membres`;
      const texte = `${un} « ${envoi.titre ?? ''} » supprimé (${a})`;
      const complement = { cible: envoi.cible ?? null, ...(groupeId && { groupeId }) };
      // Built before the row is marked, so a failed query ends in the catch with the row still in
      // place. The journal entry comes after the deletions, hence in the last batch.
      const ops = [
        ...(await this.operations(envoi, groupeId, rappels)),
        ...this.g.ligneJournal('suppression', texte, complement),
      ];
      this.retirer(envoi.id, true);
      await new Promise((fini) => setTimeout(fini, DEPART_MS));
      await this.ecrireParLots(ops);
    } catch (cause) {
      // Brings the row back, since the deletion did not go through. After a success the id stays
      // in the set, so asking again for that message does nothing.
      this.retirer(envoi.id, false);
      this.dialogues.dire(texteErreurAppel(cause, SUPPRESSION_IMPOSSIBLE), true);
      return;
    }
    this.dialogues.dire(`${un} supprimé${whatsapp ? '' : ' (aussi des boîtes des membres)'}`);
  }

  /** Les messages des boites se sont déjà effacés d'eux-mêmes : seules les lignes partent. */
  async purger(envois: readonly MessageEnvoye[]): Promise<void> {
    try {
      await this.ecrireParLots(envois.map(({ id }) => supprimer('messagesEnvoyes', id)));
    } catch (cause) {
      console.warn('Messages envoyés (ménage) :', cause);
    }
  }

  /** La ligne part en dernier : arrêtée en route, la suppression peut se refaire. */
  private async operations(
    envoi: MessageEnvoye,
    groupeId: string | null,
    rappels: readonly MessageBoite[],
  ): Promise<Ecriture[]> {
    const ligne = supprimer('messagesEnvoyes', envoi.id);
    // Without an envoiId nothing can be queried, so the reminders are matched among those the
    // caller passed in. With one, that list is ignored and the server is queried by group and
    // envoiId.
    if (!envoi.envoiId) {
      const siens = rappelsDuMessage(envoi, rappels);
      return [...siens.map(({ id }) => supprimer('rappels', id)), ligne];
    }
    const { envoiId } = envoi;
    const siens = await this.k.requete({
      collection: 'rappels',
      filtres: [
        ['groupeId', '==', groupeId],
        ['envoiId', '==', envoiId],
      ],
    });
    // A failed read counts as no header: the deletion goes on without it.
    const entete = await this.k.lire('rappelsEnvois', envoiId).catch(() => null);
    return [
      ...siens.filter(({ exists }) => exists).map(({ id }) => supprimer('rappels', id)),
      ...(entete?.exists ? [supprimer('rappelsEnvois', envoiId)] : []),
      ligne,
    ];
  }

  private async ecrireParLots(ops: readonly Ecriture[]): Promise<void> {
    // Batches run one after the other, which keeps the sent row behind its reminders. If one
    // fails, the following ones are not tried and the earlier ones stay written. An empty list
    // writes nothing.
    for (let debut = 0; debut < ops.length; debut += OPERATIONS_PAR_LOT) {
      await this.g.ecrire(ops.slice(debut, debut + OPERATIONS_PAR_LOT));
    }
  }

  private retirer(id: string, part: boolean): void {
    // The id is removed first in both cases, then added back if it is leaving. A new Set is needed
    // because a signal compares by reference and would not notice a change inside the old one.
    const autres = [...this.retirees()].filter((retiree) => retiree !== id);
    this._retirees.set(new Set(part ? [...autres, id] : autres));
  }
}
