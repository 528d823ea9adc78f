import { inject } from '@angular/core';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { enErreurApi } from '@commun/donnees/erreur-api';
import type { Cotisation } from '@commun/regles/enregistrements';
import { EnvoisEnSuspens } from './envois-en-suspens';
import { messageErreur } from './message-erreur';
import type { LignePayee } from './versement';

export interface Serie {
  faites: LignePayee[];
  /** Payées entre-temps, par quelqu'un d'autre. */
  deja: LignePayee[];
  /** Pourquoi les suivantes ne sont pas parties ; vide quand tout est passé. */
  arret: string;
}

/** Écrit les lignes d'un paiement l'une après l'autre : un arrêt laisse un début net. */
export class SerieVersements {
  private readonly argent = inject(EcrituresArgent);
  private readonly suspens = inject(EnvoisEnSuspens);
  private readonly liste: () => readonly Cotisation[] | undefined;

  constructor(liste: () => readonly Cotisation[] | undefined) {
    this.liste = liste;
  }

  /** `surRetard` : une ligne restée sans réponse était bien arrivée. */
  async ecrire(
    lignes: readonly LignePayee[],
    surRetard: (ligne: LignePayee) => void,
  ): Promise<Serie> {
    const serie: Serie = { faites: [], deja: [], arret: '' };
    for (const ligne of lignes) {
      this.suspens.oublier(ligne.id);
      try {
        const recue = await this.argent.creerUnique('cotisations', ligne.id, ligne.fiche);
        // Un premier envoi a pu partir avec un autre montant : c'est lui qui est en caisse.
        if (recue.issue === 'ok') serie.faites.push({ ...ligne, fiche: recue.fiche });
        else serie.deja.push(ligne);
      } catch (cause) {
        const fiche = this.suspens.trouver(this.liste, ligne.id);
        if (fiche) {
          serie.faites.push({ ...ligne, fiche });
          continue;
        }
        if (enErreurApi(cause).code !== 'permission-denied') {
          this.suspens.attendre(this.liste, ligne.id, (arrivee) =>
            surRetard({ ...ligne, fiche: arrivee }),
          );
        }
        serie.arret = messageErreur(cause);
        break;
      }
    }
    return serie;
  }
}
