import { Injectable, inject } from '@angular/core';
import type { Changement, Consultation, Envoi, NomFonction, Retour } from '@commun/regles/actions';
import { CleEnvoi } from './cle-envoi';
import { ClientDonnees } from './client-donnees';
import type { OptionsAppel } from './compte';

/**
 * La porte des fonctions du serveur : leurs actions se déclarent dans `regles/actions.ts`. Celles qui
 * changent quelque chose portent une clé, la même à chaque essai : faites une fois, elles ne se
 * refont pas quand leur réponse s'est perdue.
 */
@Injectable({ providedIn: 'root' })
export class FonctionsServeur {
  private readonly k = inject(ClientDonnees);
  /** Par fonction, puis par action. */
  private readonly cles = new Map<string, Map<string, CleEnvoi>>();

  /** Demande un changement. `envoiId` : la clé que l'appelant garde lui-même d'un essai à l'autre. */
  async agir<F extends NomFonction, A extends Changement<F>>(
    fonction: F,
    action: A,
    donnees: Envoi<F, A>,
    { envoiId: sienne, ...options }: OptionsAppel & { envoiId?: string } = {},
  ): Promise<Retour<F, A>> {
    const corps = corpsDe(action, donnees);
    // Le jeton anti-robot change à chaque essai, pas ce qui est demandé.
    const saisie = JSON.stringify([this.k.session()?.uid, { ...corps, turnstile: undefined }]);
    const envoyer = (envoiId: string) =>
      this.demander<Retour<F, A>>(fonction, { ...corps, envoiId }, options);
    const recu = await (sienne
      ? envoyer(sienne)
      : this.clesDe(fonction, action).envoyer(saisie, envoyer));
    this.oublierAutres(fonction, action);
    return recu;
  }

  /** Demande ce qui ne change rien. */
  lire<F extends NomFonction, A extends Consultation<F>>(
    fonction: F,
    action: A,
    donnees: Envoi<F, A>,
    options?: OptionsAppel,
  ): Promise<Retour<F, A>> {
    return this.demander(fonction, corpsDe(action, donnees), options);
  }

  /**
   * Une nouvelle saisie n'est pas un second essai : à n'appeler que si le serveur reconnaît un doublon.
   * Sans `action`, toutes celles de la fonction.
   */
  oublier<F extends NomFonction>(fonction: F, action?: Changement<F>): void {
    if (action === undefined) this.cles.delete(fonction);
    else this.clesDe(fonction, action).oublier();
  }

  private demander<T>(fonction: string, corps: object, options?: OptionsAppel): Promise<T> {
    return this.k.appel<T>('POST', `/.netlify/functions/${fonction}`, corps, options);
  }

  private clesDe(fonction: string, action: string): CleEnvoi {
    const actions = this.cles.get(fonction) ?? new Map<string, CleEnvoi>();
    const cle = actions.get(action) ?? new CleEnvoi();
    this.cles.set(fonction, actions.set(action, cle));
    return cle;
  }

  /** Après « annuler », refaire ce qui fut annulé est une nouvelle demande, pas un second essai. */
  private oublierAutres(fonction: string, action: string): void {
    for (const [nom, cles] of this.cles.get(fonction) ?? []) if (nom !== action) cles.oublier();
  }
}

/** Sans nom d'action, la fonction n'en a qu'une. */
const corpsDe = (action: string, donnees: object) => ({ ...(action && { action }), ...donnees });
