// Les groupes d'une même personne : un compte par groupe, reliés entre eux.
import { aVerifierPar } from '../../commun/regles/argent/paiements-suivis.ts';
import { avecId, EFFACER_CHAMP, type Champs, type Filtre } from '../../commun/regles/documents.ts';
import type { Membre, Paiement } from '../../commun/regles/enregistrements.ts';
import { libelleDuProfil } from '../../commun/regles/personnes/membres.ts';
import { telAffiche } from '../../commun/regles/personnes/telephone.ts';
import { estArchive, lireGroupe } from '../annuaire.ts';
import { Appelant } from '../appelant.ts';
import { envoyerCodes, verifierCode } from '../codes-envoyes.ts';
import { refusDEntrer } from '../connexion.ts';
import {
  aucunCompte,
  canalDe,
  dejaProuve,
  dejaRelie,
  estRelie,
  exigerEncoreOuvrant,
  prouver,
  trouverAilleurs,
} from '../espace/ailleurs.ts';
import {
  choisirPrincipal,
  comptesDe,
  lireLiensFinis,
  lirePrincipal,
  oublierLiensFinis,
} from '../espace/personne.ts';
import { exigerMdpChoisi, rejoindreParMdp, rejoindreParPreuve } from '../espace/rejoindre.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { noterContact } from '../mdp/contacts.ts';
import { lirePersonne } from '../mdp/retrouver.ts';
import { interdit, Refus } from '../refus.ts';
import { connecte, parAction, type Appel } from '../fonction.ts';

/**
 * The `action` of the body picks the entry to run. Each one passes through `connecte`, directly or
 * by way of `exigerSien` or `exigerDesactive`, before it touches the store; a new action needs the
 * same.
 */
