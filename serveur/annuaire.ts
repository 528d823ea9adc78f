// Retrouver une personne d'un groupe par ce qu'elle tape : numéro, e-mail ou identifiant.
import { avecId, type Champs } from '../commun/regles/documents.ts';
import type { Groupe, Membre } from '../commun/regles/enregistrements.ts';
import { identifiantConnexion } from '../commun/regles/personnes/identite.ts';
import { numeroComplet } from '../commun/regles/personnes/telephone.ts';
import type { Changement, Magasin } from './magasin.ts';
import { Refus } from './refus.ts';

/** Indexé par `magasin.ts` : chaque entrée cherche un groupe, et ne les lit pas tous. */
const CODE = `json_extract(data, '$.code')`;

export function groupeParCode(magasin: Magasin, code: string): Groupe | null {
  const trouve = magasin
    .requete(`SELECT id FROM documents WHERE collection = 'groupes' AND ${CODE} = ?`)
    .get(code.trim().toUpperCase()) as { id: string } | undefined;
  return trouve ? lireGroupe(magasin, trouve.id) : null;
}

export const lireGroupe = (magasin: Magasin, id: string): Groupe => ({
  ...magasin.champs('groupes', id),
  id,
});

/** Supprimé pour de bon : plus personne ne l'ouvre. */
export const estArchive = ({ suppression }: Groupe): boolean => suppression?.statut === 'acceptee';

/** Ses membres le lisent encore, sans rien y écrire. */
export const estFerme = (groupe: Groupe): boolean =>
  estArchive(groupe) || groupe.suppression?.statut === 'demandee';

/** Refuse ce qui changerait un groupe dont la suppression est demandée. */
export function exigerOuvert(magasin: Magasin, groupeId: string): void {
  if (!estFerme(lireGroupe(magasin, groupeId))) return;
  throw new Refus(409, 'ferme', 'Ce groupe est en lecture seule.');
}

/** Chacun y garde encore ses appareils, sa fiche, et ce qu'il a lu. */
const TOUJOURS_ECRITES = new Set([
  ...['sessions', 'reglagesCompte', 'jetonsPush', 'diagnosticsPush'],
  ...['members', 'admins', 'identifiants', 'motsDePasse', 'rappels', 'messagesEnvoyes', 'journal'],
]);

const groupeEcrit = ({ collection, id, avant, apres }: Changement): string =>
  String(['groupes', 'business'].includes(collection) ? id : (apres ?? avant)?.['groupeId']);

/** Refuse d'écrire l'argent et les réglages d'un groupe en lecture seule. */
export function exigerGroupesOuverts(magasin: Magasin, changements: readonly Changement[]): void {
  const duGroupe = changements.filter(({ collection }) => !TOUJOURS_ECRITES.has(collection));
  for (const id of new Set(duGroupe.map(groupeEcrit))) exigerOuvert(magasin, id);
}

/** Les personnes du groupe : ses administrateurs, puis ses membres qui n'en sont pas. */
export function personnesDuGroupe(magasin: Magasin, groupe: Groupe): Membre[] {
  const admins = groupe.clientUid
    ? magasin
        .chercher({ collection: 'admins', filtres: [['clientUid', '==', groupe.clientUid]] })
        .map((d) => avecId<Membre>(d))
        .filter((a) => !a.groupeId || a.groupeId === groupe.id || a.proprietaire)
    : [];
  const ids = new Set(admins.map((a) => a.id));
  const membres = magasin.chercher({
    collection: 'members',
    filtres: [['groupeId', '==', groupe.id]],
  });
  return [...admins, ...membres.filter((m) => !ids.has(m.id)).map((m) => avecId<Membre>(m))];
}

/** Les uid de ceux qui tiennent l'argent du groupe : ses administrateurs et ses trésoriers. */
export const gerantsDuGroupe = (magasin: Magasin, groupe: Groupe): string[] =>
  personnesDuGroupe(magasin, groupe)
    .filter(({ clientUid, profil }) => clientUid || profil === 'tresorier')
    .filter(({ actif, supprime }) => actif !== false && !supprime)
    .map(({ id }) => id);

/** Ni un numéro ni une adresse ne sont plus longs ; chacun se compare à ceux de tout le groupe. */
const SAISIE_MAX = 200;

/** Plusieurs personnes peuvent répondre : une famille partage souvent un numéro. */
export function chercherPersonnes(magasin: Magasin, groupe: Groupe, saisie: string): Membre[] {
  const cherche = saisie.trim().toLowerCase();
  if (!cherche || cherche.length > SAISIE_MAX) return [];
  const estNumero = /^[\d\s+().-]{6,}$/.test(cherche);
  return personnesDuGroupe(magasin, groupe).filter((p) => {
    const ids = [p.email, identifiantConnexion(p)];
    if (ids.some((id) => id?.trim().toLowerCase() === cherche)) return true;
    // Le numéro tapé se lit avec l'indicatif de la fiche à laquelle on le compare.
    const complet = estNumero && numeroComplet({ ...p, tel: cherche });
    return !!complet && complet === numeroComplet(p);
  });
}

/**
 * Un administrateur a souvent aussi sa fiche de membre : restée provisoire, elle rouvrirait son compte
 * aux responsables le jour où il n'est plus que membre.
 */
export function noterMdpChoisi(magasin: Magasin, uid: string, data: Champs): void {
  const fiches = ['admins', 'members'].filter((ou) => magasin.lire(ou, uid).exists);
  magasin.ecrire(fiches.map((collection) => ({ collection, id: uid, type: 'update', data })));
}
