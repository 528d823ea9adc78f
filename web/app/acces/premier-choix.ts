import { aRefuse } from '@commun/donnees/cle-envoi';

export const PREMIER_CHOIX =
  'Le mot de passe que vous aviez choisi d’abord était bien arrivé : c’est lui qui vaut, et non le dernier.';

/**
 * Un mot de passe envoyé sans réponse a pu être pris. La personne qui en choisit alors un autre est
 * refusée, comme si elle venait trop tard : le premier repart, et s'il est pris, c'est lui qui vaut.
 */
export class PremierChoix<D extends { mdp: string }> {
  private sansReponse: D | null = null;

  /** Rend aussi le mot de passe pris. `memeChose` : ce refus vient peut-être de cet envoi d'avant. */
  async envoyer<T>(
    donnees: D,
    envoi: (donnees: D) => Promise<T>,
    memeChose: (cause: unknown, avant: D) => boolean,
  ): Promise<{ recu: T; pris: string }> {
    const avant = this.sansReponse;
    try {
      return { recu: await envoi(donnees), pris: donnees.mdp };
    } catch (cause) {
      if (!aRefuse(cause)) this.sansReponse = donnees;
      if (!avant || avant.mdp === donnees.mdp || !memeChose(cause, avant)) throw cause;
      return { recu: await envoi(avant), pris: avant.mdp };
    }
  }
}
