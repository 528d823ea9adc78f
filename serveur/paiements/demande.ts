// Un membre demande à payer en ligne : le serveur calcule le montant, et lui rend le paiement qui attend
// déjà pour la même chose.
import type { PaiementOuvert } from '../../commun/regles/argent/actions.ts';
import { libellePaiement } from '../../commun/regles/argent/decisions-paiement.ts';
import { contributionsDuMembre, lireMontant } from '../../commun/regles/argent/montants.ts';
import {
  erreurMontantEnLigne,
  evenementNonPasse,
  moisChoisisDansLOrdre,
  moyensEnLigne,
} from '../../commun/regles/argent/moyens-paiement.ts';
import { HEURE_SERVEUR } from '../../commun/regles/documents.ts';
import type { Groupe } from '../../commun/regles/enregistrements.ts';
import { debutAnneeDe, exerciceCourant, MOIS, dateIso } from '../../commun/regles/mois/mois.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import { moisEnClair } from '../../commun/regles/tontine/mois-tontine.ts';
import { tontineDuGroupe, versementsParTour } from '../../commun/regles/tontine/versements.ts';
import { estFerme, lireGroupe, personnesDuGroupe } from '../annuaire.ts';
import { connecte, type Appel } from '../fonction.ts';
import { parmi, unEntier, unId, uneListe, unMois, unMontant, unTexte } from '../formes.ts';
import { lireChamps, texte } from '../lecture.ts';
import { illisible, interdit, Refus } from '../refus.ts';
import { lireTontine } from '../tontine/geste.ts';
import { enAttenteDe, moisCommuns, retient } from './en-attente.ts';
import { dejaPaye, moisDeja, versesParMois, type PaiementGarde } from './livres.ts';
import { destination, ouPayer, retrouver } from './ou-payer.ts';

/**
 * Opens an online payment for monthly contributions, an event or a tontine. Each entry point reads
 * its own fields, then hands `ouvrir` a callback that checks the thing being paid and describes it
 * with its amount. `ouvrir` checks the member, the group and the payment method, and runs that
 * callback inside one transaction. It then either returns the payment already waiting or writes a
 * new one with status `en_attente`. Refusals that depend on the state of the group or the payment
 * are thrown there, before anything is written.
 */
const refuser = (message: string) => new Refus(409, 'paiement', message);

interface Payeur {
  uid: string;
  groupe: Groupe;
  maintenant: Date;
}

/**
 * What a callback returns: type and amount are required, the rest depends on the kind of payment.
 * `ouvrir` adds the group and the method itself.
 */
type Objet = Partial<PaiementGarde> & { type: string; montant: number };

const unMoyen = unTexte(20, 1);
/**
 * Counts one member's waiting payments. At 60 only a new one is refused; one already waiting can
 * still be found again.
 */
const MAX_EN_ATTENTE = 60;

export function payerCotisation(appel: Appel): PaiementOuvert {
  const { groupeId, annee, mois, moyen } = lireChamps(appel.corps, {
    groupeId: unId,
    moyen: unMoyen,
    annee: unEntier(2000, 9999),
    mois: uneListe(parmi(...MOIS), 12),
  });
  return ouvrir(appel, groupeId, moyen, ({ uid, groupe, maintenant }) => {
    const debut = debutAnneeDe(groupe);
    const choisis = moisChoisisDansLOrdre(mois, debut);
    if (!choisis.length) throw illisible('Choisissez au moins un mois.');
    // Paid months are looked up for this same year and year start, so both must agree before that
    // search.
    if (annee !== exerciceCourant(maintenant, debut)) {
      throw refuser('Seuls les mois de l’année en cours se paient en ligne.');
    }
    const fiche = personnesDuGroupe(appel.magasin, groupe).find(({ id }) => id === uid);
    // The amount set for this group wins over the general one. `??` skips only null and undefined,
    // so a group amount of 0 does not fall back and ends in the refusal below.
    const mensuel = lireMontant(fiche?.montants?.[groupeId] ?? fiche?.montant);
    if (mensuel <= 0)
      throw refuser('Votre montant mensuel n’est pas fixé : voyez votre trésorier.');
    const payes = versesParMois(appel.magasin, { groupeId, membreId: uid }, annee, debut);
    const dejaPayes = choisis.filter((m) => payes.has(m));
    if (dejaPayes.length) throw dejaPaye(`${moisDeja(dejaPayes)}.`);
    // With 2,000 a month and three months chosen, the amount is 6,000; the request has no say in
    // it.
    return { type: 'cotisation', annee, mois: choisis, montant: mensuel * choisis.length };
  });
}

