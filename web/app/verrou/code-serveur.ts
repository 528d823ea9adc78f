import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { type ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import type { Champs } from '@commun/regles/documents';

/** Au-delà, l'appareil juge seul : personne n'attend longtemps devant un verrou. */
const DELAI_MS = 8_000;

/** La réponse du serveur, ou son refus ; ni l'un ni l'autre quand il n'a pas été joint. */
export interface Issue<T> {
  r?: T;
  erreur?: ErreurApi;
}

export interface CodeDefini {
  ok?: boolean;
  /** Heure du code du compte. */
  le?: number;
}

/** Une seule de ces réponses ; `restant` : le code est faux. */
export interface CodeVerifie extends CodeDefini {
  aucun?: boolean;
  bloque?: boolean;
  restant?: number;
}

/** Le code du compte, que le serveur garde et compare. */
@Injectable({ providedIn: 'root' })
export class CodeServeur {
  private readonly k = inject(ClientDonnees);

  etat(): Promise<Issue<{ defini?: boolean; le?: number }>> {
    return this.appelCode({ action: 'etat' });
  }

  definir(code: string, preuve: { actuel?: string; mdp?: string }): Promise<Issue<CodeDefini>> {
    return this.appelCode({ action: 'definir', code, ...preuve });
  }

  async verifier(code: string): Promise<Issue<CodeVerifie>> {
    const { r, erreur } = await this.appelCode<CodeVerifie>({ action: 'verifier', code });
    if (!r) return { erreur };
    // Le portail d'un réseau public répond aussi, mais rien de tout cela.
    return r.ok || r.aucun || r.bloque || typeof r.restant === 'number' ? { r } : {};
  }

  retirer(): Promise<Issue<object>> {
    return this.appelCode({ action: 'retirer' });
  }

  private async appelCode<T>(corps: Champs): Promise<Issue<T>> {
    try {
      const options = { garderSession: true, delai: DELAI_MS };
      return {
        r: await this.k.appel<T>('POST', '/.netlify/functions/code-verrou', corps, options),
      };
    } catch (cause) {
      const erreur = enErreurApi(cause);
      return erreur.code === 'reseau' ? {} : { erreur };
    }
  }
}
