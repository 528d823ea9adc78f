/*
 * Runs a group's loans: simulating, requesting, deciding, repaying and cancelling. A request is
 * calculated under the group's current settings and stored with its schedule, so later steps work
 * from the loan itself. The other actions pass through `surPret`, which loads the loan, checks
 * access, asks a `Faire` what changes, writes the result, then has a `Raconter` describe it for
 * the journal and the borrower. All this happens in one transaction. A `Faire` returns the changed
 * fields, or `null` when there is nothing left to do, and in that case nothing is written or
 * announced.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { formatMontant, lireMontant } from '../../commun/regles/argent/montants.ts';
import type { TypeJournal } from '../../commun/regles/messages/journal.ts';
import { dateEnChiffres } from '../../commun/regles/mois/dates-fr.ts';
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import { dateIso, dateLocale } from '../../commun/regles/mois/mois.ts';
import type { ActionPret } from '../../commun/regles/prets/actions.ts';
import { jourDuPret } from '../../commun/regles/prets/bilan.ts';
import {
  erreurDemande,
  MODES_PRET,
  MOTIF_MAX,
  reglagesPrets,
  reporter,
  simuler as simulerPret,
  type DemandePret,
} from '../../commun/regles/prets/conditions.ts';
import type { Pret, SimulationPret } from '../../commun/regles/prets/enregistrements.ts';
import {
  erreurRemboursement,
  peutDecider,
  pretOuvertDu,
  resteDu,
} from '../../commun/regles/prets/suivi.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import { exigerOuvert, gerantsDuGroupe, lireGroupe } from '../annuaire.ts';
import type { Appelant } from '../appelant.ts';
import { prevenir, type Avis } from '../avis.ts';
import { noterAuJournal } from '../journal.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { interdit, Refus } from '../refus.ts';
import { uneFois } from '../une-fois.ts';
import { connecte, parAction, type Appel, type Fonction } from '../fonction.ts';

/**
 * Builds the error without throwing it, so callers write `throw refuser(...)` and the type checker
 * sees that the path ends there.
 */
const refuser = (message: string) => new Refus(409, 'pret', message);

// ——— Demander

const MAX_DEMANDES = 20;

function lireDemande(appel: Appel): { qui: Appelant; groupeId: string; demande: DemandePret } {
  const { corps } = appel;
  const qui = connecte(appel);
  const groupeId = texte(corps, 'groupeId');
  // Belonging to the group is checked here for both `simuler` and `demander`, before anything
  // about its settings is revealed.
  if (!qui.actif || !qui.estDe(groupeId)) throw interdit();
  // The values are read but not yet judged. A text amount such as 'beaucoup' is turned away later,
  // by `erreurDemande`.
  const demande = {
    montant: lireMontant(corps['montant']),
    duree: lireMontant(corps['duree']),
    debut: texte(corps, 'debut'),
    motif: texte(corps, 'motif').trim(),
  };
  return { qui, groupeId, demande };
}

/** Le prêt aux conditions d'aujourd'hui ; refuse ce que le groupe ne prête pas. */
function calculer(appel: Appel, groupeId: string, demande: DemandePret): SimulationPret {
  const groupe = appel.magasin.champs('groupes', groupeId);
  const reglages = reglagesPrets(groupe);
  // The server's clock decides which start months are acceptable, not the date on the caller's
  // device.
  const erreur = erreurDemande(demande, reglages, new Date(appel.horloge.maintenant()));
  if (erreur) throw refuser(erreur);
  return simulerPret(demande.montant, demande.duree, demande.debut, reglages);
}

function simuler(appel: Appel): object {
  const { groupeId, demande } = lireDemande(appel);
  // Nothing is stored: the member can try several amounts, and `demander` calculates again when
  // the request is real.
  return { simulation: calculer(appel, groupeId, demande) };
}

