import { Injectable, inject } from '@angular/core';
import type { Changement, Envoi, NomFonction } from '@commun/regles/actions';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { aRefuse } from './cle-envoi';
import { ClientDonnees } from './client-donnees';
import { SAISIE_PRECEDENTE } from './ecritures-argent';
import { ErreurApi } from './erreur-api';
import { FonctionsServeur } from './fonctions-serveur';

/** De l'argent qu'une fonction du serveur ajoute à une fiche. */
type Versement<F extends NomFonction, A> = Envoi<F, A> & {
  /** Combien la fiche en montrait au premier envoi. */
  rang: number;
};

/** Un formulaire ouvert. Il en faut un neuf après chaque succès : la même saisie y est voulue. */
export interface Feuille {
  /**
   * Combien la fiche en montrait à son ouverture. À l'envoi, elle a pu rattraper un versement que la
   * personne, elle, croyait perdu en ouvrant.
   */
  readonly vus?: number;
}

interface Parti {
  /** Celle qui l'a envoyé ; fermée, rien ne la retient. */
  feuille: WeakRef<Feuille>;
  /** Sans son rang. */
  contenu: string;
  corps: object & { rang: number };
  envoiId: string;
}

/**
 * L'argent que notent les fonctions du serveur, une seule fois même quand la réponse se perd : il garde
 * son corps et sa clé jusqu'à elle, quoi que l'on fasse entre-temps.
 *
 *   private feuille = { vus: 2 };
 *   await this.argent.envoyer(this.feuille, 'pret', 'rembourser', { pretId, montant, date, mode, rang });
 *
 * La feuille qui recommence renvoie le sien. Une autre, avec la même saisie, et ouverte quand la fiche ne
 * le montrait pas, ne sait pas qu'il est peut-être passé : elle le renvoie d'abord, et reçoit l'erreur
 * « precedente », qui le dit.
 */
@Injectable({ providedIn: 'root' })
export class EnvoisArgent {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly sansReponse = new Set<Parti>();

  async envoyer<F extends NomFonction, A extends Changement<F>>(
    feuille: Feuille,
    fonction: F,
    action: A,
    corps: Versement<F, A>,
  ): Promise<void> {
    const avant = this.retrouver(feuille, fonction, action, corps);
    const parti = avant ?? {
      feuille: new WeakRef(feuille),
      contenu: this.contenu(fonction, action, corps),
      corps,
      envoiId: idAleatoire(),
    };
    this.sansReponse.add(parti);
    try {
      const { envoiId } = parti;
      await this.serveur.agir(fonction, action, parti.corps as Versement<F, A>, { envoiId });
    } catch (cause) {
      if (aRefuse(cause)) this.sansReponse.delete(parti);
      throw cause;
    }
    this.sansReponse.delete(parti);
    if (parti.feuille.deref() !== feuille) throw new ErreurApi('precedente', SAISIE_PRECEDENTE);
  }

  /** Cette saisie est déjà partie, sans réponse : son rang d'alors, que la fiche a pu dépasser depuis. */
  rangParti<F extends NomFonction, A extends Changement<F>>(
    feuille: Feuille,
    fonction: F,
    action: A,
    corps: Versement<F, A>,
  ): number | undefined {
    return this.retrouver(feuille, fonction, action, corps)?.corps.rang;
  }

  private retrouver(
    feuille: Feuille,
    fonction: string,
    action: string,
    corps: { rang: number },
  ): Parti | undefined {
    const contenu = this.contenu(fonction, action, corps);
    const memes = [...this.sansReponse].filter((parti) => parti.contenu === contenu);
    const vus = feuille.vus ?? corps.rang;
    return (
      memes.find((parti) => parti.feuille.deref() === feuille) ??
      memes.find((parti) => parti.corps.rang >= vus)
    );
  }

  private contenu(fonction: string, action: string, corps: { rang: number }): string {
    return JSON.stringify([this.k.session()?.uid, fonction, action, { ...corps, rang: undefined }]);
  }
}
