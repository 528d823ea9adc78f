// Qui reçoit la cagnotte de chaque mois, sa remise, et sa réception.
import { randomInt } from 'node:crypto';
import type { Cotisation } from '../../commun/regles/enregistrements.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { formatNombre } from '../../commun/regles/argent/montants.ts';
import type {
  ReceptionTontine,
  Tontine,
  TourTontine,
} from '../../commun/regles/tontine/enregistrements.ts';
import { nomTontine } from '../../commun/regles/tontine/liste.ts';
import {
  deMois,
  moisAvant,
  moisEnClair,
  moisTontineDe,
} from '../../commun/regles/tontine/mois-tontine.ts';
import { attenteTirage } from '../../commun/regles/tontine/phrases.ts';
import { estRemis, participantsSansTour } from '../../commun/regles/tontine/tours.ts';
import {
  collecteDuMois,
  remisePossible,
  tontineDuGroupe,
} from '../../commun/regles/tontine/versements.ts';
import type { Avis } from '../avis.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { illisible, interdit } from '../refus.ts';
import { unTexte } from '../formes.ts';
import { estImage } from '../image.ts';
import {
  changerTour,
  moisDuCorps,
  refuser,
  reserveAuxAdministrateurs,
  tourDe,
  tourOuvert,
  type Geste,
  type Suite,
} from './geste.ts';
import { lireMode } from './versements.ts';

/** Tire au sort parmi ceux qui n'ont pas encore de tour. */
export function tirerAuSort(
  tontine: Tontine,
  mois: string,
  par: { le: number; par: string; parNom: string },
): { tontine: Tontine; membreNom: string; avis: Avis } {
  // The automatic draw of leJourVenu and the one asked for by a person both come through here, so
  // these refusals hold for both. attenteTirage gives the sentence to show when the draw must
  // wait, and it is thrown as it stands.
  const tour = tourOuvert(tontine, mois);
  if (tour.membreId) throw refuser('Le bénéficiaire de ce mois est déjà désigné.');
  const attente = attenteTirage(tontine, mois);
  if (attente) throw refuser(attente);
  const restants = participantsSansTour(tontine);
  if (!restants.length) throw refuser('Tous les participants ont déjà leur tour.');

  // randomInt leaves out its upper bound: for three people it gives 0, 1 or 2, each as likely, so
  // the index exists. It throws on a bound of zero, which is why the empty list is refused first.
  const membreId = restants[randomInt(restants.length)] ?? '';
  const membreNom = tontine.noms[membreId] || 'Membre';
  // tirage and affecte exclude each other: a draw fills one and clears the other, and affecter
  // does the reverse, so the round tells how its recipient was named.
  const designation = { membreId, membreNom, tirage: par, affecte: null };
  return {
    tontine: changerTour(tontine, mois, designation),
    membreNom,
    avis: aTous(tontine, `${membreNom} reçoit la cagnotte ${deMois(mois)}.`),
  };
}

/**
 * The trace kept with the draw names the person who asked for it, where the automatic draw passes
 * the server's own name.
 */
export function tirer(geste: Geste): Suite {
  const { qui, parNom, maintenant } = geste;
  const par = { le: maintenant.getTime(), par: qui.uid, parNom };
  const { tontine, membreNom, avis } = tirerAuSort(geste.tontine, moisDuCorps(geste), par);
  return { tontine, avis, reponse: { membreNom } };
}

export function affecter(geste: Geste): Suite {
  const { tontine, corps, qui, parNom, maintenant } = geste;
  // A round that already has a recipient is accepted here, so this action also replaces one person
  // by another.
  const { mois } = tourModifiable(geste, moisDuCorps(geste));
  const membreId = texte(corps, 'membreId');
  if (!tontine.participants.includes(membreId)) {
    throw refuser('Ce membre ne participe pas à cette tontine.');
  }
  // The month being assigned is left out of the search, so naming its current recipient again
  // passes. This keeps one round per person in the cycle; someone holding another month has to go
  // through echanger.
  if (tontine.tours.some((t) => t.mois !== mois && t.membreId === membreId)) {
    throw refuser('Ce participant a déjà un tour : échangez les deux mois.');
  }
  const membreNom = tontine.noms[membreId] || 'Membre';
  const affecte = { le: maintenant.getTime(), par: qui.uid, parNom };
  return {
    tontine: changerTour(tontine, mois, { membreId, membreNom, affecte, tirage: null }),
    avis: avisDeCorrection(tontine, `${membreNom} reçoit la cagnotte ${deMois(mois)}.`),
  };
}

/** Libre de nouveau, le tour attend une autre annonce : le serveur ne le retire pas dans la minute. */
const PERSONNE = { membreId: '', membreNom: '', tirage: null, affecte: null, annonceLe: null };

