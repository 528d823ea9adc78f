// Un membre demande à payer en ligne : le serveur calcule le montant, et ouvre un seul paiement par objet.
import type { PaiementOuvert } from '../../commun/regles/argent/actions.ts';
import { libellePaiement } from '../../commun/regles/argent/decisions-paiement.ts';
import { dateIso, idAleatoire } from '../../commun/regles/argent/ecritures.ts';
import { lireMontant } from '../../commun/regles/argent/montants.ts';
import {
  erreurMontantEnLigne,
  evenementNonPasse,
  MOYEN_OM_LIEN,
  MOYEN_WAVE_LIEN,
  moisChoisisDansLOrdre,
  moyensEnLigne,
} from '../../commun/regles/argent/moyens-paiement.ts';
import { avecId, HEURE_SERVEUR, type OperationEcriture } from '../../commun/regles/documents.ts';
import type { Groupe } from '../../commun/regles/enregistrements.ts';
import { debutAnneeDe, exerciceCourant, MOIS } from '../../commun/regles/mois/mois.ts';
import { moisEnClair } from '../../commun/regles/tontine/mois-tontine.ts';
import { tontineDuGroupe, versementsParTour } from '../../commun/regles/tontine/versements.ts';
import { estFerme, lireGroupe, personnesDuGroupe } from '../annuaire.ts';
import { connecte, type Appel } from '../fonction.ts';
import { parmi, unEntier, unId, uneListe, unMois, unMontant, unTexte } from '../formes.ts';
import { lireChamps, texte } from '../lecture.ts';
import { illisible, interdit, Refus } from '../refus.ts';
import { lireTontine } from '../tontine/geste.ts';
import { compteWaveOuvert, comptesDe } from './comptes.ts';
import { adresseGuichet } from './guichet.ts';
import { deja, moisDeja, moisEnregistres, type PaiementGarde } from './livres.ts';

const refuser = (message: string) => new Refus(409, 'paiement', message);

interface Payeur {
  uid: string;
  groupe: Groupe;
  maintenant: Date;
}

type Objet = Partial<PaiementGarde> & { type: string; montant: number };

const unMoyen = unTexte(20, 1);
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
    if (annee !== exerciceCourant(maintenant, debut)) {
      throw refuser('Seuls les mois de l’année en cours se paient en ligne.');
    }
    const fiche = personnesDuGroupe(appel.magasin, groupe).find(({ id }) => id === uid);
    const mensuel = lireMontant(fiche?.montants?.[groupeId] ?? fiche?.montant);
    if (mensuel <= 0)
      throw refuser('Votre montant mensuel n’est pas fixé : voyez votre trésorier.');
    const payes = moisEnregistres(appel.magasin, { groupeId, membreId: uid }, annee, debut);
    const dejaPayes = choisis.filter((m) => payes.has(m));
    if (dejaPayes.length) throw deja(`${moisDeja(dejaPayes)}.`);
    return { type: 'cotisation', annee, mois: choisis, montant: mensuel * choisis.length };
  });
}

