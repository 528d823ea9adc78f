/*
 * Two actions of the assistant: telling its state and answering a question. Both first go through
 * the same helper, which requires a signed-in caller who belongs to the requested group before it
 * builds an assistant. A question is then checked for shape, refused with 409 where the assistant
 * is not available, and only after that handed over with the turns worth keeping.
 */
import { facultatif, parmi, unBooleen, uneFiche, uneListe, unId, unTexte } from '../formes.ts';
import { lireChamps } from '../lecture.ts';
import { interdit, Refus } from '../refus.ts';
import { Assistant } from '../tuvo/assistant.ts';
import { connecte, parAction, type Appel } from '../fonction.ts';

export const tuvoIa = parAction({
  /** Ce que l'assistant offre dans ce groupe, à cette personne. */
  etat: (appel) => assistantDe(appel).etat,

  /** Répond, et prépare au besoin une saisie que la personne enregistrera elle-même. */
  demander(appel) {
    const assistant = assistantDe(appel);
    const { message, historique } = lireChamps(appel.corps, {
      message: unTexte(500, 1),
      historique: uneListe(uneFiche({ role: parmi('user', 'assistant'), texte: unTexte(1200) }), 8),
      page: unTexte(40),
      voix: facultatif(unBooleen),
    });
    if (!assistant.etat.disponible) {
      throw new Refus(409, 'tuvo', 'L’assistant n’est pas proposé dans ce groupe.');
    }
    // uneFiche lets a field be missing or null, so a turn such as { role: 'user' } gets this far.
    // It is dropped here, as is a turn with an empty text.
    const tours = historique.flatMap(({ role, texte }) => (role && texte ? { role, texte } : []));
    return assistant.repondre(message, tours);
  },
});

function assistantDe(appel: Appel): Assistant {
  const qui = connecte(appel);
  const { groupeId } = lireChamps(appel.corps, { groupeId: unId });
  if (!qui.estDe(groupeId)) throw interdit();
  return new Assistant(appel, qui, groupeId);
}
