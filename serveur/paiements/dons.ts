// Un don noté à la main est peut-être l'argent d'un paiement en ligne qui attend : un responsable le dit.
import type { DonNote } from '../../commun/regles/argent/actions.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { donDepuis } from '../../commun/regles/argent/encore-du.ts';
import { contributionsDuMembre, lireMontant } from '../../commun/regles/argent/montants.ts';
import { msHorodatage } from '../../commun/regles/documents.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import type { Magasin } from '../magasin.ts';
import { payesDe } from './en-attente.ts';
import type { PaiementGarde } from './livres.ts';

/**
 * Depuis que ce paiement s'est ouvert, sauf ceux que d'autres paiements ont déjà pris ; d'abord ceux du même
 * montant.
 */
export function donsNotes(magasin: Magasin, paiement: PaiementGarde): DonNote[] {
  const { type, evenementId = '', membreId, creeLe } = paiement;
  if (type !== 'evenement') return [];
  const ouvertLe = dateIso(new Date(msHorodatage(creeLe)));
  const regles = Map.groupBy(payesDe(magasin, membreId), ({ don }) => don);
  const pris = (don: DonNote) =>
    regles.has(don.id) && don.montant - sommeMontants(regles.get(don.id)) < paiement.montant;
  const autreMontant = (don: DonNote) => Number(don.montant !== paiement.montant);
  return contributionsDuMembre(magasin.champs('evenements', evenementId), membreId)
    .flatMap(({ versement }) => {
      const { id, paiementId, montant, date = '', type: mode = '', tresorier } = versement;
      return id && !paiementId && donDepuis(ouvertLe, paiement, versement)
        ? { id, montant: lireMontant(montant), date, mode, parNom: tresorier ?? '' }
        : [];
    })
    .filter((don) => !pris(don))
    .sort((a, b) => autreMontant(a) - autreMontant(b));
}
