/*
 * Ce qui change la place d'un membre dans le groupe, pour sa fiche et pour les listes. `w-confirmation`
 * pose la question, fait l'action et montre son échec ; refaite après une réponse perdue, elle finit.
 */
import { aRefuse } from '@commun/donnees/cle-envoi';
import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import type { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { DemandeConfirmation } from '@commun/kit/confirmation';
import { dateIso } from '@commun/regles/argent/ecritures';
import { formatMontant } from '@commun/regles/argent/montants';
import { type Champs, EFFACER_CHAMP, type OperationEcriture } from '@commun/regles/documents';
import type { Membre } from '@commun/regles/enregistrements';
import { rendreMessageAuto } from '@commun/regles/messages/messages-auto';
import { adresseInterne, identifiantConnexion, lireEmail } from '@commun/regles/personnes/identite';
import {
  type Profil,
  commissionsDuMembre,
  demandeMontantDe,
  libelleDuProfil,
} from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import { indicatifDe } from '@commun/regles/personnes/telephone';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';

type Question = Omit<DemandeConfirmation, 'ok'>;

const modifier = (id: string, data: Champs): OperationEcriture => ({
  collection: 'members',
  id,
  type: 'update',
  data,
});

/** Dans le journal de son groupe, même si un autre s'est ouvert pendant l'action. */
const groupeDe = ({ groupeId }: Membre) => (groupeId ? { groupeId } : {});
const cibleDe = (membre: Membre) => ({
  cible: { id: membre.id, nom: nomComplet(membre) },
  ...groupeDe(membre),
});

function noter(e: EspaceGestion, membre: Membre, suite: string): void {
  void e.journaliser('modification', `${nomComplet(membre)} ${suite}`, cibleDe(membre));
}

/** Réactive un membre (ou accepte son inscription), ou le désactive. */
export async function changerEtatMembre(
  serveur: FonctionsServeur,
  e: EspaceGestion,
  membre: Membre,
  reactiver: boolean,
): Promise<void> {
  if (!reactiver) {
    await e.ecrire([modifier(membre.id, { actif: false, desactiveLe: dateIso(new Date()) })]);
    noter(e, membre, 'désactivé');
    return;
  }
  const { id: uid } = membre;
  const { ok, erreur, adhesion, motDePasseParDefaut } = await serveur.agir('compte', 'reactiver', {
    uid,
  });
  if (!ok) throw new ErreurApi('reactivation', erreur || 'Réactivation impossible');
  if (adhesion) return;
  const mdp = motDePasseParDefaut ? ' (mot de passe par défaut du groupe)' : '';
  noter(e, membre, `réactivé${mdp}`);
}

/** Sa fiche et ses versements restent ; son compte, son numéro et ses commissions, non. */
export async function supprimerDefinitivement(
  k: ClientDonnees,
  e: EspaceGestion,
  membre: Membre,
): Promise<void> {
  const { id } = membre;
  void k.revoquerSessions(id, 'desactive');
  const aujourdhui = dateIso(new Date());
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
  await e.ecrire([modifier(id, data)]);
  // Il n'en a d'habitude pas : celui de départ est au groupe.
  await e.ecrire([{ collection: 'motsDePasse', id, type: 'delete' }]).catch(() => undefined);
  const texte = `Membre « ${nomComplet(membre)} » supprimé définitivement`;
  void e.journaliser('suppression', texte, groupeDe(membre));
}

export async function changerProfil(
  e: EspaceGestion,
  membre: Membre,
  profil: Profil,
): Promise<void> {
  await e.ecrire([modifier(membre.id, { profil })]);
  const texte = `Profil de ${nomComplet(membre)} : ${libelleDuProfil(profil)}`;
  void e.journaliser('modification', texte, cibleDe(membre));
}

// ——— Administrateurs

/** La question est restée ouverte : ce qui fut corrigé entre-temps compte aussi. */
const telleQueMaintenant = (choisi: Membre, fiches: readonly Membre[] = []): Membre =>
  fiches.find(({ id, profil }) => id === choisi.id && profil === choisi.profil) ?? choisi;

export const texteNominationAdmin = (membre: Membre): Question => ({
  titre: `Nommer ${nomComplet(membre)} administrateur ?`,
  texte:
    'Il aura accès à tout : page Compte, mots de passe, profils, groupes, suppression du groupe. Il se connecte avec le même numéro (ou e-mail) et le même mot de passe. Son compte administrateur sera protégé.',
  bouton: 'Nommer administrateur',
});

export const texteRetraitAdmin = (admin: Membre, profil: Profil): Question => ({
  titre: `Retirer le rôle d'administrateur à ${nomComplet(admin)} ?`,
  texte: `Il devient ${libelleDuProfil(profil).toLowerCase()} : il garde son numéro (ou son e-mail) et son mot de passe, mais perd l'accès complet (page Compte, mots de passe, profils, suppression).`,
  bouton: 'Retirer le rôle',
  danger: true,
});

export async function nommerAdmin(e: EspaceGestion, choisi: Membre): Promise<void> {
  const membre = telleQueMaintenant(choisi, e.membresTous());
  const { id, mdpMajLe } = membre;
  const matricule = String(membre.matricule ?? '');
  const { clientUid } = e.profil() ?? {};
  const { email } = lireEmail(membre.email);
  // Sans `mdpProvisoire` : un administrateur a toujours choisi son mot de passe, le serveur y veille.
  const data = {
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
    promuLe: dateIso(new Date()),
    emailAuth: membre.emailAuth || adresseInterne(matricule || id),
    ...(email && { email }),
    ...(mdpMajLe && { mdpMajLe }),
  };
  try {
    await e.ecrire([
      { collection: 'admins', id, type: 'set', creer: true, data },
      modifier(id, { profil: 'admin' }),
    ]);
  } catch (cause) {
    if (!dejaNomme(e, id, cause)) throw cause;
  }
  noter(e, membre, 'nommé administrateur');
}

/** La réponse d'un premier essai s'est perdue : il est déjà parmi les administrateurs du compte. */
const dejaNomme = (e: EspaceGestion, id: string, cause: unknown): boolean =>
  enErreurApi(cause).code === 'already-exists' &&
  !!e.listes.admins.docs()?.some((admin) => admin.id === id);

/** `choisi` : sa fiche telle que le groupe la montre. */
export async function retirerAdmin(
  e: EspaceGestion,
  choisi: Membre,
  profil: Profil,
): Promise<void> {
  const admin = telleQueMaintenant(choisi, e.membres());
  const { id, prenom, nom, matricule, tel } = admin;
  const membres = e.membresTous() ?? [];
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
  const data = {
    profil,
    ...(prenom !== undefined && { prenom }),
    ...(nom !== undefined && { nom }),
    ...(matricule !== undefined && { matricule }),
    ...(tel !== undefined && { tel, indicatif: indicatifDe(admin) }),
    ...(montant >= 0 && { montant }),
    ...(anciennete >= 0 && { anciennete }),
    ...(email && { email }),
    // Sans la liste du groupe, toutes passeraient pour celles d'un autre : sa fiche garde les siennes.
    ...(duGroupe && { commissions, commissionId: null, roleCommission: null }),
    ...(lies && { lies }),
  };
  await e.ecrire([{ collection: 'admins', id, type: 'delete' }, modifier(id, data)]);
  noter(e, admin, `n'est plus administrateur (profil ${libelleDuProfil(profil)})`);
}

// ——— Montant mensuel

/** Décisions dont la réponse s'est perdue : leur demande a pu disparaître, il reste à le dire. */
const sansReponse = new WeakSet<Membre>();

/** Répond à sa demande d'un autre montant mensuel, telle que `membre` la porte. */
export async function deciderDemandeMontant(
  e: EspaceGestion,
  membre: Membre,
  valider: boolean,
): Promise<void> {
  const demande = demandeMontantDe(membre);
  if (!demande) return;
  const fiche = e.membresTous()?.find(({ id }) => id === membre.id);
  const actuelle = demandeMontantDe(fiche);
  if (actuelle ? actuelle.montant !== demande.montant : fiche && !sansReponse.has(membre)) {
    throw new ErreurApi('demande-changee', 'Cette demande vient de changer : relisez-la');
  }
  const data = {
    demandeMontant: EFFACER_CHAMP,
    ...(valider && { montant: demande.montant }),
  };
  try {
    await e.ecrire([modifier(membre.id, data)]);
  } catch (cause) {
    if (!aRefuse(cause)) sansReponse.add(membre);
    throw cause;
  }
  const [ancien, nouveau] = [demande.ancien, demande.montant].map((m) => formatMontant(m));
  void e.journaliser(
    'validation',
    `Demande de cotisation mensuelle de ${nomComplet(membre)} ${valider ? 'validée' : 'rejetée'} : ${ancien} → ${nouveau}`,
    cibleDe(membre),
  );
  const type = valider ? 'validation' : 'rejet';
  const valeurs = { ancien, nouveau, tresorier: e.nomTresorier() };
  void e.notifierMembre(membre, type, rendreMessageAuto(type, membre, e.groupeTextes(), valeurs));
}