/**
 * The only kind where the member chooses the amount, hence the check on it before the event is
 * read.
 */
export function payerEvenement(appel: Appel): PaiementOuvert {
  const { groupeId, evenementId, montant, moyen } = lireChamps(appel.corps, {
    groupeId: unId,
    evenementId: unId,
    montant: unMontant,
    moyen: unMoyen,
  });
  return ouvrir(appel, groupeId, moyen, ({ uid, maintenant }) => {
    const erreur = erreurMontantEnLigne(montant);
    if (erreur) throw refuser(erreur);
    const evenement = appel.magasin.champs('evenements', evenementId);
    // A missing event gives undefined here, so it gets the same refusal as another group's event.
    if (evenement?.['groupeId'] !== groupeId) throw refuser('Cet événement n’existe plus.');
    if (!evenementNonPasse(evenement, dateIso(maintenant))) {
      throw refuser('Événement passé : plus de versement en ligne.');
    }
    const evenementNom = texte(evenement, 'nom');
    const siens = contributionsDuMembre(evenement, uid);
    // Ids of the contributions this member already has on the event when the payment opens; those
    // without an id are dropped.
    const donsConnus = siens.flatMap(({ versement }) => versement.id ?? []);
    return { type: 'evenement', evenementId, evenementNom, montant, donsConnus };
  });
}

export function payerTontine(appel: Appel): PaiementOuvert {
  const { groupeId, tontineId, mois, moyen } = lireChamps(appel.corps, {
    groupeId: unId,
    tontineId: unId,
    mois: uneListe(unMois, 120),
    moyen: unMoyen,
  });
  return ouvrir(appel, groupeId, moyen, ({ uid }) => {
    const tontine = lireTontine(appel.magasin, tontineId);
    if (tontine.groupeId !== groupeId) throw interdit();
    if (tontineDuGroupe(tontine)) {
      throw refuser('Les versements de cette tontine sont les cotisations mensuelles du groupe.');
    }
    if (!tontine.participants.includes(uid)) {
      throw refuser('Vous ne participez pas à cette tontine.');
    }
    const choisis = versementsParTour(tontine, uid).filter((part) => mois.includes(part.mois));
    // The Set ignores repeats: March twice plus April counts as two, and two matching parts pass.
    // A month outside the cycle leaves fewer parts than months asked, and the whole request is
    // refused.
    if (!choisis.length || choisis.length !== new Set(mois).size) {
      throw illisible('Choisissez des mois de ce cycle.');
    }
    const clos = choisis.filter((part) => part.paye || part.remis).map((p) => moisEnClair(p.mois));
    if (clos.length) throw dejaPaye(`${moisDeja(clos, 'réglé')}.`);
    // Only the remainder is asked: a part of 10,000 with 4,000 already paid in leaves 6,000. One
    // month with nothing left to ask refuses the whole lot.
    const lot = choisis.map((p) => ({ mois: p.mois, montant: p.part - p.verse }));
    if (lot.some(({ montant }) => montant <= 0))
      throw refuser('La part de cette tontine est libre.');
    return {
      type: 'tontine',
      tontineId,
      tontineNom: tontine.nom ?? '',
      lot,
      mois: lot.map((l) => l.mois),
      montant: lot.reduce((total, l) => total + l.montant, 0),
    };
  });
}

