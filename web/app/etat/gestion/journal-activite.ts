import { inject } from '@angular/core';
import { pourCeCompte } from '@commun/donnees/ce-compte';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { enErreurApi } from '@commun/donnees/erreur-api';
import type { DonneesDe, Ecriture, Exacte } from '@commun/regles/collections';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import type { LigneJournal } from '@commun/regles/enregistrements';
import type { TypeJournal } from '@commun/regles/messages/journal';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import type { CompteGerant } from './compte-gerant';

/** Qui est concerné, et par quel genre d'envoi. */
export type ComplementJournal = Pick<LigneJournal, 'cible' | 'portee' | 'nb' | 'groupeId'>;

/** Écrit ce que les responsables font. Ne retarde ni ne fait échouer l'action qu'il raconte. */
export class JournalActivite {
  private readonly k = inject(ClientDonnees);
  private readonly pourCeCompte = pourCeCompte();
  private readonly compte: CompteGerant;
  private readonly groupeId: () => string | null;

  constructor(compte: CompteGerant, groupeId: () => string | null) {
    this.compte = compte;
    this.groupeId = groupeId;
  }

  /**
   * Raconte ce qui est déjà fait, et que rien n'annule plus : un envoi, la réponse d'une fonction. Une
   * ligne qui ne s'écrit pas manque sans bruit ; un autre compte ouvert entre-temps ne la signe pas.
   */
  noter(type: TypeJournal, texte: string, complement?: ComplementJournal): void {
    const ligne = this.ligne(type, texte, complement);
    if (!ligne.length) return;
    this.pourCeCompte(() => this.k.ecrire(ligne)).catch(() => undefined);
  }

  /**
   * De quoi écrire une action avec sa ligne, tirée une fois pour toutes avec la question. Au second essai,
   * après une réponse perdue, le serveur la connaît déjà : tout était passé.
   */
  ecritureNotee(
    type: TypeJournal,
    texte: string,
    complement?: ComplementJournal,
  ): <Op extends Ecriture>(ops: readonly Exacte<Op>[]) => Promise<void> {
    const ligne = this.ligne(type, texte, complement);
    return async (ops) => {
      try {
        await this.k.ecrire([...ops, ...ligne]);
      } catch (cause) {
        if (enErreurApi(cause).code !== 'already-exists') throw cause;
      }
    };
  }

  /**
   * La ligne, à joindre au lot de ce qu'elle raconte : l'un ne s'écrit pas sans l'autre. `id` : le sien,
   * quand elle se refait.
   */
  ligne(
    type: TypeJournal,
    texte: string,
    complement: ComplementJournal = {},
    id = `j${heureJuste().toString(36)}${idAleatoire(6).toLowerCase()}`,
  ): Ecriture[] {
    // Un groupe qui vient d'être créé se nomme lui-même : le flux ne l'a pas encore apporté.
    const groupeId = complement.groupeId ?? this.groupeId();
    if (!groupeId || this.compte.lectureSeuleRole) return [];
    const data: DonneesDe<'journal'> = {
      groupeId,
      type,
      texte,
      par: this.compte.uid,
      parNom: this.compte.nom(),
      parRole: this.compte.role,
      le: HEURE_SERVEUR,
      leLocal: heureJuste(),
      ...complement,
    };
    return [{ collection: 'journal', id, type: 'set', creer: true, data }];
  }
}
