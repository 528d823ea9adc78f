// Le lien qu'un responsable donne à un membre pour qu'il choisisse son mot de passe.
import { contactsOuvrants } from '../../commun/regles/personnes/nomination.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import type { Appelant } from '../appelant.ts';
import { refusDEntrer } from '../connexion.ts';
import type { Outils } from '../fonction.ts';
import { interdit, Refus } from '../refus.ts';
import { creerCle, type CleMdp } from './cles.ts';
import { compteReserve, lirePersonne } from './retrouver.ts';

/**
 * 6 × 3,600,000 = 21,600,000 ms, so six hours when the caller gives no `vieMs`.
 */
const VIE_LIEN_MS = 6 * 3_600_000;

/** Qui tient le lien tient le compte : il n'ouvre ni le sien, ni un compte réservé. */
export function peutOuvrir(outils: Outils, qui: Appelant, { uid, groupeId }: CleMdp): boolean {
  const { fiche } = lirePersonne(outils.magasin, uid);
  const enFonction = qui.gere && qui.estDe(groupeId) && qui.gereAcces({ ...fiche });
  return enFonction && uid !== qui.uid && !compteReserve(outils, uid);
}

/**
 * Checks run from the right to act, to the state of the account, to the number; the key is created
 * last, so a refused call creates none.
 */
export function creerLien(
  outils: Outils,
  qui: Appelant,
  uid: string,
  groupeId: string,
  vieMs = VIE_LIEN_MS,
) {
  const { fiche } = lirePersonne(outils.magasin, uid);
  // `peutOuvrir` tests this again below. Testing it first gives this case its own message and
  // leaves the second one for the rest: another group, one's own account, a reserved account.
  if (!qui.gereAcces({ ...fiche })) {
    throw interdit('Seul un administrateur rouvre l’accès d’un autre responsable');
  }
  if (!peutOuvrir(outils, qui, { uid, groupeId })) {
    throw interdit('Cette personne doit retrouver elle-même son mot de passe');
  }
  // `refusDEntrer` hands back its refusal instead of throwing it, so it has to be thrown here.
  const refus = refusDEntrer(outils.comptes, fiche);
  if (refus) throw refus;
  const numero = numeroComplet(fiche);
  if (!numero) throw new Refus(409, 'sans-tel', 'Ajoutez d’abord son numéro sur sa fiche');
  // A number can be on the record without opening the account, so having one is not enough.
  if (!contactsOuvrants(fiche).numero) {
    throw new Refus(
      409,
      'numero-ecarte',
      'Son compte ne s’ouvre pas par ce numéro : elle touche « Mot de passe oublié » à la connexion, et reçoit un code à son e-mail.',
    );
  }
  const cle = creerCle(outils, { uid, groupeId, par: qui.uid, vers: numero }, vieMs);
  return { numero, prenom: fiche.prenom ?? '', lien: `${outils.adresse}/reinit/${cle}` };
}