function demander(appel: Appel): object {
  const { magasin, horloge } = appel;
  const { qui, groupeId, demande } = lireDemande(appel);
  return magasin.transaction(() => {
    // Read inside the transaction, so two requests sent together cannot both find that there is no
    // open loan.
    const ouvert = pretOuvertDu(pretsDe(magasin, groupeId, qui.uid), qui.uid);
    // La même demande renvoyée, après une réponse perdue, n'en fait pas une seconde.
    if (ouvert?.statut === 'demande' && memeDemande(ouvert, demande)) {
      // Answering here, before the checks below, means that a resend does not count towards the
      // limit and succeeds even if the group has closed in the meantime.
      return { simulation: simulationDe(ouvert) };
    }
    exigerOuvert(magasin, groupeId);
    // Reached when the open loan is already granted, or when the waiting request differs from this
    // one.
    if (ouvert) throw refuser('Vous avez déjà un prêt en cours ou une demande en attente.');
    // Chacune prévient tous les responsables, même annulée aussitôt.
    appel.limiteur.essayer([`pret/${qui.uid}`], MAX_DEMANDES);
    // `fin` is set aside because it is not stored. `simulationDe` finds it again from the last
    // month of the schedule.
    const { fin, ...calcule } = calculer(appel, groupeId, demande);
    const id = idAleatoire();
    // Name and registration number are copied as they are today, and the rate and schedule come
    // along with `calcule`. A later change to the group's settings does not alter this loan.
    ecrire(magasin, {
      id,
      groupeId,
      membreId: qui.uid,
      membreNom: qui.nom,
      matricule: texte(qui.fiche, 'matricule'),
      statut: 'demande',
      motif: demande.motif,
      ...calcule,
      demandeMs: horloge.maintenant(),
      remboursements: [],
    });
    const { montant, duree } = calcule;
    // The borrower is left out of the recipients: a manager who asks for a loan cannot decide on
    // it.
    prevenir(appel, groupeId, {
      a: gerantsDuGroupe(magasin, lireGroupe(magasin, groupeId)).filter((uid) => uid !== qui.uid),
      titre: 'Demande de prêt',
      page: pageDe(id),
      texte: `${qui.nom} demande ${formatMontant(montant)} à rembourser en ${duree} mois : « ${demande.motif} ». À vous de décider.`,
    });
    return { simulation: { ...calcule, fin } };
  });
}

const pageDe = (id: string) => `prets?pret=${id}`;

/**
 * The filter on the group matters: a member may belong to several, and a loan in one does not
 * block a request in another.
 */
function pretsDe(magasin: Magasin, groupeId: string, membreId: string): Pret[] {
  const filtres: [string, '==', string][] = [
    ['groupeId', '==', groupeId],
    ['membreId', '==', membreId],
  ];
  // The id is placed last so that it wins over any `id` field in the stored data.
  return magasin
    .chercher({ collection: 'prets', filtres })
    .map(({ id, data }) => ({ ...data, id }));
}

/**
 * Compares what the member typed, not the calculated figures. `lireDemande` trims the reason
 * before it is stored, so stray spaces do not make a resend look new.
 */
const memeDemande = (pret: Pret, { montant, duree, debut, motif }: DemandePret) =>
  pret.montant === montant && pret.duree === duree && pret.debut === debut && pret.motif === motif;

/**
 * Must give the same fields as a fresh calculation, so that a resent request gets an identical
 * answer.
 */
function simulationDe(pret: Pret): Partial<SimulationPret> {
  const { montant, duree, debut, taux, tauxMode, interets, total, mensualite, echeancier } = pret;
  const fin = echeancier?.at(-1)?.mois;
  return { montant, duree, debut, taux, tauxMode, interets, total, mensualite, echeancier, fin };
}

// ——— Décider, rembourser

interface Geste {
  /**
   * The loan as it was before the action. A `Faire` returns its changes instead of modifying this
   * object, which `surPret` still needs as `avant`.
   */
  pret: Pret;
  corps: Champs;
  qui: Appelant;
  maintenant: Date;
  magasin: Magasin;
}

