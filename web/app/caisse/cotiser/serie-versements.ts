import { inject } from '@angular/core';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import type { Cotisation } from '@commun/regles/enregistrements';
import { messageErreur } from './message-erreur';
import type { LignePayee } from './versement';

export interface Serie {
  faites: LignePayee[];
  /** Payées entre-temps, par quelqu'un d'autre. */
  deja: LignePayee[];
  /** Sans réponse : elle a pu arriver. */
  incertaine: LignePayee | null;
  /** Pourquoi les suivantes ne sont pas parties ; vide quand tout est passé. */
  arret: string;
}

/** Écrit les lignes d'un paiement l'une après l'autre : un arrêt laisse un début net. */
export class SerieVersements {
  private readonly argent = inject(EcrituresArgent);
  private readonly liste: () => readonly Cotisation[] | undefined;

  constructor(liste: () => readonly Cotisation[] | undefined) {
    this.liste = liste;
  }

  /** `cles` : celle de chaque fiche, la même à chaque essai. */
  async ecrire(
    lignes: readonly LignePayee[],
    cles: Readonly<Record<string, string>>,
  ): Promise<Serie> {
    const serie: Serie = { faites: [], deja: [], incertaine: null, arret: '' };
    for (const ligne of lignes) {
      const cle = cles[ligne.id];
      try {
        const recue = await this.argent.creerUnique('cotisations', ligne.id, ligne.fiche, cle);
        // Un premier envoi a pu partir avec un autre montant : c'est lui qui est en caisse.
        if (recue.issue === 'ok') serie.faites.push({ ...ligne, fiche: recue.fiche });
        else serie.deja.push(ligne);
      } catch (cause) {
        // La liste l'a peut-être apportée, sans sa réponse.
        const fiche = this.liste()?.find((vue) => vue.id === ligne.id && vue.cle === cle);
        if (fiche) {
          serie.faites.push({ ...ligne, fiche });
          continue;
        }
        serie.incertaine = ligne;
        serie.arret = messageErreur(cause);
        break;
      }
    }
    return serie;
  }
}
