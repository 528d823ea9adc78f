// Le mot de passe d'un compte change de mains : par un code, par un lien, ou en se reliant à un autre.
import { HEURE_SERVEUR } from '../../commun/regles/documents.ts';
import { noterMdpChoisi } from '../annuaire.ts';
import type { MotifFin } from '../comptes.ts';
import { noterLiensFinis } from '../espace/personne.ts';
import type { Outils } from '../fonction.ts';
import type { Magasin } from '../magasin.ts';
import { perimerCles } from './cles.ts';
import { oublierContacts, ouvrentCompte } from './contacts.ts';
import { cloreDemandes, retirerDemandes } from './demandes.ts';
import { lirePersonne } from './retrouver.ts';

type OutilsMdp = Pick<Outils, 'magasin' | 'comptes' | 'horloge'>;

/** La personne n'a pas encore de mot de passe à elle. */
export const attendPremierMdp = (
  { magasin, comptes }: Pick<OutilsMdp, 'magasin' | 'comptes'>,
  uid: string,
): boolean => !comptes.compte(uid)?.mdp || lirePersonne(magasin, uid).fiche.mdpProvisoire === true;

/** Donne au compte ce mot de passe, déjà haché, et déconnecte ses appareils, sauf la connexion `sauf`. */
export function poserMdp(
  { magasin, comptes, horloge }: OutilsMdp,
  uid: string,
  hache: string,
  sauf?: string,
): void {
  if (!comptes.compte(uid)) comptes.creer(uid, {});
  comptes.changerMdp(uid, hache, { sauf });
  const mdpMajLe = horloge.maintenant();
  const data = { mdpProvisoire: false, mdpMajLe };
  noterMdpChoisi(magasin, uid, data);
  retirerAppareils(magasin, uid, 'mdp');
  cloreDemandes(magasin, uid, mdpMajLe);
  oublierContacts(magasin, uid);
}

/** Tout ce qui ouvrait ce compte finit : il attend son premier mot de passe. `motif` : ce que ses appareils diront. */
export function reprendreAcces(outils: OutilsMdp, uid: string, motif: MotifFin): void {
  const { magasin, comptes } = outils;
  if (!comptes.compte(uid)) comptes.creer(uid, {});
  garderLiens(outils, uid);
  comptes.changerMdp(uid, null, { motif });
  retirerAppareils(magasin, uid, motif);
  oublierAlertes(magasin, uid);
  perimerCles(outils, uid);
  retirerDemandes(magasin, uid);
  oublierContacts(magasin, uid);
}

/** Un appareil qui a retiré sa fiche recevrait encore les alertes du compte. */
function oublierAlertes(magasin: Magasin, uid: string): void {
  const adresses = magasin.chercher({ collection: 'jetonsPush', filtres: [['uid', '==', uid]] });
  magasin.ecrire(adresses.map(({ id }) => ({ collection: 'jetonsPush', id, type: 'delete' })));
}

/**
 * Ce compte a changé de mot de passe : ceux qui lui sont reliés et avaient le même le suivent, sans quoi
 * l'ancien entrerait encore ici par eux.
 */
export function suivreMdp(
  outils: OutilsMdp,
  uid: string,
  ancien: string | null = null,
  sauf?: string,
): void {
  const { comptes } = outils;
  const hache = comptes.compte(uid)?.mdp;
  if (!ancien || !hache) return;
  for (const compte of comptes.delaPersonne(uid)) {
    if (compte.mdp === ancien) poserMdp(outils, compte.uid, hache, sauf);
  }
}

/**
 * Ce qui a rouvert ce compte n'ouvre les autres groupes de la personne que s'il les rouvrirait aussi :
 * un responsable a pu transmettre le lien, ou écrire sur la fiche d'ici un numéro qui n'est pas le sien.
 */
export function garderLiens({ magasin, comptes }: OutilsMdp, uid: string, contact = ''): void {
  const autres = comptes.delaPersonne(uid).filter((compte) => compte.uid !== uid);
  const sien = (id: string) => ouvrentCompte(lirePersonne(magasin, id).fiche).includes(contact);
  if (!autres[0] || autres.every((autre) => sien(autre.uid))) return;
  comptes.separer(uid, autres[0].uid);
  noterLiensFinis(magasin, uid, 'tous');
  for (const autre of autres) noterLiensFinis(magasin, autre.uid, 'un');
}

/** Leurs connexions sont fermées : sans cela, ils compteraient encore parmi les appareils du compte. */
export function retirerAppareils(magasin: Magasin, uid: string, motif: string): void {
  const data = { revoquee: true, revoqueeLe: HEURE_SERVEUR, motif, revoqueePar: null };
  const fiches = magasin.chercher({ collection: 'sessions', filtres: [['uid', '==', uid]] });
  magasin.ecrire(
    fiches
      .filter((x) => x.data['revoquee'] !== true)
      .map(({ id }) => ({ collection: 'sessions', id, type: 'update', data })),
  );
}
