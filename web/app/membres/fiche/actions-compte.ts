/*
 * Ce qui change la place d'un membre dans le groupe, pour sa fiche et pour les listes. Une action se prépare
 * avec sa question, et se fait à la réponse : refaite après une réponse perdue, elle ne se raconte qu'une fois.
 *
 *   confirmation.set({ ...texteNominationAdmin(membre), ok: nommerAdmin(e, membre) });
 */
import { aRefuse } from '@commun/donnees/cle-envoi';
import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import type { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import type { DemandeConfirmation } from '@commun/kit/confirmation';
import { formatMontant, lireMontant } from '@commun/regles/argent/montants';
import type { DonneesDe, Ecriture } from '@commun/regles/collections';
import { EFFACER_CHAMP } from '@commun/regles/documents';
import type { DemandeMontant, Membre } from '@commun/regles/enregistrements';
import { rendreMessageAuto } from '@commun/regles/messages/messages-auto';
import { dateIso } from '@commun/regles/mois/mois';
import { adresseInterne, identifiantConnexion, lireEmail } from '@commun/regles/personnes/identite';
import {
  type Profil,
  commissionsDuMembre,
  demandeMontantDe,
  gereCommeMembre,
  libelleDuProfil,
} from '@commun/regles/personnes/membres';
import { contactsOuvrants } from '@commun/regles/personnes/nomination';
import { nomComplet } from '@commun/regles/personnes/noms';
import { indicatifDe, numeroComplet } from '@commun/regles/personnes/telephone';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';

type Question = Omit<DemandeConfirmation, 'ok'>;
type Action = () => Promise<void>;

const modifier = (id: string, data: DonneesDe<'members'>): Ecriture => ({
  collection: 'members',
  id,
  type: 'update',
  data,
});

/** Dans le journal de son groupe, même si un autre s'est ouvert pendant l'action. */
const groupeDe = ({ groupeId }: Membre) => (groupeId ? { groupeId } : {});
export const cibleDe = (membre: Membre) => ({
  cible: { id: membre.id, nom: nomComplet(membre) },
  ...groupeDe(membre),
});

/** De quoi écrire l'action, que le journal raconte par « Nom suite ». */
const ecritureDe = (e: EspaceGestion, membre: Membre, suite: string) =>
  e.ecritureNotee('modification', `${nomComplet(membre)} ${suite}`, cibleDe(membre));

/** Réactive un membre (ou accepte son inscription), ou le désactive. */
export function changerEtatMembre(
  serveur: FonctionsServeur,
  e: EspaceGestion,
  membre: Membre,
  reactiver: boolean,
): Action {
  const { id } = membre;
  if (!reactiver) {
    const ecrire = ecritureDe(e, membre, 'désactivé');
    return () => ecrire([modifier(id, { actif: false, desactiveLe: dateIso() })]);
  }
  return async () => {
    const recu = await serveur.agir('compte', 'reactiver', { uid: id });
    if (!recu.ok) throw new ErreurApi('reactivation', recu.erreur || 'Réactivation impossible');
    // Une inscription acceptée se lit dans la liste des membres.
    if (recu.auJournal || recu.adhesion) return;
    const mdp = recu.motDePasseParDefaut ? ' (mot de passe par défaut du groupe)' : '';
    e.journaliser('modification', `${nomComplet(membre)} réactivé${mdp}`, cibleDe(membre));
  };
}

/** Sa fiche et ses versements restent ; son compte, son numéro et ses commissions, non. */
export function supprimerDefinitivement(
  k: ClientDonnees,
  e: EspaceGestion,
  membre: Membre,
): Action {
  const { id } = membre;
  const texte = `Membre « ${nomComplet(membre)} » supprimé définitivement`;
  const ecrire = e.ecritureNotee('suppression', texte, groupeDe(membre));
  return async () => {
    void k.revoquerSessions(id, 'desactive');
    const aujourdhui = dateIso();
    const data = {
      supprime: true,
      supprimeLe: aujourdhui,
      actif: false,
      desactiveLe: membre.desactiveLe || aujourdhui,
      tel: '',
      photo: null,
      commissions: [],
      profil: 'membre',
    };
    await ecrire([modifier(id, data)]);
    // Il n'en a d'habitude pas : celui de départ est au groupe.
    await e.ecrire([{ collection: 'motsDePasse', id, type: 'delete' }]).catch(() => undefined);
  };
}

/** `contactConfirme` : le numéro ou l'adresse par où entrera celui qui monte. */
export function changerProfil(
  e: EspaceGestion,
  membre: Membre,
  profil: Profil,
  contactConfirme?: string,
): Action {
  const texte = `Profil de ${nomComplet(membre)} : ${libelleDuProfil(profil)}`;
  const ecrire = e.ecritureNotee('modification', texte, cibleDe(membre));
  return () =>
    ecrire([modifier(membre.id, { profil, ...(contactConfirme && { contactConfirme }) })]);
}

// ——— Administrateurs

/** La question est restée ouverte : ce qui fut corrigé entre-temps compte aussi. */
const telleQueMaintenant = (choisi: Membre, fiches: readonly Membre[] = []): Membre =>
  fiches.find(({ id, profil }) => id === choisi.id && profil === choisi.profil) ?? choisi;

/** Sur un serveur où il garde son compte tel qu'il est. */
export const texteNominationAdmin = (membre: Membre): Question => ({
  titre: `Nommer ${nomComplet(membre)} administrateur ?`,
  texte:
    'Il aura accès à tout : page Compte, mots de passe, profils, groupes, suppression du groupe. Il se connecte avec le même numéro (ou e-mail) et le même mot de passe. Son compte administrateur sera protégé.',
  bouton: 'Nommer administrateur',
});

export function texteRetraitAdmin(admin: Membre, profil: Profil, tontine: boolean): Question {
  // Encore responsable, il n'entre pas par le numéro que sa nomination a écarté.
  const simple = gereCommeMembre(profil, tontine);
  const verifier = (simple ? numeroComplet(admin) : contactsOuvrants(admin).numero)
    ? 'Vérifiez son numéro sur sa fiche, puis envoyez-lui le lien'
    : 'Vérifiez son e-mail sur sa fiche, puis envoyez-la-lui';
  const garde =
    admin.mdpProvisoire === true
      ? `il n'est pas encore entré. ${verifier} pour choisir son mot de passe. Il`
      : 'il garde son numéro (ou son e-mail) et son mot de passe, mais';
  return {
    titre: `Retirer le rôle d'administrateur à ${nomComplet(admin)} ?`,
    texte: `Il devient ${libelleDuProfil(profil).toLowerCase()} : ${garde} perd l'accès complet (page Compte, mots de passe, profils, suppression).`,
    bouton: 'Retirer le rôle',
    danger: true,
  };
}

export function nommerAdmin(e: EspaceGestion, choisi: Membre, contactConfirme?: string): Action {
  const ecrire = ecritureDe(e, choisi, 'nommé administrateur');
  return () => {
    const membre = telleQueMaintenant(choisi, e.membresTous());
    const data = ficheAdmin(e, membre);
    return ecrire([
      { collection: 'admins', id: membre.id, type: 'set', creer: true, data },
      modifier(membre.id, { profil: 'admin', ...(contactConfirme && { contactConfirme }) }),
    ]);
  };
}

function ficheAdmin(e: EspaceGestion, membre: Membre): DonneesDe<'admins'> {
  const { id, mdpMajLe } = membre;
  const matricule = String(membre.matricule ?? '');
  const { clientUid } = e.profil() ?? {};
  const { email } = lireEmail(membre.email);
  return {
    adminId: matricule,
    matricule,
    identifiant: identifiantConnexion(membre),
    prenom: membre.prenom ?? '',
    nom: membre.nom ?? '',
    ...(clientUid && { clientUid }),
    montant: Number(membre.montant) || 0,
    anciennete: Number(membre.anciennete) || 0,
    tel: membre.tel ?? '',
    indicatif: indicatifDe(membre),
    role: 'Administrateur',
    commissions: commissionsDuMembre(membre),
    lies: (membre.lies ?? []).map(String),
    groupeId: membre.groupeId ?? null,
    promuPar: e.uid,
    promuLe: dateIso(),
    emailAuth: membre.emailAuth || adresseInterne(matricule || id),
    ...(email && { email }),
    ...(mdpMajLe && { mdpMajLe }),
  };
}

/** `choisi` : sa fiche telle que le groupe la montre. */
export function retirerAdmin(e: EspaceGestion, choisi: Membre, profil: Profil): Action {
  const suite = `n'est plus administrateur (profil ${libelleDuProfil(profil)})`;
  const ecrire = ecritureDe(e, choisi, suite);
  return async () => {
    const admin = telleQueMaintenant(choisi, e.membres());
    const fiche = modifier(admin.id, ficheRendue(e, admin, profil));
    await ecrire([{ collection: 'admins', id: admin.id, type: 'delete' }, fiche]);
  };
}

/** Ce que sa fiche de membre reprend de celle d'administrateur. */
function ficheRendue(e: EspaceGestion, admin: Membre, profil: Profil): DonneesDe<'members'> {
  const { id, prenom, nom, matricule, tel } = admin;
  const membres = dejaLa(e.membresTous());
  if (!estConnue(e.listes.membresTous)) {
    throw new ErreurApi('liste-absente', 'La liste des membres manque : réessayez dans un instant');
  }
  if (!membres.some((m) => m.id === id)) {
    throw new ErreurApi(
      'introuvable',
      "Cet administrateur n'a pas de fiche de membre dans ce groupe : il ne peut pas y changer de profil.",
    );
  }
  const { email } = lireEmail(admin.email);
  const montant = Number(admin.montant ?? NaN);
  const anciennete = Number(admin.anciennete ?? NaN);
  // Sa fiche d'administrateur va d'un groupe à l'autre : ne rendre que ce qui est à celui-ci.
  const { docs, erreur } = e.listes.commissions;
  const duGroupe = erreur() ? undefined : docs();
  const dIci = new Set(duGroupe?.map((c) => c.id));
  const commissions = commissionsDuMembre(admin).filter((c) => dIci.has(c.commissionId));
  const lies = admin.lies?.map(String).filter((lie) => membres.some((m) => m.id === lie));
  return {
    profil,
    ...(prenom !== undefined && { prenom }),
    ...(nom !== undefined && { nom }),
    ...(matricule !== undefined && { matricule }),
    // Nommé autrefois, il a pu n'y garder que son adresse : son numéro reste sur sa fiche de membre.
    ...(tel && { tel, indicatif: indicatifDe(admin) }),
    ...(montant >= 0 && { montant }),
    ...(anciennete >= 0 && { anciennete }),
    ...(email && { email }),
    // Sans la liste du groupe, toutes passeraient pour celles d'un autre : sa fiche garde les siennes.
    ...(duGroupe && { commissions, commissionId: null, roleCommission: null }),
    ...(lies && { lies }),
  };
}

// ——— Montant mensuel

/** Répond à sa demande d'un autre montant mensuel, telle que `membre` la porte. */
export function deciderDemandeMontant(
  e: EspaceGestion,
  membre: Membre,
  demande: Required<DemandeMontant>,
  valider: boolean,
): Action {
  const [ancien, nouveau] = [demande.ancien, demande.montant].map((m) => formatMontant(m));
  const texte = `Demande de cotisation mensuelle de ${nomComplet(membre)} ${valider ? 'validée' : 'rejetée'} : ${ancien} → ${nouveau}`;
  const ecrire = e.ecritureNotee('validation', texte, cibleDe(membre));
  const type = valider ? 'validation' : 'rejet';
  const valeurs = { ancien, nouveau, tresorier: e.nomTresorier() };
  const avis = e.avisMembre(
    membre,
    type,
    rendreMessageAuto(type, membre, e.groupeTextes(), valeurs),
  );
  let sansReponse = false;
  return async () => {
    const fiche = e.membresTous()?.find(({ id }) => id === membre.id);
    const actuelle = demandeMontantDe(fiche);
    // Partie sans réponse, la décision a pu l'enlever elle-même : la fiche le montre.
    const prise = sansReponse && valider === (lireMontant(fiche?.montant) === demande.montant);
    if (actuelle ? actuelle.montant !== demande.montant : fiche && !prise) {
      throw new ErreurApi('demande-changee', 'Cette demande vient de changer : relisez-la');
    }
    const data = {
      demandeMontant: EFFACER_CHAMP,
      ...(valider && { montant: demande.montant }),
    };
    try {
      await ecrire([modifier(membre.id, data), ...avis.ops]);
    } catch (cause) {
      sansReponse ||= !aRefuse(cause);
      throw cause;
    }
    avis.alerter();
  };
}