/**
 * Only the designation and its announcement are cleared. Payments already made for the month stay,
 * because changerTour overwrites nothing but the fields it is given.
 */
export function retirer(geste: Geste): Suite {
  const { tontine } = geste;
  const { mois } = tourModifiable(geste, moisDuCorps(geste));
  return {
    tontine: changerTour(tontine, mois, PERSONNE),
    avis: avisDeCorrection(tontine, `${moisEnClair(mois)} est de nouveau libre.`),
  };
}

export function echanger(geste: Geste): Suite {
  const { tontine, corps } = geste;
  // Both rounds must be open to change: a pot handed over on either side refuses the whole
  // exchange.
  const a = tourModifiable(geste, texte(corps, 'moisA'));
  const b = tourModifiable(geste, texte(corps, 'moisB'));
  // The sender may say whom it saw in each month. If it saw A, B and the rounds now hold B, A, the
  // exchange is already done and nothing changes; if they still hold A, B, it goes ahead; anything
  // else is refused. Without this check, a repeated request would swap the two back.
  if ('membreA' in corps) {
    const tenus = [a.membreId ?? '', b.membreId ?? ''].join();
    const vus = [texte(corps, 'membreA'), texte(corps, 'membreB')];
    // Déjà fait, par un premier essai sans réponse ou par un autre responsable.
    if (tenus === vus.toReversed().join()) return {};
    if (tenus !== vus.join()) {
      throw refuser('Ces tours viennent de changer : regardez la liste, puis recommencez.');
    }
  }
  // L'autre mois peut être libre : celui-ci le devient, et attend aussi une autre annonce.
  const designation = ({ membreId = '', membreNom = '', tirage, affecte }: TourTontine) => ({
    ...PERSONNE,
    membreId,
    membreNom,
    tirage: tirage ?? null,
    affecte: affecte ?? null,
  });
  // a and b were read before any change, so the second write still has the original recipient of
  // the first month. The person and the way they were named move; the payments stay with their
  // month.
  const change = changerTour(tontine, a.mois, designation(b));
  const texteAvis = `Les tours ${deMois(a.mois)} et ${deMois(b.mois)} sont échangés.`;
  return {
    tontine: changerTour(change, b.mois, designation(a)),
    avis: avisDeCorrection(tontine, texteAvis),
  };
}

/** Un tirage ne se corrige que par un administrateur, et jamais après la réception. */
function tourModifiable(geste: Geste, mois: string): TourTontine {
  // affecter, retirer and echanger all pass through this gate. In the other modes it sets no
  // condition of role, only on the state of the round.
  if (geste.tontine.mode === 'tirage') reserveAuxAdministrateurs(geste);
  const tour = tourOuvert(geste.tontine, mois);
  if (tour.recu) throw refuser('La réception de cette cagnotte est déjà confirmée.');
  return tour;
}

export function remettre(geste: Geste): Suite {
  const { tontine, corps, qui, parNom, maintenant, magasin } = geste;
  const tour = tourOuvert(tontine, moisDuCorps(geste));
  if (!tour.membreId) throw refuser("Désignez d'abord le bénéficiaire.");
  // A pot can be handed over during its month or later: in March, the one for February passes and
  // the one for April is refused.
  if (moisAvant(moisTontineDe(maintenant), tour.mois)) {
    throw refuser(`La cagnotte se remet à partir de ${moisEnClair(tour.mois)}.`);
  }
  // A group tontine is fed by the monthly contributions, so they are loaded for the count;
  // otherwise null is passed.
  const cotisations = tontineDuGroupe(tontine) ? cotisationsDuGroupe(magasin, tontine) : null;
  const collecte = collecteDuMois(tontine, cotisations, tour.mois);
  const montant = Number(corps['montant']);
  // Tested before the amount, or the next refusal would offer a range from 1 to 0.
  if (collecte <= 0) throw refuser('Aucun versement enregistré pour ce mois : rien à remettre.');
  // Less than the collection is allowed, more is not: with 50 000 collected, 45 000 passes while 0
  // and 50 001 are refused. An absent amount becomes NaN and fails the integer test.
  if (!Number.isInteger(montant) || montant < 1 || montant > collecte) {
    throw refuser(`De 1 à ${formatNombre(collecte)} FCFA.`);
  }
  const par = { par: qui.uid, parNom };
  const remis = { montant, le: maintenant.getTime(), mode: lireMode(corps), ...par };
  return {
    tontine: changerTour(tontine, tour.mois, { statut: 'remis', remis }),
    reponse: { montant },
  };
}