export const espace = parAction({
  lister(appel) {
    const { magasin, comptes } = appel;
    const moi = connecte(appel);
    const liensFinis = lireLiensFinis(magasin, moi.uid);
    // One entry per account and open group: an account in two groups gives two entries with the
    // same uid, and a deleted account gives none.
    const groupes = comptes.delaPersonne(moi.uid).flatMap(({ uid, personne }) => {
      const qui = uid === moi.uid ? moi : Appelant.titulaire(magasin, uid);
      if (qui.fiche['supprime'] === true) return [];
      return groupesOuverts(magasin, qui).map((groupeId) => {
        const groupe = magasin.champs('groupes', groupeId) ?? {};
        return {
          uid,
          groupeId,
          groupeNom: texte(groupe, 'nom'),
          logo: groupe['logo'] ?? null,
          accent: texte(groupe, 'accent'),
          code: texte(groupe, 'code'),
          role: qui.role,
          roleNom: libelleDuProfil(qui.role),
          etat: etatDans(qui.fiche),
          rejoint: uid !== personne,
          ici: uid === moi.uid,
          wavesAVerifier: paiementsAVerifier(magasin, qui, groupeId),
        };
      });
    });
    const principal = lirePrincipal(appel, moi.uid);
    // The `liensFinis` key is present when there is something to announce and absent otherwise.
    // Reading it here does not clear it.
    return { groupes, principal, ...(liensFinis && { liensFinis }) };
  },

  /** Tant que l'application n'a pas dit l'avoir montré, la réponse a pu se perdre. */
  'liens-lus'(appel) {
    oublierLiensFinis(appel.magasin, [connecte(appel).uid]);
  },

  basculer(appel) {
    const { magasin, comptes, corps } = appel;
    // Ownership comes first, so asking for someone else's account gets the same refusal whatever
    // its state.
    const uid = exigerSien(appel, texte(corps, 'uid'));
    const refus = refusDEntrer(comptes, lirePersonne(magasin, uid).fiche);
    if (refus) throw refus;
    // An account in several groups opens on the first one that is not archived; with none left,
    // there is nothing to open.
    const [groupeId] = groupesOuverts(magasin, Appelant.titulaire(magasin, uid));
    if (!groupeId) throw new Refus(403, 'groupe-archive', 'Ce groupe a été supprimé');
    return comptes.ouvrir(uid, groupeId, connecte(appel));
  },

  principal(appel) {
    const { magasin, corps } = appel;
    const [uid, groupeId] = [exigerSien(appel, texte(corps, 'uid')), texte(corps, 'groupeId')];
    // Owning the account is not enough: it must also belong to the group, or the person could
    // choose a pair that leads nowhere.
    if (!Appelant.titulaire(magasin, uid).estDe(groupeId))
      throw interdit('Ce groupe n’est pas l’un des vôtres');
    choisirPrincipal(appel, { uid, groupeId });
    return { principal: { uid, groupeId } };
  },

  retirer(appel) {
    const moi = connecte(appel);
    const uid = exigerSien(appel, texte(appel.corps, 'uid'));
    // `moi.uid` is the side that keeps its session and its other links, so the account to separate
    // has to be a different one.
    if (uid === moi.uid) throw interdit('Ouvrez d’abord un autre de vos groupes');
    appel.comptes.separer(uid, moi.uid);
  },

  // ——— Désactivé, le membre demande à revenir, ou part pour de bon

  'demande-reactivation'(appel) {
    const { uid, fiche } = exigerDesactive(appel);
    // Déjà demandé : les responsables voient depuis quand il attend.
    if (fiche['demandeReactivation']) return;
    ecrireFiche(appel, uid, { demandeReactivation: { le: appel.horloge.maintenant() } });
  },

  quitter(appel) {
    const { uid, s, fiche } = exigerDesactive(appel);
    // A repeated call ends here as a success, with no second write and no second closing of
    // sessions.
    if (fiche['quitte'] === true) return;
    // The pending request is erased in the same write, so no one who has left still appears to be
    // waiting for an answer.
    ecrireFiche(appel, uid, { quitte: true, demandeReactivation: EFFACER_CHAMP });
    // Cet appareil-ci se déconnecte de lui-même, une fois la réponse reçue.
    const fin = { code: 'auth/user-disabled', motif: 'desactivation' } as const;
    appel.comptes.fermer({ uid, sauf: s, ...fin });
  },

  // ——— Relier le compte que la personne a dans un autre groupe

  'rejoindre-situer'(appel) {
    const moi = connecte(appel);
    const ailleurs = trouverAilleurs(appel, moi.uid);
    // Finding nobody is an ordinary answer here, whereas `rejoindre-chercher` throws, having no
    // one to send a code to.
    if (!ailleurs) return { trouve: false };
    const { groupe, par, personnes } = ailleurs;
    refuserLeSien(appel, moi, personnes[0]);
    // True means that the password of the other group must be given; false means that the caller
    // has already proven the contact and their own password will do.
    const mdp = !dejaProuve(appel, moi, personnes[0]);
    return { trouve: true, par, groupeNom: groupe.nom ?? '', mdp };
  },

  async 'rejoindre-chercher'(appel) {
    const moi = connecte(appel);
    const ailleurs = trouverAilleurs(appel, moi.uid);
    if (!ailleurs) throw aucunCompte();
    const { groupe, personnes } = ailleurs;
    const [cible] = personnes;
    refuserLeSien(appel, moi, cible);
    // An account that already has linked ones cannot be taken by code, as it would bring them
    // along; the password route in `rejoindre` stays open.
    if (estRelie(appel, cible)) throw dejaRelie();
    const { canal, a, vers } = canalDe(cible, texte(appel.corps, 'par'));
    // Kept with the code and handed back by `verifierCode`, so the second step does not let the
    // client name the account to link.
    const donnees = { uid: cible.id, groupeId: groupe.id, contact: a };
    const pour = 'pour relier vos groupes';
    const ref = await envoyerCodes(appel, usage(moi), pour, [{ canal, a, donnees }]);
    return { ref, canal, vers, groupeNom: groupe.nom ?? '' };
  },

  async 'rejoindre-verifier'(appel) {
    const moi = connecte(appel);
    const { magasin, corps } = appel;
    const recu = await verifierCode(appel, usage(moi), texte(corps, 'ref'), texte(corps, 'code'));
    const uid = texte(recu, 'uid');
    // The right code proves that the caller holds this contact. It is noted before the target is
    // checked, so the proof is kept even if the target no longer fits.
    noterContact(magasin, moi.uid, texte(recu, 'contact'));
    const groupe = magasin.champs('groupes', texte(recu, 'groupeId')) ?? {};
    const { fiche } = lirePersonne(magasin, uid);
    // The card may have changed between sending the code and typing it, so it is read afresh and
    // compared with the contact that received the code.
    exigerEncoreOuvrant(fiche, texte(recu, 'contact'));
    const { matricule = '', prenom = '', nom = '', email = '' } = fiche;
    const resume = {
      groupeNom: texte(groupe, 'nom'),
      groupeCode: texte(groupe, 'code'),
      matricule,
      prenom,
      nom,
      tel: telAffiche(fiche),
      email,
      role: libelleDuProfil(Appelant.titulaire(magasin, uid).role),
    };
    // The proof ties this caller to this account, and carries the result of the code over to
    // `rejoindre`.
    return { preuve: prouver(appel, moi, uid), resume };
  },

  rejoindre(appel) {
    const moi = connecte(appel);
    // Placed before the two routes split, so that both are subject to it.
    exigerMdpChoisi(appel, moi);
    // A proof takes precedence: if the body holds both `preuve` and `mdp`, the proof route runs.
    return texte(appel.corps, 'preuve')
      ? rejoindreParPreuve(appel, moi)
      : rejoindreParMdp(appel, moi);
  },
});

