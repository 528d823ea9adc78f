import { Injectable, inject } from '@angular/core';
import type { Changement, Envoi, NomFonction } from '@commun/regles/actions';
import { CORRIGES_MAX } from '@commun/regles/argent/ecritures';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { aRefuse, empreinteDe } from './cle-envoi';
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

/** Sans réponse, on renvoie parfois des semaines plus tard. */
const GARDE_MS = 30 * JOUR_MS;

interface Parti {
  envoiId: string;
  /** Ceux d'avant, sans réponse eux aussi, qu'il corrigeait. */
  corrige: string[];
  /** Son empreinte. */
  contenu: string;
  feuille: string;
  /** Au premier envoi. */
  rang: number;
  jusqua: number;
}

/**
 * L'argent que notent les fonctions du serveur, une seule fois même quand la réponse se perd, que la
 * page se recharge ou que la somme se corrige. Jusqu'à elle, la même saisie garde sa clé, et une autre
 * pour cette fiche nomme celles qu'elle corrige : le serveur n'en fait qu'une.
 *
 *   private feuille = { vus: 2 };
 *   const recoit = { fiche: pretId, rang: 2 };
 *   await this.argent.envoyer(this.feuille, recoit, 'pret', 'rembourser', { pretId, montant, date, mode });
 *
 * La feuille qui recommence renvoie le sien, et apprend son succès. Une autre, ouverte quand la fiche ne
 * le montrait pas, ne sait pas qu'il est passé : elle reçoit l'erreur « precedente », qui le dit.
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
    const avant = this.parti(feuille, recevante);
    const parti = this.preparer(feuille, recevante, JSON.stringify(corps), avant);
    this.sansReponse.garder(ref, parti);
    try {
      const { envoiId, corrige } = parti;
      const envoi = corrige.length ? { ...corps, corrige } : corps;
      await this.serveur.agir(fonction, action, envoi, { envoiId });
    } catch (cause) {
      const passe = enErreurApi(cause).code === 'envoi-precedent';
      // Entre-temps, une autre feuille a pu apprendre son succès, et l'oublier.
      if (!aRefuse(cause)) this.sansReponse.garder(ref, parti);
      // Refusé, celui-ci n'y est pas ; celui d'avant, on n'en sait toujours rien.
      else if (avant && !passe) this.sansReponse.garder(ref, { ...avant, contenu: '' });
      else this.sansReponse.oublier(ref);
      throw passe ? precedente() : cause;
    }
    this.sansReponse.oublier(ref);
    if (parti.feuille !== this.idDe(feuille)) throw precedente();
  }

  /** Le même envoi quand la saisie n'a pas changé ; sinon un autre, qui corrige ceux d'avant. */
  private preparer(feuille: Feuille, { rang }: Recevante, corps: string, avant?: Parti): Parti {
    const contenu = empreinteDe(corps);
    const jusqua = heureJuste() + GARDE_MS;
    if (avant?.contenu === contenu) return { ...avant, jusqua };
    return {
      envoiId: idAleatoire(),
      corrige: avant ? [...avant.corrige, avant.envoiId].slice(-CORRIGES_MAX) : [],
      contenu,
      feuille: this.idDe(feuille),
      rang: avant?.rang ?? rang,
      jusqua,
    };
  }

  /** Un envoi resté sans réponse, que cette saisie va reprendre ou corriger. */
  attend(feuille: Feuille, recevante: Recevante): boolean {
    return !!this.parti(feuille, recevante);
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

const precedente = () => new ErreurApi('precedente', SAISIE_PRECEDENTE);
