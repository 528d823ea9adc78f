/*
 * Serves the member's side of an online payment: opening one for a contribution, an event or a
 * tontine, then proving, capturing, resuming or withdrawing it. `parAction` receives the table
 * that ties each action to its handler, and the three opening handlers come from another module.
 * The handlers defined here first establish that the caller is the payer, then look at the
 * payment's status. Those that write do both inside a transaction, so the status they judged is
 * the one they change.
 */
import type { ActionsPaiement, PaiementOuvert } from '../../commun/regles/argent/actions.ts';
import { POIDS_MAX_PREUVE } from '../../commun/regles/argent/preuve.ts';
import { lireGroupe } from '../annuaire.ts';
import { unId, unTexte } from '../formes.ts';
import { estImage } from '../image.ts';
import { lireChamps, texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { payerCotisation, payerEvenement, payerTontine } from '../paiements/demande.ts';
import { remplacerLesAutres } from '../paiements/en-attente.ts';
import { commandeAcceptee } from '../paiements/guichet.ts';
import type { PaiementGarde } from '../paiements/livres.ts';
import { retrouver } from '../paiements/ou-payer.ts';
import {
  changerStatut,
  confirmer,
  lirePaiement,
  parLien,
  prenable,
} from '../paiements/reglement.ts';
import { illisible, interdit, Refus } from '../refus.ts';
import { sceauJuste, sceller } from '../sceau.ts';
import { connecte, parAction, type Appel, type Fonction } from '../fonction.ts';
import { octetsDataUrl } from '../../commun/regles/textes/base64.ts';

/**
 * Goes into the seal both when it is made and when it is checked. Changing it invalidates the
 * tokens already handed out.
 */
const USAGE = 'paiement';

/** Laisse joindre une preuve à ce seul paiement, sans session. */
export const jetonDePaiement = (magasin: Magasin, paiementId: string): string =>
  sceller(magasin, USAGE, paiementId);

function exigerPayeur(appel: Appel, paiementId: string, membreId: unknown): void {
  // A valid token is enough and the session is not even read. Otherwise `connecte` demands one,
  // and its uid must be the payer's.
  if (sceauJuste(appel.magasin, USAGE, paiementId, texte(appel.corps, 'jeton'))) return;
  if (connecte(appel).uid !== membreId) throw interdit();
}

/** La capture du payeur ; une autre la remplace tant que personne n'a décidé. */
function preuve(appel: Appel): object {
  const { magasin, corps, horloge } = appel;
  const [id, image] = [texte(corps, 'paiementId'), texte(corps, 'image')];
  const le = horloge.maintenant();
  magasin.transaction(() => {
    const paiement = magasin.champs('paiements', id);
    // An unknown payment becomes `null` here, so a signed-in caller gets the same 403 as for
    // someone else's payment and does not learn whether the id exists.
    exigerPayeur(appel, id, paiement?.['membreId'] ?? null);
    // The weight is checked before `estImage` examines the content, so an oversized image is
    // turned away early.
    if (octetsDataUrl(image) > POIDS_MAX_PREUVE) throw illisible('Image trop lourde.');
    if (!estImage(image, ['webp', 'jpeg'])) throw illisible('Image illisible.');
    if (paiement?.['statut'] !== 'en_attente') {
      throw new Refus(409, 'deja-decide', 'Ce paiement n’attend plus de preuve.');
    }
    // The image and its date go in one write. `set` under the payment's own id replaces the
    // previous capture, so a payment keeps a single one.
    magasin.ecrire([
      { collection: 'preuvesPaiement', id, type: 'set', data: { data: image } },
      { collection: 'paiements', id, type: 'update', data: { preuve: { le } } },
    ]);
    // Read again after the write, so that it carries the new `preuve`. The `!` holds because the
    // status check above has already proved that the payment exists.
    remplacerLesAutres(magasin, lirePaiement(magasin, id)!);
  });
  return { le };
}

/** Le payeur revient de PayPal : l'argent qu'il a accepté de donner se prend maintenant. */
function capturer(appel: Appel): object {
  const { magasin, corps } = appel;
  const formes = { paiementId: unId, commande: unTexte(100, 1) };
  const { paiementId, commande } = lireChamps(corps, formes);
  const { uid } = connecte(appel);
  magasin.transaction(() => {
    const paiement = lirePaiement(magasin, paiementId);
    if (paiement?.membreId !== uid) throw interdit();
    // A payer who comes back twice gets a plain success, and `confirmer` is not run a second time.
    if (paiement.statut === 'paye') return;
    // Both conditions are needed: the payment can still be taken, and this very order was accepted
    // for it.
    if (!prenable(paiement) || !commandeAcceptee(magasin, paiementId, commande)) {
      throw new Refus(409, 'non-confirme', 'PayPal n’a pas confirmé ce paiement.');
    }
    confirmer(appel, paiement);
  });
  return {};
}

/** Son propre paiement, tel qu'il attend. */
function sienEnAttente(appel: Appel, paiementId: string): PaiementGarde {
  const paiement = lirePaiement(appel.magasin, paiementId);
  // A missing payment gives `undefined`, which differs from the uid, so it is refused like another
  // person's.
  if (paiement?.membreId !== connecte(appel).uid) throw interdit();
  if (paiement.statut === 'en_attente') return paiement;
  throw new Refus(409, 'deja-decide', 'Ce paiement n’attend plus.');
}

/** Le téléphone a rechargé la page : le payeur retrouve où payer. */
function reprendre(appel: Appel): PaiementOuvert {
  const { paiementId } = lireChamps(appel.corps, { paiementId: unId });
  const paiement = sienEnAttente(appel, paiementId);
  return retrouver(appel, lireGroupe(appel.magasin, paiement.groupeId), paiement);
}

/** Le membre dit n'avoir rien payé par ce lien ; le redire ne change rien. */
function retirer(appel: Appel): object {
  const { magasin, corps } = appel;
  const { paiementId } = lireChamps(corps, { paiementId: unId });
  magasin.transaction(() => {
    const { membreId, statut } = lirePaiement(magasin, paiementId) ?? {};
    // This must come before `sienEnAttente`, which would answer 409 to a payment already
    // withdrawn.
    if (membreId === connecte(appel).uid && statut === 'annule') return;
    const paiement = sienEnAttente(appel, paiementId);
    if (!parLien(paiement)) {
      throw new Refus(409, 'passerelle', 'Ce paiement se confirme de lui-même.');
    }
    // Once a proof is attached, the decision belongs to the group's managers and the payer can no
    // longer withdraw.
    if (paiement.preuve) {
      throw new Refus(409, 'preuve-jointe', 'Votre preuve est jointe : un responsable la vérifie.');
    }
    changerStatut(magasin, paiementId, 'annule');
  });
  return {};
}

/**
 * The `Record` type makes the build fail if an action is declared in `ActionsPaiement` without a
 * handler here.
 */
const ACTIONS: Record<keyof ActionsPaiement, Fonction> = {
  cotisation: payerCotisation,
  evenement: payerEvenement,
  tontine: payerTontine,
  preuve,
  capturer,
  reprendre,
  retirer,
};

export const paiement = parAction(ACTIONS, ['cotisation', 'evenement', 'tontine']);
