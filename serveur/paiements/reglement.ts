// Un paiement ne se règle qu'une fois : par la passerelle, par un responsable, ou par les mois que l'un
// d'eux a enregistrés à la main (`par-les-mois.ts`).
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import { MOYEN_OM_LIEN, MOYEN_WAVE_LIEN } from '../../commun/regles/argent/moyens-paiement.ts';
import { avecId } from '../../commun/regles/documents.ts';
import type { EcartPaiement, VerificationPaiement } from '../../commun/regles/enregistrements.ts';
import { lireGroupe, gerantsDuGroupe } from '../annuaire.ts';
import { prevenir } from '../avis.ts';
import type { Outils } from '../fonction.ts';
import type { Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';
import { remplacerLesAutres } from './en-attente.ts';
import { inscrire, type PaiementGarde, type Receveur } from './livres.ts';

/** Personne d'autre qu'un responsable ne confirme l'argent reçu par ces liens. */
export const parLien = ({ fournisseur }: PaiementGarde): boolean =>
  fournisseur === MOYEN_WAVE_LIEN || fournisseur === MOYEN_OM_LIEN;

/**
 * La passerelle peut encore en prendre l'argent : sa page restait ouverte quand les mois se sont réglés
 * autrement.
 */
export const prenable = ({ statut }: PaiementGarde): boolean =>
  statut === 'en_attente' || statut === 'remplace';

export function lirePaiement(magasin: Magasin, id: string): PaiementGarde | null {
  const document = magasin.lire('paiements', id);
  return document.exists ? avecId<PaiementGarde>(document) : null;
}

export function changerStatut(
  magasin: Magasin,
  id: string,
  statut: string,
  verification?: VerificationPaiement,
): void {
  const data = { statut, ...(verification && { verification }) };
  magasin.ecrire([{ collection: 'paiements', id, type: 'update', data }]);
}

/**
 * L'argent est là : il entre dans les comptes. Ce qu'ils ne peuvent plus recevoir, le paiement le garde,
 * jusqu'à ce qu'un responsable le dise réglé.
 */
export function encaisser(
  magasin: Magasin,
  paiement: PaiementGarde,
  ...comment: [par: Receveur, maintenant: Date, pris?: boolean]
): EcartPaiement | null {
  const { id, montant } = paiement;
  let ecart: EcartPaiement | null;
  try {
    ecart = inscrire(magasin, paiement, ...comment);
  } catch (erreur) {
    // Son événement ou sa tontine n'existe plus.
    if (!(erreur instanceof Refus) || erreur.code === 'deja-paye') throw erreur;
    ecart = { montant, raison: erreur.message };
  }
  magasin.ecrire([{ collection: 'paiements', id, type: 'update', data: { ecart } }]);
  remplacerLesAutres(magasin, paiement);
  return ecart;
}

/**
 * La passerelle a pris l'argent : le paiement est payé quoi qu'il arrive. Ce que les comptes du groupe
 * ne peuvent plus recevoir, il le garde, et ses responsables l'apprennent.
 */
export function confirmer(
  outils: Pick<Outils, 'magasin' | 'boite' | 'horloge'>,
  paiement: PaiementGarde,
): void {
  const { magasin, horloge } = outils;
  magasin.transaction(() => {
    const { id, groupeId, membreNom, montant } = paiement;
    const par = { uid: '', nom: 'Paiement en ligne' };
    changerStatut(magasin, id, 'paye');
    const ecart = encaisser(magasin, paiement, par, new Date(horloge.maintenant()), true);
    if (!ecart) return;
    prevenir(outils, groupeId, {
      a: gerantsDuGroupe(magasin, lireGroupe(magasin, groupeId)),
      titre: 'Paiement en ligne à rapprocher',
      page: 'accueil?verifier=argent',
      texte: `${membreNom} a payé ${formatMontant(montant)} en ligne, mais ${formatMontant(ecart.montant)} n’ont pas pu s’enregistrer : ${ecart.raison}`,
    });
  });
}
