import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { SecretSansReponse } from '@commun/donnees/secret-sans-reponse';
import type { CodeDefini, CodeVerifie } from '@commun/regles/acces/actions';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';

/** Au-delà, l'appareil juge seul : personne n'attend longtemps devant un verrou. */
const OPTIONS = { garderSession: true, delai: 8_000 };

/** La réponse du serveur, ou son refus ; ni l'un ni l'autre quand il n'a pas été joint. */
export interface Issue<T> {
  r?: T;
  erreur?: ErreurApi;
}

/** Le code du compte, que le serveur garde et compare. */
@Injectable({ providedIn: 'root' })
export class CodeServeur {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly code = new SecretSansReponse();

  etat(): Promise<Issue<{ defini?: boolean; le?: number }>> {
    return issueDe(this.serveur.lire('code-verrou', 'etat', {}, OPTIONS));
  }

  definir(code: string, preuve: { actuel?: string; mdp?: string }): Promise<Issue<CodeDefini>> {
    const envoyer = (actuel: string) => {
      const donnees = { code, ...preuve, ...(actuel && { actuel }) };
      return this.serveur.agir('code-verrou', 'definir', donnees, OPTIONS);
    };
    const secret = { uid: this.uid(), actuel: preuve.actuel ?? '', nouveau: code };
    const refuse = (cause: unknown) => enErreurApi(cause).code === 'code-actuel';
    return issueDe(this.code.changer(secret, envoyer, refuse));
  }

  /** Avant un changement : un premier essai sans réponse a pu déjà remplacer ce code. */
  async verifierActuel(code: string): Promise<Issue<CodeVerifie>> {
    const issue = await this.verifier(code);
    const remplacant = this.code.remplacant(this.uid(), code);
    return issue.r?.restant && remplacant ? this.verifier(remplacant) : issue;
  }

  async verifier(code: string): Promise<Issue<CodeVerifie>> {
    const { r, erreur } = await issueDe(
      this.serveur.agir('code-verrou', 'verifier', { code }, OPTIONS),
    );
    if (!r) return { erreur };
    // Le portail d'un réseau public répond aussi, mais rien de tout cela.
    return r.ok || r.aucun || r.bloque || typeof r.restant === 'number' ? { r } : {};
  }

  retirer(): Promise<Issue<object>> {
    return issueDe(this.serveur.agir('code-verrou', 'retirer', {}, OPTIONS));
  }

  private uid(): string {
    return this.k.session()?.uid ?? '';
  }
}

async function issueDe<T>(appel: Promise<T>): Promise<Issue<T>> {
  try {
    return { r: await appel };
  } catch (cause) {
    const erreur = enErreurApi(cause);
    if (erreur.code === 'reseau') return {};
    return { erreur: new ErreurApi(erreur.code, texteErreurAppel(erreur), erreur.statut) };
  }
}
