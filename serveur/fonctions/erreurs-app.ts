import { illisible } from '../refus.ts';
import type { Methodes } from '../fonction.ts';

const MAX_RAPPORTS = 10;
const MAX_LOTS = 200;
/** Dix rapports entiers tiennent dans la moitié ; chacun peut en envoyer, sans session. */
const MAX_SIGNES = 100_000;

/** Reçoit les erreurs inattendues de l'application ; personne n'attend la réponse. */
export const erreursApp: Methodes = {
  POST({ corps, appelant, erreurs }) {
    const rapports = corps['erreurs'];
    if (!Array.isArray(rapports) || !rapports.length || rapports.length > MAX_RAPPORTS) {
      throw illisible();
    }
    if (JSON.stringify(corps).length > MAX_SIGNES) throw illisible();
    erreurs.push({ ...corps, uid: appelant?.uid ?? null });
    if (erreurs.length > MAX_LOTS) erreurs.shift();
  },
};