/** Ce que l'action change de la fiche ; rien quand elle était déjà faite. */
type Faire = (geste: Geste) => Partial<Pret> | null;

/** Ce qu'un responsable a fait : pour le journal du groupe, et pour l'emprunteur. */
interface Recit {
  type: TypeJournal;
  journal: string;
  avis: Omit<Avis, 'a'>;
}
/**
 * Receives the loan after and before the change. A removed repayment can be found only in the
 * second.
 */
type Raconter = (pret: Pret, avant: Pret) => Recit;

/**
 * Wraps one action as a function `parAction` can call. Without `raconter` the change is written
 * silently, as when a borrower withdraws a request.
 */
function surPret(faire: Faire, raconter?: Raconter): Fonction {
  return (appel) => {
    const qui = connecte(appel);
    const { magasin, corps, horloge } = appel;
    const id = texte(corps, 'pretId');
    magasin.transaction(() => {
      const champs = magasin.champs('prets', id);
      if (!champs) throw new Refus(404, 'not-found', "Ce prêt n'existe plus.");
      const pret: Pret = { ...champs, id };
      // The group comes from the loan, not from the request body, so a caller cannot name their
      // own group to reach another's loan.
      if (!qui.actif || !qui.estDe(pret.groupeId)) throw interdit();
      exigerOuvert(magasin, pret.groupeId ?? '');
      const maintenant = new Date(horloge.maintenant());
      // Membership alone is settled at this point. Whether the person may do this particular thing
      // is for each `Faire` to check.
      const changement = faire({ pret, corps, qui, maintenant, magasin });
      // Leaves before the write, the journal and the notice, and the caller still gets a success.
      if (!changement) return;
      // The write replaces the whole document, so the changes are laid over the complete loan.
      // Passing the changes alone would erase the rest.
      const suite = { ...pret, ...changement };
      ecrire(magasin, suite);
      if (!raconter) return;
      const { type, journal, avis } = raconter(suite, pret);
      const { groupeId, membreId, membreNom } = suite;
      const cible = { id: membreId, nom: membreNom };
      noterAuJournal(appel, qui, { groupeId, type, texte: journal, cible });
      // The recipient is the borrower alone. `avis` is spread last, so a story may choose another
      // page, while its type forbids it to change the recipient.
      prevenir(appel, groupeId ?? '', { a: [membreId ?? ''], page: pageDe(id), ...avis });
    });
  };
}

function ecrire(magasin: Magasin, pret: Pret): void {
  const data: Champs = { ...pret };
  // The id is the document's key and is put back on reading, so it is not kept a second time
  // inside the data. The deletion touches the copy, not the caller's loan.
  delete data['id'];
  magasin.ecrire([{ collection: 'prets', id: pret.id, type: 'set', data }]);
}

const decider: Faire = ({ pret, corps, qui, maintenant }) => {
  if (!qui.gere) throw interdit();
  // Checked apart from the role, so that a manager who borrows learns why the decision is not
  // theirs.
  if (pret.membreId === qui.uid) {
    throw interdit('Un autre responsable doit décider de votre demande.');
  }
  // Comes after the rights, so that someone who may not decide is not told whether an answer was
  // given.
  if (!peutDecider(pret, qui.uid)) throw refuser('Cette demande a déjà reçu sa réponse.');
  const motif = texte(corps, 'motif').trim();
  if (motif.length > MOTIF_MAX) throw refuser(`Motif : ${MOTIF_MAX} caractères au plus.`);
  const le = maintenant.getTime();
  const decision = { le, par: qui.uid, parNom: qui.nom, motif };
  if (corps['decision'] === 'refuser') return { statut: 'refuse', decision };
  // Anything other than the two known words is refused: a missing or misspelt decision must not
  // grant a loan by default.
  if (corps['decision'] !== 'accorder') throw refuser('Accordez ou refusez cette demande.');
  const versement = { mode: lireMode(corps), le };
  // `reporter` is spread last so that its dates replace the requested ones. A loan asked for April
  // and granted on 2 June starts in July, with three instalments up to September.
  return { statut: 'accorde', decision, versement, ...reporter(pret, maintenant) };
};

