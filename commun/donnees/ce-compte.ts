import { inject, untracked } from '@angular/core';
import { ClientDonnees } from './client-donnees';
import { erreurReseau } from './erreur-api';

/*
 * Ce qui dure plus longtemps que le compte qui l'a commencé. Chacune s'appelle en construisant, et
 * parle du compte ouvert à ce moment-là ; un service, qui vit plus longtemps que lui, donne son client.
 */

/** Est-il encore ouvert ? Ce qu'il a fait ne se dit pas à un autre. */
export function compteEncoreOuvert({ session } = inject(ClientDonnees)): () => boolean {
  const uid = untracked(session)?.uid;
  return () => untracked(session)?.uid === uid;
}

/**
 * Ce qui s'envoie par là reste à lui. Un autre s'est ouvert depuis, ou plus aucun : ce que le serveur
 * leur refuse ne dit rien, et vaut une réponse perdue.
 */
export function pourCeCompte(
  k = inject(ClientDonnees),
): <T>(envoi: () => Promise<T>) => Promise<T> {
  const ouvert = compteEncoreOuvert(k);
  return async (envoi) => {
    if (!ouvert()) throw erreurReseau();
    try {
      return await envoi();
    } catch (cause) {
      throw ouvert() ? cause : erreurReseau();
    }
  };
}

export type ClientDUnCompte = Pick<ClientDonnees, 'appel' | 'ecrire' | 'lire'>;

/** Le client, dont chaque demande passe par `pourCeCompte`. */
export function clientDeCeCompte(k = inject(ClientDonnees)): ClientDUnCompte {
  const envoyer = pourCeCompte(k);
  return {
    appel: (...demande) => envoyer(() => k.appel(...demande)),
    ecrire: (...lot) => envoyer(() => k.ecrire(...lot)),
    lire: (...document) => envoyer(() => k.lire(...document)),
  };
}
