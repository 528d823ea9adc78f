/*
 * Answers tontine requests by matching the action name to a function. Apart from creation, each
 * action goes through one wrapper that loads the tontine, checks the caller and the group, and
 * runs a rule function on a `Geste`. That function hands back a `Suite`, from which the wrapper
 * writes the record, sends the messages and takes the reply. Creation has its own path because
 * there is no record to load yet.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Filtre } from '../../commun/regles/documents.ts';
import { formatNombre } from '../../commun/regles/argent/montants.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { ActionTontine } from '../../commun/regles/tontine/actions.ts';
import { nomTontine } from '../../commun/regles/tontine/liste.ts';
import { deMois } from '../../commun/regles/tontine/mois-tontine.ts';
import { exigerOuvert } from '../annuaire.ts';
import type { Appelant } from '../appelant.ts';
import { prevenir } from '../avis.ts';
import { texte } from '../lecture.ts';
import { interdit } from '../refus.ts';
import { appliquerAjout, demanderAjout, voter } from '../tontine/ajout.ts';
import { modifier, nouveauCycle, nouvelleTontine, supprimer } from '../tontine/cycle.ts';
import { ecrireTontine, lireTontine, type Geste, type Suite } from '../tontine/geste.ts';
import {
  affecter,
  annulerRemise,
  aTous,
  confirmerReception,
  echanger,
  remettre,
  retirer,
  tirer,
} from '../tontine/tours.ts';
import { annulerVersement, verser } from '../tontine/versements.ts';
import { connecte, gerantDe, parAction, type Appel, type Fonction } from '../fonction.ts';

/** Toute action sur une tontine, et les messages qu'elle appelle, en une transaction. */
function action(permise: (qui: Appelant, groupeId: string) => boolean, faire: (g: Geste) => Suite) {
  return (appel: Appel) => {
    const qui = connecte(appel);
    const { magasin, corps, horloge } = appel;
    return magasin.transaction(() => {
      const tontine = lireTontine(magasin, texte(corps, 'tontineId'));
      // The group comes from the stored record, not from the request, so a caller cannot pick the
      // group against which their rights are judged.
      const groupeId = tontine.groupeId ?? '';
      // Checked before `exigerOuvert`, so someone without rights gets the same refusal whether the
      // group is open or not.
      if (!permise(qui, groupeId)) throw interdit();
      exigerOuvert(magasin, groupeId);
      const maintenant = new Date(horloge.maintenant());
      const geste = { tontine, corps, qui, parNom: qui.nom, maintenant, magasin };
      const suite = faire(geste);
      // `undefined` means the action leaves the record as it is; any other value, even `null`, is
      // passed on to be written. If `faire` throws, neither this write nor the messages are
      // reached.
      if (suite.tontine !== undefined) ecrireTontine(magasin, tontine.id, suite.tontine);
      if (suite.avis) prevenir(appel, groupeId, suite.avis);
      return suite.reponse;
    });
  };
}

/**
 * Both conditions count: managing one group gives no rights over another's tontines.
 */
const gestion = (faire: (g: Geste) => Suite) =>
  action((qui, groupeId) => qui.gere && qui.estDe(groupeId), faire);

/**
 * Asks for an active person of the group, not for a manager. Any narrower rule, such as who may
 * vote, belongs to the wrapped function.
 */
const participant = (faire: (g: Geste) => Suite) =>
  action((qui, groupeId) => qui.actif && qui.estDe(groupeId), faire);

function creer(appel: Appel): object {
  const { magasin, corps, horloge } = appel;
  const groupeId = texte(corps, 'groupeId');
  gerantDe(appel, groupeId);
  exigerOuvert(magasin, groupeId);
  const tontine = nouvelleTontine(magasin, idAleatoire(), groupeId, corps);
  const creeMs = horloge.maintenant();
  // La même création renvoyée, après une réponse perdue, n'en fait pas une seconde.
  const filtres: Filtre[] = [['groupeId', '==', groupeId]];
  // `id` and `creeMs` are made equal on both sides, so all the other fields decide. A tontine
  // whose stored fields have changed since creation no longer matches, and the same input then
  // creates a new one.
  const deja = magasin
    .chercher({ collection: 'tontines', filtres })
    .find(({ id, data }) => isDeepStrictEqual({ ...data, id, creeMs }, { ...tontine, id, creeMs }));
  if (deja) return { tontineId: deja.id };
  const { montant = 0, debut = '' } = tontine;
  const texteAvis = `Vous participez à « ${nomTontine(tontine)} » : ${formatNombre(montant)} FCFA par tour, à partir ${deMois(debut)}.`;
  // The record and the messages announcing it share one transaction; a repeated creation has
  // returned before this point, so it notifies nobody twice.
  magasin.transaction(() => {
    ecrireTontine(magasin, tontine.id, { ...tontine, creeMs });
    prevenir(appel, groupeId, aTous(tontine, texteAvis));
  });
  return { tontineId: tontine.id };
}

/**
 * The `Record` type makes the compiler demand an entry for each action name. Choosing `gestion` or
 * `participant` here is what sets who may call it; `creer` does its own checks.
 */
const ACTIONS: Record<ActionTontine, Fonction> = {
  creer,
  modifier: gestion(modifier),
  'demander-ajout': gestion(demanderAjout),
  'appliquer-ajout': gestion(appliquerAjout),
  voter: participant(voter),
  tirer: gestion(tirer),
  affecter: gestion(affecter),
  retirer: gestion(retirer),
  echanger: gestion(echanger),
  verser: gestion(verser),
  'annuler-versement': gestion(annulerVersement),
  remettre: gestion(remettre),
  'annuler-remise': gestion(annulerRemise),
  recu: participant(confirmerReception),
  'nouveau-cycle': gestion(nouveauCycle),
  supprimer: gestion(supprimer),
};

export const tontine = parAction(ACTIONS);