function ouvrir(
  appel: Appel,
  groupeId: string,
  moyen: string,
  decrire: (payeur: Payeur) => Objet,
): PaiementOuvert {
  const qui = connecte(appel);
  if (!qui.estDe(groupeId)) throw interdit();
  if (!qui.actif) throw interdit('Compte désactivé : lecture seule.');
  const { magasin, horloge, corps } = appel;
  // The search for a waiting payment and the write share this transaction, so a repeated request
  // finds the first one instead of adding a second.
  return magasin.transaction(() => {
    const groupe = lireGroupe(magasin, groupeId);
    if (estFerme(groupe)) throw refuser('Ce groupe est en lecture seule.');
    if (!moyensEnLigne(groupe).includes(moyen)) {
      throw refuser('Votre groupe ne propose pas ce moyen de paiement.');
    }
    const maintenant = new Date(horloge.maintenant());
    // Group and method are spread last: the values checked above are the ones stored.
    const objet = { ...decrire({ uid: qui.uid, groupe, maintenant }), groupeId, moyen };
    const { fournisseur, attente, compte, om } = destination(appel, groupe, objet);
    // Comes before the search, so a waiting payment is not handed back either when there is no
    // account left to pay into.
    if (attente && !compte && !om) throw refuser('Votre groupe n’a plus de compte pour ce moyen.');
    const envoiId = texte(corps, 'envoiId');
    const deja = quiAttend(magasin, qui.uid, objet, envoiId);
    // Nothing is written on this path: the existing record keeps its id.
    if (deja) return retrouver(appel, groupe, deja);
    const id = idAleatoire();
    const data = {
      ...objet,
      fournisseur,
      membreId: qui.uid,
      membreNom: qui.nom,
      statut: 'en_attente',
      libelle: libellePaiement(objet),
      creeLe: HEURE_SERVEUR,
      ...(compte && { compte }),
      ...(envoiId && { envoiId }),
    };
    magasin.ecrire([{ collection: 'paiements', id, type: 'set', creer: true, data }]);
    return ouPayer(appel, groupe, { ...objet, id, compte });
  });
}

type Demande = Objet & Pick<PaiementGarde, 'groupeId' | 'moyen'>;

/**
 * Le paiement qui attend déjà pour la même chose : le membre le retrouve. Deux versements pour un
 * événement se ressemblent sans être le même : la clé de l'envoi les distingue. Celui dont
 * l'argent est en route ne se paie pas une seconde fois, et retient ses mois.
 */
function quiAttend(
  magasin: Appel['magasin'],
  uid: string,
  demande: Demande,
  envoiId: string,
): PaiementGarde | undefined {
  const enAttente = enAttenteDe(magasin, uid);
  // Months held by a payment being verified block the request whatever its method or amount: if
  // March is held, asking for March and April is refused.
  const pris = enAttente.filter(retient).flatMap((p) => moisCommuns(demande, p));
  if (pris.length) {
    const noms = demande.type === 'tontine' ? pris.map((cle) => moisEnClair(cle)) : pris;
    throw dejaPaye(`${noms.join(', ')} : paiement en cours de vérification.`);
  }
  // Method and amount must match too. For months, comparing with the longer list demands the same
  // set on both sides: January alone does not match January and February, since one shared month
  // is less than two. An event sent without `envoiId` matches nothing and opens a new payment.
  const sien = enAttente.find(
    (p) =>
      !retient(p) &&
      p.moyen === demande.moyen &&
      p.montant === demande.montant &&
      (demande.type === 'evenement'
        ? !!envoiId && p.envoiId === envoiId && p.evenementId === demande.evenementId
        : moisCommuns(demande, p).length === Math.max(demande.mois!.length, p.mois!.length)),
  );
  // Les responsables les vérifient un par un.
  if (!sien && enAttente.length >= MAX_EN_ATTENTE) {
    throw refuser('Trop de vos paiements attendent déjà : voyez votre trésorier.');
  }
  // Undefined tells `ouvrir` to create the payment.
  return sien;
}