const raconterDecision: Raconter = ({ statut, montant, membreNom, decision, versement }) => {
  const somme = formatMontant(montant);
  // With a reason the sentence ends in « refusée : » and the reason. Without one, a full stop
  // closes it.
  const motif = decision?.motif ? ` : ${decision.motif}` : '.';
  return statut === 'accorde'
    ? {
        type: 'validation',
        journal: `Prêt de ${somme} accordé à ${membreNom} (${versement?.mode})`,
        avis: {
          type: 'validation',
          titre: 'Prêt accordé',
          texte: `Votre prêt de ${somme} est accordé.`,
        },
      }
    : {
        type: 'validation',
        journal: `Demande de prêt de ${membreNom} refusée (${somme})`,
        avis: {
          type: 'rejet',
          titre: 'Prêt refusé',
          texte: `Votre demande de ${somme} est refusée${motif}`,
        },
      };
};

const rembourser: Faire = ({ pret, corps, qui, maintenant, magasin }) => {
  // Stands outside `uneFois`, so rights are checked on a resend as well.
  exigerAutreGerant(qui, pret);
  return uneFois(magasin, pret.id, corps, () => {
    const montant = lireMontant(corps['montant']);
    // This check sits inside the callback on purpose. After a first sending that settles the loan,
    // its resend would otherwise be compared with a balance of zero and refused.
    const erreur = erreurRemboursement(montant, pret);
    if (erreur) throw refuser(erreur);
    const remboursement = {
      id: idAleatoire(),
      montant,
      date: lireJour(corps, pret, maintenant),
      mode: lireMode(corps),
      par: qui.uid,
      parNom: qui.nom,
    };
    // The new repayment goes at the end, where `raconterRemboursement` looks for it. A new array
    // is built, so the earlier loan keeps its own list.
    return avecRemboursements(pret, [...(pret.remboursements ?? []), remboursement]);
  });
};

const raconterRemboursement: Raconter = (pret) => {
  // The last item is the one just added. The `!` holds because this story is told only after
  // `rembourser` has returned a list.
  const { montant, mode } = pret.remboursements!.at(-1)!;
  const somme = formatMontant(montant);
  // Calculated on the loan after the change: zero selects the sentence for a loan fully repaid.
  const reste = resteDu(pret);
  return {
    type: 'ajout',
    journal: `Remboursement de ${pret.membreNom} : ${somme} (${mode})`,
    avis: {
      type: 'validation',
      titre: 'Remboursement enregistré',
      texte: `${somme} reçus pour votre prêt. ${reste ? `Il reste ${formatMontant(reste)}` : 'Il est entièrement remboursé'}.`,
    },
  };
};

const annulerRemboursement: Faire = ({ pret, corps, qui }) => {
  exigerAutreGerant(qui, pret);
  // Stricter than recording: any other manager may add a repayment, but removing one takes the
  // admin role. An admin who is the borrower was already stopped just above.
  if (qui.role !== 'admin') throw interdit('Réservé à l’administrateur du groupe');
  const { remboursements = [] } = pret;
  const restants = remboursements.filter((r) => r.id !== corps['remboursementId']);
  // Nothing was removed, so the id was unknown or already gone. Refusing here also ensures that
  // `raconterAnnulation` has a repayment to describe.
  if (restants.length === remboursements.length) {
    throw refuser('Ce remboursement est déjà annulé.');
  }
  return avecRemboursements(pret, restants);
};

