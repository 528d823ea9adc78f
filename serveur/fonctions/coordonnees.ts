// L'adresse et le numéro d'une personne ouvrent son compte : un responsable les propose, elle confirme.
import { EFFACER_CHAMP, type Champs } from '../../commun/regles/documents.ts';
import type { ContactEnAttente } from '../../commun/regles/enregistrements.ts';
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import {
  changementsEnAttente,
  texteDemandeTitulaire,
  valeurActuelle,
} from '../../commun/regles/personnes/coordonnees.ts';
import { lireEmail } from '../../commun/regles/personnes/identite.ts';
import { libelleDuProfil } from '../../commun/regles/personnes/membres.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { erreurTelephone, telEtIndicatif } from '../../commun/regles/personnes/telephone.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { Appelant } from '../appelant.ts';
import { prevenir } from '../avis.ts';
import {
  CHAMPS_ATTENTE as CHAMPS,
  COLLECTION_CHANGEMENTS as COLLECTION,
  oublierChangement,
} from '../changements-contact.ts';
import { unId, unTexte } from '../formes.ts';
import { noterAuJournal } from '../journal.ts';
import { lireChamps } from '../lecture.ts';
import { lirePersonne } from '../mdp/retrouver.ts';
import { interdit, Refus } from '../refus.ts';
import { reprendreNumero } from '../nomination.ts';
import { administrateurDe, connecte, gerantDe, parAction, type Appel } from '../fonction.ts';

/**
 * Time the person has to answer, counted from the proposal. `annuler` doesn't look at it, so a
 * manager can still withdraw an expired change.
 */
const VIE_MS = JOUR_MS;

/**
 * Names the kind of change; `CHAMPS` maps it to the record field that holds the pending one, for
 * instance `tel` to `telAttente`.
 */
type Champ = keyof typeof CHAMPS;
const DU_MEMBRE = { uid: unId, groupeId: unId };

/**
 * A proposal is stored twice under one id: in full on the person's record, and as a small entry
 * saying whose record and which kind. Answers carry only that id, go through `changementDe` to
 * find the record, and end in `clore`.
 */
export const coordonnees = parAction({
  'proposer-email'(appel) {
    const recu = lireChamps(appel.corps, { ...DU_MEMBRE, email: unTexte(190) });
    const { email, erreur } = lireEmail(recu.email);
    if (erreur) throw new Refus(400, 'saisie', erreur);
    proposer(appel, recu, 'email', { email });
  },

  'proposer-tel'(appel) {
    const { tel, indicatif, ...recu } = lireNumero(appel);
    // An empty number skips the format check, because proposing one is how a number gets removed.
    const erreur = tel && erreurTelephone(tel, indicatif);
    if (erreur) throw new Refus(400, 'saisie', erreur);
    proposer(appel, recu, 'tel', { tel, indicatif });
  },

  /** Celui qui tient l'ancien numéro est entré : ce n'est pas à lui de dire oui au nouveau, ni d'avoir dit non. */
  'reprendre-numero'(appel) {
    const { uid, groupeId, ...numero } = lireNumero(appel);
    // No exemption for an empty number here, unlike in `proposer-tel`: this action needs a number
    // to hand the account to.
    const erreur = erreurTelephone(numero.tel, numero.indicatif);
    if (erreur) throw new Refus(400, 'saisie', erreur);
    const { magasin } = appel;
    magasin.transaction(() => {
      const qui = administrateurDe(appel, groupeId);
      // `groupeId` comes from the request and only establishes the caller's role; `administre` is
      // what ties that role to this person.
      if (uid === qui.uid || !qui.administre(uid)) throw interdit();
      if (magasin.lire('admins', uid).exists) {
        const message = 'C’est un administrateur : retirez-lui d’abord son rôle, puis recommencez.';
        throw new Refus(409, 'administrateur', message);
      }
      // A falsy result ends the action quietly: no journal line, and no refusal either.
      if (!reprendreNumero(appel, uid, numero)) return;
      const { fiche } = lirePersonne(magasin, uid);
      const nom = nomComplet(fiche);
      const texte = `Compte de ${nom} rendu par son nouveau numéro : l’ancien n’était pas à lui`;
      // The journal line goes to the group on the person's record, not to the one received in the
      // request.
      const ou = { groupeId: fiche.groupeId, cible: { id: uid, nom } };
      noterAuJournal(appel, qui, { type: 'modification', texte, ...ou });
    });
  },

  annuler(appel) {
    const { uid, champ } = changementDe(appel);
    const qui = connecte(appel);
    // Judged by the right to propose, so any manager who could have made this proposal may
    // withdraw it. The person concerned is turned away here and uses `refuser` instead.
    if (!peutProposer(appel, qui, uid, champ)) throw interdit();
    clore(appel, uid, champ);
  },

  confirmer(appel) {
    const { uid, champ, attente } = leSien(appel);
    // A pending change holds only the fields of its own kind; the defaults stand in for the
    // others.
    const { email = '', tel = '', indicatif = '' } = attente;
    // Only the fields of this kind are written, so confirming an address can't blank the phone
    // number.
    clore(appel, uid, champ, champ === 'email' ? { email } : { tel, indicatif });
  },

  refuser(appel) {
    // An expired change is refused here too, before `clore` runs, so this call leaves it on the
    // record.
    const { uid, champ } = leSien(appel);
    clore(appel, uid, champ);
  },

  /** Écarté à sa nomination, ce numéro ou cette adresse est bien à elle : il ouvre de nouveau son compte. */
  reconnaitre(appel) {
    // The record comes from the session, not from the request: a person can only do this for
    // themselves.
    const { uid } = connecte(appel);
    const { collection } = lirePersonne(appel.magasin, uid);
    const data = { contactEcarte: EFFACER_CHAMP };
    appel.magasin.ecrire([{ collection, id: uid, type: 'update', data }]);
  },
});

