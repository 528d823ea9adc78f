// Un groupe de plus : lu d'une demande, puis écrit avec son matricule.
import { avecId, HEURE_SERVEUR, type Champs } from '../commun/regles/documents.ts';
import type { Groupe } from '../commun/regles/enregistrements.ts';
import { erreurNomGroupe } from '../commun/regles/groupe/nom-groupe.ts';
import { idAleatoire } from '../commun/regles/textes/id-aleatoire.ts';
import { estArchive } from './annuaire.ts';
import type { Appelant } from './appelant.ts';
import { GROUPES_MAX } from './bornes.ts';
import { tirerCodeGroupe, typeDuGroupe } from './code-groupe.ts';
import { texte } from './lecture.ts';
import type { Magasin } from './magasin.ts';
import { donnerMdpDepart } from './mdp/depart.ts';
import { Refus } from './refus.ts';

/**
 * Required turns fields that Groupe may leave optional into mandatory ones, so a group cannot
 * reach creerGroupe without a name, a type and a card price.
 */
export type GroupeDemande = Required<Pick<Groupe, 'nom' | 'type' | 'prixCarte'>>;

const MAX_NOM = 80;

/**
 * Builds the refusal without throwing it: callers write `throw refuser(...)`, which lets
 * TypeScript see that the code after it is not reached.
 */
const refuser = (message: string) => new Refus(400, 'groupe-refuse', message);

/** Le compte dont cette personne est la responsable ; vide pour toute autre. */
export function compteTenu({ role, actif, uid, fiche }: Appelant): string {
  const clientUid = texte(fiche, 'clientUid');
  // Either sign is enough: the proprietaire flag, or a clientUid equal to the person's own uid. An
  // admin `B` whose clientUid is `A`, without the flag, gets an empty string.
  const responsable = fiche['proprietaire'] === true || clientUid === uid;
  return role === 'admin' && actif && responsable ? clientUid : '';
}

export function lireGroupeDemande(magasin: Magasin, demande: Champs): GroupeDemande {
  const nom = texte(demande, 'nom').trim();
  // The name is already trimmed, so spaces alone count as empty. 80 characters pass, 81 are
  // refused.
  if (!nom || nom.length > MAX_NOM) {
    throw refuser(`Le nom du groupe compte de 1 à ${MAX_NOM} caractères.`);
  }
  const reserve = erreurNomGroupe(nom);
  if (reserve) throw refuser(reserve);
  const type = typeDuGroupe(magasin, demande['type']);
  // The type found must carry the exact id asked for, so a substitute is refused just like an
  // inactive type.
  if (type.id !== demande['type'] || !type.actif) {
    throw refuser('Ce type de groupe n’est plus proposé : choisissez-en un autre.');
  }
  // Sans carte, l'application envoie encore le prix du type choisi avant.
  const avecCarte = type.fonctions.membres && type.fonctions.carteMembre;
  const prixCarte = avecCarte ? demande['prixCarte'] : 0;
  // A missing price, the text '500', 0.5 and NaN all fail isSafeInteger; nothing is converted to
  // make it fit.
  if (!Number.isSafeInteger(prixCarte) || Number(prixCarte) < 0) {
    throw refuser('Le prix de la carte est un montant entier, de 0 FCFA ou plus.');
  }
  return { nom, type: type.id, prixCarte: Number(prixCarte) };
}

/** `clientUid` : le responsable qui possède le groupe. À appeler dans une transaction. */
export function creerGroupe(
  magasin: Magasin,
  clientUid: string,
  groupe: GroupeDemande & Champs,
): { groupeId: string; code: string } {
  const siens = magasin.chercher({
    collection: 'groupes',
    filtres: [['clientUid', '==', clientUid]],
  });
  // The new group is not written yet, hence `>=`: an account already holding GROUPES_MAX
  // unarchived groups is full.
  if (siens.filter((g) => !estArchive(avecId<Groupe>(g))).length >= GROUPES_MAX) {
    throw refuser(`Un compte tient au plus ${GROUPES_MAX} groupes.`);
  }
  const [groupeId, code] = [idAleatoire(), tirerCodeGroupe(magasin, groupe.type)];
  // The spread comes first so that code, clientUid and createdAt win over fields of the same name
  // in `groupe`.
  const data = { ...groupe, code, clientUid, createdAt: HEURE_SERVEUR };
  magasin.ecrire([
    { collection: 'groupes', id: groupeId, type: 'set', creer: true, data },
    donnerMdpDepart(groupeId, clientUid),
  ]);
  return { groupeId, code };
}