export function payerEvenement(appel: Appel): PaiementOuvert {
  const { groupeId, evenementId, montant, moyen } = lireChamps(appel.corps, {
    groupeId: unId,
    evenementId: unId,
    montant: unMontant,
    moyen: unMoyen,
  });
  return ouvrir(appel, groupeId, moyen, ({ maintenant }) => {
    const erreur = erreurMontantEnLigne(montant);
    if (erreur) throw refuser(erreur);
    const evenement = appel.magasin.champs('evenements', evenementId);
    if (evenement?.['groupeId'] !== groupeId) throw refuser('Cet événement n’existe plus.');
    if (!evenementNonPasse(evenement, dateIso(maintenant))) {
      throw refuser('Événement passé : plus de versement en ligne.');
    }
    const evenementNom = texte(evenement, 'nom');
    return { type: 'evenement', evenementId, evenementNom, montant };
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
    if (!choisis.length || choisis.length !== new Set(mois).size) {
      throw illisible('Choisissez des mois de ce cycle.');
    }
    const clos = choisis.filter((part) => part.paye || part.remis).map((p) => moisEnClair(p.mois));
    if (clos.length) throw deja(`${moisDeja(clos, 'réglé')}.`);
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
  const { magasin, horloge } = appel;
  return magasin.transaction(() => {
    const groupe = lireGroupe(magasin, groupeId);
    if (estFerme(groupe)) throw refuser('Ce groupe est en lecture seule.');
    if (!moyensEnLigne(groupe).includes(moyen)) {
      throw refuser('Votre groupe ne propose pas ce moyen de paiement.');
    }
    const maintenant = new Date(horloge.maintenant());
    const objet = decrire({ uid: qui.uid, groupe, maintenant });
    const remplaces = liberer(magasin, qui.uid, { ...objet, groupeId });
    const { fournisseur, ...ou } = destination(appel, groupe, moyen);
    const id = idAleatoire();
    const data = {
      ...objet,
      groupeId,
      moyen,
      fournisseur,
      membreId: qui.uid,
      membreNom: qui.nom,
      statut: 'en_attente',
      libelle: libellePaiement(objet),
      creeLe: HEURE_SERVEUR,
      ...(ou.compte && { compte: ou.compte }),
    };
    const creation = { collection: 'paiements', id, type: 'set', creer: true, data } as const;
    magasin.ecrire([...remplaces, creation]);
    const url = adresseGuichet(magasin, id);
    if (!ou.attente) return { url };
    const { wave, om } = ou;
    const reponse = { attente: true, paiementId: id, montant: objet.montant };
    return { ...reponse, url: om && !om.lien ? '' : url, ...(wave && { wave }), ...(om && { om }) };
  });
}

interface Destination {
  fournisseur: string;
  attente?: boolean;
  compte?: string;
  wave?: { titulaire: string; numero: string };
  om?: { titulaire: string; numero: string; lien: string };
}

/** Un compte du groupe, qu'un responsable vérifie ; sinon une passerelle, qui confirme d'elle-même. */
function destination({ magasin, horloge }: Appel, groupe: Groupe, moyen: string): Destination {
  if (moyen === MOYEN_WAVE_LIEN) {
    const compte = compteWaveOuvert(magasin, groupe, horloge.maintenant());
    if (!compte) throw refuser('Votre groupe n’a plus de compte Wave ouvert.');
    const { id, titulaire, numero } = compte;
    return { fournisseur: moyen, attente: true, compte: id, wave: { titulaire, numero } };
  }
  if (moyen === MOYEN_OM_LIEN) {
    const { om } = comptesDe(magasin, groupe);
    if (!om || om.actif === false) throw refuser('Votre groupe n’a plus de numéro Orange Money.');
    const { titulaire, numero, lien } = om;
    return { fournisseur: moyen, attente: true, om: { titulaire, numero, lien } };
  }
  return { fournisseur: moyen === 'paypal' ? 'paypal' : 'paytech' };
}

/**
 * Deux paiements ne règlent pas la même chose : celui dont la preuve est jointe garde ses mois, celui
 * qui n'en a pas laisse sa place.
 */
function liberer(magasin: Appel['magasin'], uid: string, objet: Objet): OperationEcriture[] {
  const enAttente = magasin
    .chercher({
      collection: 'paiements',
      filtres: [
        ['membreId', '==', uid],
        ['statut', '==', 'en_attente'],
      ],
    })
    .map((d) => avecId<PaiementGarde>(d));
  // Les responsables les vérifient un par un.
  if (enAttente.length >= MAX_EN_ATTENTE) {
    throw refuser('Trop de vos paiements attendent déjà : voyez votre trésorier.');
  }
  const concurrents = enAttente.filter((paiement) => memeObjet(paiement, objet));
  const gardes = concurrents.filter(({ preuve }) => preuve);
  if (gardes.length && objet.type !== 'evenement') {
    const mois = (objet.mois ?? []).filter((m) => gardes.some((g) => g.mois?.includes(m)));
    const noms = objet.type === 'tontine' ? mois.map((cle) => moisEnClair(cle)) : mois;
    throw deja(`${noms.join(', ')} : paiement en cours de vérification.`);
  }
  return concurrents
    .filter(({ preuve }) => !preuve)
    .map(({ id }) => ({
      collection: 'paiements',
      id,
      type: 'update',
      data: { statut: 'remplace' },
    }));
}

function memeObjet(ancien: PaiementGarde, nouveau: Objet): boolean {
  if (ancien.type !== nouveau.type || ancien.groupeId !== nouveau.groupeId) return false;
  // Deux sommes différentes pour un événement sont deux versements.
  if (nouveau.type === 'evenement') {
    return ancien.evenementId === nouveau.evenementId && ancien.montant === nouveau.montant;
  }
  return (
    ancien.tontineId === nouveau.tontineId &&
    ancien.annee === nouveau.annee &&
    !!ancien.mois?.some((m) => nouveau.mois?.includes(m))
  );
}