function cotisationsDuGroupe(magasin: Magasin, { groupeId }: Tontine): Cotisation[] {
  // All the group's contributions are returned; collecteDuMois receives the month separately. id
  // comes after the data so that the document's key prevails over a field of the same name.
  return magasin
    .chercher({ collection: 'cotisations', filtres: [['groupeId', '==', groupeId]] })
    .map(({ id, data }) => ({ ...data, id }));
}

/** Rouvre le dernier tour remis ; ses versements restent. */
export function annulerRemise(geste: Geste): Suite {
  reserveAuxAdministrateurs(geste);
  const { tontine } = geste;
  // tourDe rather than tourOuvert, which would refuse the very rounds this action is meant for.
  const tour = tourDe(tontine, moisDuCorps(geste));
  if (!estRemis(tour)) throw refuser('Cette remise est déjà annulée.');
  // Handovers are undone from the latest back: with January to March handed over, March must be
  // reopened before February can be.
  if (tontine.tours.some((t) => estRemis(t) && moisAvant(tour.mois, t.mois))) {
    throw refuser('Seule la dernière remise peut être annulée.');
  }
  const texteAvis = `La remise de la cagnotte ${deMois(tour.mois)} est annulée : votre tour est de nouveau ouvert.`;
  // The confirmation of receipt goes with the handover; if it stayed, tourModifiable would keep
  // refusing the reopened round. The notice is narrowed from all participants to the recipient, or
  // to nobody when the round has none.
  return {
    tontine: changerTour(tontine, tour.mois, { statut: '', remis: null, recu: null }),
    avis: { ...aTous(tontine, texteAvis), a: tour.membreId ? [tour.membreId] : [] },
  };
}

/**
 * The ceiling given to unTexte for the proof, which arrives as text in the body.
 */
const MAX_PREUVE = 400_000;

/** Le bénéficiaire, ou un responsable à sa place, confirme que la cagnotte est reçue. */
export function confirmerReception(geste: Geste): Suite {
  const { tontine, corps, qui, parNom, maintenant, magasin } = geste;
  const tour = tourDe(tontine, moisDuCorps(geste));
  // The right is checked before the shortcut for repeated requests, so a person who may not
  // confirm is refused even when the receipt is already recorded.
  if (tour.membreId !== qui.uid && !qui.gere) throw interdit();
  // Un second essai, après une réponse perdue, n'a plus rien à faire.
  if (tour.recu) return {};
  // The round need not be marked as handed over: remisePossible decides, and the missing handover
  // is filled in further down.
  if (!remisePossible(tontine, tour, maintenant).possible) {
    throw refuser("La cagnotte n'est pas encore complète.");
  }
  const preuve = corps['preuve'];
  const le = maintenant.getTime();
  const recu: ReceptionTontine = { le, par: qui.uid, parNom };
  // Only an absent field skips the checks; any other value must be a text within the ceiling and
  // an image.
  if (preuve !== undefined) {
    if (!unTexte(MAX_PREUVE)(preuve) || !estImage(preuve)) throw illisible();
    recu.preuve = true;
    // À part : la fiche de la tontine part entière vers chaque participant.
    const id = `${tontine.id}_${tontine.cycle ?? 1}_${tour.mois}`;
    // The key joins tontine, cycle and month, so a proof sent again after a cancelled handover
    // lands on the same document.
    const data = { groupeId: tontine.groupeId, membreId: tour.membreId, data: preuve, le };
    magasin.ecrire([{ collection: 'preuvesTontine', id, type: 'set', data }]);
  }
  // Elle a reçu ce que chacun a versé : la caisse ne l'a plus, même si personne n'a noté la remise.
  const montant = sommeMontants(tour.versements);
  // A handover already noted keeps its own amount, date and author. Otherwise one is created from
  // the payments: five of 10 000 give 50 000.
  const remise = estRemis(tour)
    ? {}
    : { statut: 'remis', remis: { montant, le, par: qui.uid, parNom } };
  return { tontine: changerTour(tontine, tour.mois, { recu, ...remise }) };
}

/**
 * The recipients are those of the tontine passed in. demanderAjout passes it before the addition,
 * so the proposed newcomers are not notified.
 */
export function aTous(tontine: Tontine, texteAvis: string): Avis {
  const page = `tontine?t=${tontine.id}`;
  return { a: tontine.participants, titre: nomTontine(tontine), texte: texteAvis, page };
}

/** Un mois affecté se change sans bruit ; la correction d'un tirage se dit à tous. */
function avisDeCorrection(tontine: Tontine, texteAvis: string): Avis | undefined {
  return tontine.mode === 'tirage'
    ? aTous(tontine, `Correction du tirage : ${texteAvis}`)
    : undefined;
}
