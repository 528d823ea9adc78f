import { Injectable, inject } from '@angular/core';
import type { Changement, Envoi, NomFonction } from '@commun/regles/actions';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { aRefuse } from './cle-envoi';
import { ClientDonnees } from './client-donnees';
import { SAISIE_PRECEDENTE } from './ecritures-argent';
import { ErreurApi, enErreurApi } from './erreur-api';
import { FonctionsServeur } from './fonctions-serveur';
import { GardesAppareil } from './gardes-appareil';

/** Une saisie en cours. Il en faut une neuve après chaque succès : la même y est voulue. */
export interface Feuille {
  /**
   * Combien la fiche en montrait à son ouverture. À l'envoi, elle a pu rattraper un versement que la
   * personne, elle, croyait perdu en ouvrant.
   */
  readonly vus?: number;
}

/** Ce qui reçoit l'argent : un prêt, la part d'un participant. */
export interface Recevante {
  fiche: string;
  /** Combien de versements elle montre. */
  rang: number;
}

interface Parti {
  envoiId: string;
  feuille: string;
  /** Au premier envoi. */
  rang: number;
  jusqua: number;
}

/**
 * L'argent que notent les fonctions du serveur, une seule fois même quand la réponse se perd, que la
 * page se recharge ou que la somme se corrige : jusqu'à elle, tout ce qui s'envoie pour cette fiche
 * porte la même clé, et le serveur n'en fait qu'un.
 *
 *   private feuille = { vus: 2 };
 *   const recoit = { fiche: pretId, rang: 2 };
 *   await this.argent.envoyer(this.feuille, recoit, 'pret', 'rembourser', { pretId, montant, date, mode });
 *
 * La feuille qui recommence renvoie le sien, et apprend son succès. Une autre saisie, ouverte quand la
 * fiche ne le montrait pas, s'enregistre s'il n'est jamais arrivé ; sinon elle reçoit l'erreur
 * « precedente », qui le dit.
 */
@Injectable({ providedIn: 'root' })
export class EnvoisArgent {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly sansReponse = new GardesAppareil<Parti>('wonsara_argent_parti');
  private readonly ids = new WeakMap<Feuille, string>();

  async envoyer<F extends NomFonction, A extends Changement<F>>(
    feuille: Feuille,
    recevante: Recevante,
    fonction: F,
    action: A,
    corps: Envoi<F, A>,
  ): Promise<void> {
    const ref = this.ref(recevante);
    const { envoiId, rang } = this.parti(feuille, recevante) ?? {
      envoiId: idAleatoire(),
      rang: recevante.rang,
    };
    const id = this.idDe(feuille);
    const jusqua = heureJuste() + JOUR_MS;
    this.sansReponse.garder(ref, { envoiId, feuille: id, rang, jusqua });
    try {
      // Le serveur compare les corps : la même somme, tapée de nouveau, n'est pas un second essai.
      await this.serveur.agir(fonction, action, { ...corps, feuille: id }, { envoiId });
    } catch (cause) {
      if (aRefuse(cause)) this.sansReponse.oublier(ref);
      if (enErreurApi(cause).code !== 'envoi-different') throw cause;
      throw new ErreurApi('precedente', SAISIE_PRECEDENTE);
    }
    this.sansReponse.oublier(ref);
  }

  /** Combien la fiche en montrait quand est parti celui, sans réponse, que cette saisie va reprendre. */
  rangParti(feuille: Feuille, recevante: Recevante): number | undefined {
    return this.parti(feuille, recevante)?.rang;
  }

  private parti(feuille: Feuille, recevante: Recevante): Parti | undefined {
    const parti = this.sansReponse.lire(this.ref(recevante));
    if (!parti) return undefined;
    const pasVu = parti.rang >= (feuille.vus ?? recevante.rang);
    return pasVu || parti.feuille === this.idDe(feuille) ? parti : undefined;
  }

  private idDe(feuille: Feuille): string {
    const id = this.ids.get(feuille) ?? idAleatoire();
    this.ids.set(feuille, id);
    return id;
  }

  private ref({ fiche }: Recevante): string {
    return `${this.k.session()?.uid ?? ''}/${fiche}`;
  }
}