/** Un code ne vaut que pour la personne qui l'a demandé. */
const usage = ({ uid }: Appelant): string => `relier/${uid}`;

/**
 * Archived groups stay in the account's own set and are filtered on each read, for `lister` and
 * `basculer` alike.
 */
const groupesOuverts = (magasin: Magasin, qui: Appelant): string[] =>
  [...qui.groupes].filter((id) => !estArchive(lireGroupe(magasin, id)));

/**
 * `quitte` is tested first because a member who left is also inactive; the other order would show
 * them as merely deactivated. A missing `actif` counts as active.
 */
const etatDans = (fiche: Champs) =>
  fiche['quitte'] === true ? 'quitte' : fiche['actif'] === false ? 'desactive' : '';

/** Un des comptes de la personne connectée. */
function exigerSien(appel: Appel, uid: string): string {
  const moi = connecte(appel);
  // The caller's own account is part of this list, so it passes; `retirer` has to exclude it
  // separately.
  const siens = appel.comptes.delaPersonne(moi.uid);
  if (siens.some((compte) => compte.uid === uid)) return uid;
  throw interdit('Ce compte n’est pas relié au vôtre');
}

/** Un membre que son groupe a désactivé. */
function exigerDesactive(appel: Appel): Appelant {
  const moi = connecte(appel);
  // An admin is refused whatever their card says, and a card without `actif` counts as active.
  if (moi.role === 'admin' || moi.fiche['actif'] !== false)
    throw interdit('Votre compte est actif dans ce groupe');
  return moi;
}

const ecrireFiche = ({ magasin }: Appel, id: string, data: Champs) =>
  magasin.ecrire([{ collection: 'members', id, type: 'update', data }]);

function refuserLeSien(appel: Appel, moi: Appelant, { id }: Membre): void {
  if (!comptesDe(appel, moi.uid).has(id)) return;
  const message = 'Ce groupe est déjà parmi les vôtres : ouvrez-le depuis le Menu.';
  throw new Refus(409, 'deja-relie', message);
}

/** Paiements par lien qu'un responsable doit encore vérifier. */
function paiementsAVerifier(magasin: Magasin, qui: Appelant, groupeId: string): number {
  // Someone who manages nothing gets 0 without a search of the payments.
  if (!qui.gere) return 0;
  const filtres: Filtre[] = [
    ['groupeId', '==', groupeId],
    ['statut', '==', 'en_attente'],
  ];
  // The search narrows by group and status, then `aVerifierPar` decides for this person. With two
  // waiting payments, one of them the treasurer's own, the treasurer counts 1 and the admin 2.
  return magasin
    .chercher({ collection: 'paiements', filtres })
    .filter((paiement) => aVerifierPar(avecId<Paiement>(paiement), qui)).length;
}
