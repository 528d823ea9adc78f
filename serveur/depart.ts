// Une personne supprime son compte pour un groupe : sa fiche et ses versements y restent, et le
// groupe qu'elle tenait passe à quelqu'un d'autre ou se ferme. Rien n'est effacé.
import {
  EFFACER_CHAMP,
  HEURE_SERVEUR,
  type Champs,
  type OperationEcriture,
} from '../commun/regles/documents.ts';
import type { Groupe, Membre } from '../commun/regles/enregistrements.ts';
import { dateIso } from '../commun/regles/mois/mois.ts';
import { personnesDuGroupe } from './annuaire.ts';
import { Appelant } from './appelant.ts';
import { prevenir } from './avis.ts';
import { compteTenu } from './creation-groupe.ts';
import type { Outils } from './fonction.ts';
import type { Magasin } from './magasin.ts';

/** Aucun droit n'ouvre cette collection : l'équipe y lit de quoi rouvrir un compte ou un groupe. */
const DEPARTS = 'departs';

/** Ce que la fiche d'un responsable rend à celle qu'il garde dans le groupe. */
const FICHE_RENDUE = [
  ...['prenom', 'nom', 'matricule', 'identifiant', 'tel', 'indicatif', 'email'],
  ...['montant', 'anciennete', 'champs'],
];

const completer = (collection: string, id: string, data: Champs): OperationEcriture => ({
  collection,
  id,
  type: 'set',
  merge: true,
  data,
});
const changerGroupe = ({ id }: Groupe, data: Champs): OperationEcriture => ({
  collection: 'groupes',
  id,
  type: 'update',
  data,
});

/** Garde au groupe la fiche de la personne : ses versements y portent encore son nom. */
export function laisserFiche({ magasin, horloge }: Outils, qui: Appelant, groupeId: string): void {
  const { uid, fiche } = qui;
  const membre = magasin.champs('members', uid);
  // Une personne n'a qu'une fiche de membre : celle d'un groupe quitté avant reste à ce groupe.
  if (membre && membre['groupeId'] !== groupeId) return;
  const le = horloge.maintenant();
  const rendue = Object.fromEntries<unknown>(
    FICHE_RENDUE.filter((nom) => nom in fiche).map((nom) => [nom, fiche[nom]]),
  );
  const data = {
    ...(qui.role === 'admin' && { ...rendue, profil: 'membre' }),
    groupeId,
    actif: false,
    desactiveLe: dateIso(new Date(le)),
    suppressionCompte: { le },
  };
  magasin.ecrire([completer('members', uid, data)]);
}

export function noterDepart(magasin: Magasin, { uid, fiche }: Appelant, depart: Champs): void {
  const id = `${uid}_${String(depart['groupeId'])}`;
  const data = { uid, fiche, ...depart, le: HEURE_SERVEUR };
  magasin.ecrire([{ collection: DEPARTS, id, type: 'set', data }]);
}

/** Le groupe passe à `a`, l'un de ses administrateurs, avec les autres qui en dépendent. */
export function confierGroupe(
  { magasin }: Outils,
  groupe: Groupe,
  a: Membre,
  administrateurs: readonly Membre[],
): void {
  const { id, prenom = '', nom = '', tel = '', indicatif = '' } = a;
  // Il tient peut-être déjà d'autres groupes : il les garde.
  const tenu = compteTenu(Appelant.titulaire(magasin, id));
  const clientUid = tenu || id;
  // Ceux qui suivent le groupe n'entrent pas dans les autres siens, ni dans ceux qu'il créera.
  const suivre = { clientUid, groupeId: groupe.id };
  magasin.ecrire([
    changerGroupe(groupe, { clientUid }),
    ...(tenu ? [] : [completer('clients', id, { prenom, nom, tel, indicatif })]),
    ...administrateurs.map((autre) => completer('admins', autre.id, suivre)),
    completer('admins', id, { clientUid, proprietaire: true, groupeId: null }),
  ]);
}

/** Plus personne ne gère le groupe : ses membres le lisent encore, et l'apprennent. */
export function fermerGroupe(outils: Outils, groupe: Groupe): void {
  const suppression = { statut: 'demandee', le: HEURE_SERVEUR };
  outils.magasin.ecrire([changerGroupe(groupe, { clientUid: EFFACER_CHAMP, suppression })]);
  const restent = personnesDuGroupe(outils.magasin, { ...groupe, clientUid: '' }).filter(
    (p) => !p.supprime && p.actif !== false,
  );
  prevenir(outils, groupe.id, {
    a: restent.map((p) => p.id),
    titre: 'Groupe supprimé',
    texte: `« ${groupe.nom ?? ''} » a été supprimé par son administrateur. Vous pouvez encore consulter vos versements, sans rien modifier.`,
  });
}