const raconterAnnulation: Raconter = (pret, avant) => {
  const restants = new Set(pret.remboursements?.map(({ id }) => id));
  // The cancelled repayment is the one present before and missing after. Its amount and date
  // survive only in `avant`.
  const { montant, date } = avant.remboursements!.find(({ id }) => !restants.has(id))!;
  const quoi = `${formatMontant(montant)} du ${dateEnChiffres(date)}`;
  return {
    type: 'suppression',
    journal: `Remboursement de ${pret.membreNom} annulé : ${quoi}`,
    avis: {
      type: 'rejet',
      titre: 'Remboursement annulé',
      texte: `Le remboursement de ${quoi} est annulé. Il reste ${formatMontant(resteDu(pret))}.`,
    },
  };
};

/** Un prêt entièrement remboursé est soldé ; il se rouvre quand un remboursement s'annule. */
function avecRemboursements(pret: Pret, remboursements: Pret['remboursements']): Partial<Pret> {
  // The balance is worked out from the new list, not from the stored status. On 105 000,
  // repayments of 35 000 and 70 000 leave 0 and settle the loan. Removing the second leaves 70 000
  // and reopens it.
  const reste = resteDu({ ...pret, remboursements });
  return { remboursements, statut: reste > 0 ? 'accorde' : 'solde' };
}

const annuler: Faire = ({ pret, qui }) => {
  // Compares with the borrower and ignores the role, so a manager cannot withdraw someone's
  // request in their place.
  if (pret.membreId !== qui.uid) throw interdit();
  // Withdrawing twice is a success that writes nothing. This has to precede the next line, which
  // would refuse the repeated call.
  if (pret.statut === 'annule') return null;
  if (pret.statut !== 'demande') throw refuser('Cette demande a déjà reçu sa réponse.');
  return { statut: 'annule' };
};

/** Personne n'enregistre ses propres remboursements. */
function exigerAutreGerant(qui: Appelant, pret: Pret): void {
  if (!qui.gere) throw interdit();
  if (pret.membreId === qui.uid) {
    throw interdit('Un autre responsable doit enregistrer vos remboursements.');
  }
}

function lireMode(corps: Champs): string {
  const mode = texte(corps, 'mode');
  // The mode is shown as it is in the journal, so it must be one of the listed words.
  if (!MODES_PRET.includes(mode)) throw refuser('Choisissez le mode de paiement.');
  return mode;
}

function lireJour(corps: Champs, pret: Pret, maintenant: Date): string {
  const date = texte(corps, 'date');
  // A text such as 'hier' gives an invalid date. Its time is tested first because `toISOString`
  // would throw on it.
  const lue = new Date(`${date}T00:00:00Z`);
  // Le 30 février se lirait 2 mars.
  const existe = !Number.isNaN(lue.getTime()) && lue.toISOString().slice(0, 10) === date;
  // Le jour de l'appareil peut devancer celui du serveur.
  const demain = dateIso(new Date(maintenant.getTime() + JOUR_MS));
  // Both are ISO days, so comparing the strings compares the dates. On 10 March the limit is the
  // 11th: the 11th passes and the 12th is refused. Testing `existe` first guarantees that format.
  if (!existe || date > demain) {
    throw refuser('Indiquez le jour du remboursement, aujourd’hui au plus tard.');
  }
  // Il peut aussi le suivre d'un jour.
  const veille = dateIso(new Date(dateLocale(jourDuPret(pret)).getTime() - JOUR_MS));
  // For a loan made on 10 March, a repayment dated the 9th is accepted and one dated the 8th is
  // refused.
  if (date < veille) throw refuser('Ce jour précède le prêt.');
  return date;
}

/**
 * `simuler` and `demander` stand alone because no loan exists yet for `surPret` to load. `annuler`
 * is given no story, so neither the journal nor the managers hear of a withdrawal.
 */
const ACTIONS: Record<ActionPret, Fonction> = {
  simuler,
  demander,
  decider: surPret(decider, raconterDecision),
  rembourser: surPret(rembourser, raconterRemboursement),
  'annuler-remboursement': surPret(annulerRemboursement, raconterAnnulation),
  annuler: surPret(annuler),
};

export const pret = parAction(ACTIONS);
