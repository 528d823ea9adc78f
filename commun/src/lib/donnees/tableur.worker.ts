/*
 * Answers each message by running the job it names from `travaux`, then posts the result or error
 * text under the same `id`; 'pret' goes out once the listener is set.
 */
import { travaux } from './travaux-tableur';
import type { Demande, Reponse } from './tableur';

addEventListener('message', ({ data: { id, travail, donnees } }: MessageEvent<Demande>) => {
  let reponse: Reponse;
  try {
    const faire = travaux[travail] as (this: void, ...donnees: unknown[]) => unknown;
    reponse = { id, resultat: faire(...donnees) };
  } catch (erreur) {
    reponse = { id, erreur: erreur instanceof Error ? erreur.message : '' };
  }
  postMessage(reponse);
});
postMessage('pret');
