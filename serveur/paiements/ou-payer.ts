// Où un membre envoie son argent : à un compte du groupe, qu'un responsable vérifie, ou à une passerelle,
// qui confirme d'elle-même.
import type { PaiementOuvert } from '../../commun/regles/argent/actions.ts';
import { MOYEN_OM_LIEN, MOYEN_WAVE_LIEN } from '../../commun/regles/argent/moyens-paiement.ts';
import type { Groupe } from '../../commun/regles/enregistrements.ts';
import type { Outils } from '../fonction.ts';
import { compteWaveOuvert, comptesDe } from './comptes.ts';
import { adresseGuichet } from './guichet.ts';
import type { PaiementGarde } from './livres.ts';

interface Destination {
  fournisseur: string;
  /** Le membre paie de lui-même, puis le prouve. */
  attente?: boolean;
  /** Le compte Wave ; ni lui ni `om` : le groupe n'a plus de compte ouvert pour ce moyen. */
  compte?: string;
  wave?: { titulaire: string; numero: string };
  om?: { titulaire: string; numero: string; lien: string };
}

/** Un paiement déjà ouvert garde son `compte` Wave tant qu'il sert. */
export function destination(
  { magasin, horloge }: Pick<Outils, 'magasin' | 'horloge'>,
  groupe: Groupe,
  { moyen, compte }: Pick<PaiementGarde, 'moyen' | 'compte'>,
): Destination {
  if (moyen === MOYEN_WAVE_LIEN) {
    const vers = compteWaveOuvert(magasin, groupe, horloge.maintenant(), compte);
    if (!vers) return { fournisseur: moyen, attente: true };
    const { id, titulaire, numero } = vers;
    return { fournisseur: moyen, attente: true, compte: id, wave: { titulaire, numero } };
  }
  if (moyen === MOYEN_OM_LIEN) {
    const { om } = comptesDe(magasin, groupe);
    if (!om || om.actif === false) return { fournisseur: moyen, attente: true };
    const { titulaire, numero, lien } = om;
    return { fournisseur: moyen, attente: true, om: { titulaire, numero, lien } };
  }
  return { fournisseur: moyen === 'paypal' ? 'paypal' : 'paytech' };
}

/** Ce qu'il faut au membre pour payer. */
export function ouPayer(
  outils: Pick<Outils, 'magasin' | 'horloge'>,
  groupe: Groupe,
  paiement: Pick<PaiementGarde, 'id' | 'montant' | 'moyen' | 'compte'>,
): PaiementOuvert {
  const { id: paiementId, montant } = paiement;
  const { attente, wave, om } = destination(outils, groupe, paiement);
  const adresse = adresseGuichet(outils.magasin, paiementId);
  if (!attente) return { url: adresse };
  const url = wave || om?.lien ? adresse : '';
  return { attente, paiementId, montant, url, ...(wave && { wave }), ...(om && { om }) };
}

/** Le payeur retrouve son paiement. Son compte Wave s'est fermé : celui qui le remplace reçoit l'argent. */
export function retrouver(
  outils: Pick<Outils, 'magasin' | 'horloge'>,
  groupe: Groupe,
  paiement: PaiementGarde,
): PaiementOuvert {
  const { compte } = destination(outils, groupe, paiement);
  // Prouvé, il est déjà parti vers l'ancien.
  if (compte && compte !== paiement.compte && !paiement.preuve) {
    const { id } = paiement;
    outils.magasin.ecrire([{ collection: 'paiements', id, type: 'update', data: { compte } }]);
  }
  return ouPayer(outils, groupe, paiement);
}