/** De qui, et quel numéro ; vide, il se retire. */
function lireNumero({ corps }: Appel) {
  const recu = lireChamps(corps, { ...DU_MEMBRE, tel: unTexte(40), indicatif: unTexte(10) });
  // Spread last, so the normalised number and dialling code replace the raw ones just read.
  return { ...recu, ...telEtIndicatif(recu.tel, recu.indicatif) };
}

/** Qui pourrait écrire ce champ pour la personne, si elle n'avait pas à confirmer. */
function peutProposer({ magasin }: Appel, qui: Appelant, uid: string, champ: Champ): boolean {
  // Nobody proposes a change to their own details, since they would then be confirming themselves.
  if (!qui.gere || uid === qui.uid) return false;
  const { collection, fiche } = lirePersonne(magasin, uid);
  // For an administrator's record, `gereAdmin` alone decides, for the address and the number
  // alike.
  if (collection === 'admins') return qui.gereAdmin({ ...fiche });
  const sien = qui.estDe(fiche.groupeId) && fiche.supprime !== true;
  // For a member, any manager of the group may propose a number, but an address takes an
  // administrator.
  return sien && (champ === 'tel' || qui.role === 'admin');
}

/**
 * Checks the caller against the group, then against the person, and in one transaction replaces
 * any earlier change of the same kind and alerts the person. The current value stays in place
 * until `confirmer`.
 */
function proposer(
  appel: Appel,
  { uid, groupeId }: { uid: string; groupeId: string },
  champ: Champ,
  valeur: Pick<ContactEnAttente, 'email' | 'tel' | 'indicatif'>,
): void {
  const { magasin, horloge, adresse } = appel;
  const qui = gerantDe(appel, groupeId);
  if (!peutProposer(appel, qui, uid, champ)) throw interdit();
  const { collection, fiche } = lirePersonne(magasin, uid);
  // This one id goes on the record, names the lookup entry and ends up in the button's link; the
  // three must agree for an answer to be accepted.
  const [id, leMs] = [idAleatoire(), horloge.maintenant()];
  const par = { parNom: qui.nom, parRole: libelleDuProfil(qui.role) };
  const attente = { id, ...valeur, ...par, leMs, expireMs: leMs + VIE_MS };
  magasin.transaction(() => {
    // `fiche` was read before the write, so it still holds the previous change, whose lookup entry
    // has to go before the new one takes over the field.
    oublierChangement(appel.magasin, fiche[CHAMPS[champ]]);
    magasin.ecrire([
      { collection, id: uid, type: 'update', data: { [CHAMPS[champ]]: attente } },
      { collection: COLLECTION, id, type: 'set', data: { uid, champ } },
    ]);
    // The alert is worded from the change as the shared rules read it. If they return none, the
    // proposal stays stored but no alert is sent.
    const [changement] = changementsEnAttente({ [CHAMPS[champ]]: attente }, leMs);
    if (!changement) return;
    const { titre, texte } = texteDemandeTitulaire(changement, valeurActuelle(fiche, champ), leMs);
    prevenir(appel, groupeId, {
      a: [uid],
      titre,
      texte,
      // Seul ce bouton confirme : l'adresse ouverte autrement ne fait que poser la question.
      bouton: {
        action: 'confirmer',
        titre: 'Oui, je confirme',
        url: `${adresse}/?confirmer=${id}`,
      },
    });
  });
}

/**
 * `uid` and `champ` come from the lookup entry, `attente` from the person's record.
 */
interface Changement {
  uid: string;
  champ: Champ;
  attente: ContactEnAttente;
}

function changementDe({ magasin, corps }: Appel): Changement {
  const { id } = lireChamps(corps, { id: unId });
  const ou = magasin.champs(COLLECTION, id) as { uid: string; champ: Champ } | null;
  const attente = ou && lirePersonne(magasin, ou.uid).fiche[CHAMPS[ou.champ]];
  // The entry alone proves nothing: the record must still carry the same id. An unknown id, a
  // change already answered and one replaced by a newer proposal all stop here, and past this
  // point `ou` can't be null.
  if (attente?.id !== id) {
    throw new Refus(409, 'changement-clos', 'Cette demande n’attend plus de réponse');
  }
  return { ...ou!, attente };
}

/** Le changement qui attend l'appelant lui-même. */
function leSien(appel: Appel): Changement {
  const { uid } = connecte(appel);
  const changement = changementDe(appel);
  // Ownership is tested before expiry, so someone else gets a plain refusal and doesn't learn that
  // the change has expired.
  if (changement.uid !== uid) throw interdit();
  if (Number(changement.attente.expireMs) <= appel.horloge.maintenant()) {
    throw new Refus(410, 'changement-expire', 'Cette demande a expiré : rien n’a changé');
  }
  return changement;
}

/** Retire le changement de la fiche, et y écrit ce qu'il apportait s'il est accepté. */
function clore(appel: Appel, uid: string, champ: Champ, data: Champs = {}): void {
  // With `data` left empty, as for a refusal or a withdrawal, only the pending field is erased.
  const { collection, fiche } = lirePersonne(appel.magasin, uid);
  const attente = CHAMPS[champ];
  appel.magasin.transaction(() => {
    oublierChangement(appel.magasin, fiche[attente]);
    // The accepted value and the removal of the pending field go in a single update, so the record
    // never shows one without the other.
    const apres = { ...data, [attente]: EFFACER_CHAMP };
    appel.magasin.ecrire([{ collection, id: uid, type: 'update', data: apres }]);
  });
}
