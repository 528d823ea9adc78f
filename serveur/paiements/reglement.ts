// Un paiement ne se règle qu'une fois : par la passerelle, par un responsable, ou par les mois que l'un
// d'eux a enregistrés à la main.
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import {
  libelleMoyen,
  MOYEN_OM_LIEN,
  MOYEN_WAVE_LIEN,
} from '../../commun/regles/argent/moyens-paiement.ts';
import { avecId, type Champs } from '../../commun/regles/documents.ts';
import type { EcartPaiement, VerificationPaiement } from '../../commun/regles/enregistrements.ts';
import { debutAnneeDe } from '../../commun/regles/mois/mois.ts';
import { estCarte } from '../../commun/regles/personnes/statuts.ts';
import { lireGroupe, gerantsDuGroupe } from '../annuaire.ts';
import { prevenir } from '../avis.ts';
import type { Outils } from '../fonction.ts';
import { texte } from '../lecture.ts';
import type { Changement, Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';
import { enAttenteDe, remplacerLesAutres } from './en-attente.ts';
import { inscrire, moisDeja, moisEnregistres, type PaiementGarde } from './livres.ts';

/** Personne d'autre qu'un responsable ne confirme l'argent reçu par ces liens. */
export const parLien = ({ fournisseur }: PaiementGarde): boolean =>
  fournisseur === MOYEN_WAVE_LIEN || fournisseur === MOYEN_OM_LIEN;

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
    let ecart: EcartPaiement | null = null;
    try {
      const deja = inscrire(magasin, paiement, par, new Date(horloge.maintenant()), true);
      if (deja.length) {
        const part = (montant * deja.length) / (paiement.mois?.length ?? 1);
        ecart = { montant: part, raison: `${moisDeja(deja)}.` };
      }
    } catch (erreur) {
      if (!(erreur instanceof Refus)) throw erreur;
      ecart = { montant, raison: erreur.message };
    }
    const data = { statut: 'paye', ecart };
    magasin.ecrire([{ collection: 'paiements', id, type: 'update', data }]);
    remplacerLesAutres(magasin, paiement);
    if (!ecart) return;
    prevenir(outils, groupeId, {
      a: gerantsDuGroupe(magasin, lireGroupe(magasin, groupeId)),
      titre: 'Paiement en ligne à rapprocher',
      texte: `${membreNom} a payé ${formatMontant(montant)} en ligne, mais ${formatMontant(ecart.montant)} n’ont pas pu s’enregistrer : ${ecart.raison}`,
    });
  });
}

/** Les mois d'un paiement, tous enregistrés à la main, le règlent ; jamais deux pour les mêmes mois. */
export function reglerParLesMois(
  magasin: Magasin,
  maintenant: number,
  changements: readonly Changement[],
): void {
  const payeurs = new Map<string, Champs>();
  for (const { collection, avant, apres } of changements) {
    if (collection !== 'cotisations' || avant || !apres || estCarte(apres)) continue;
    // Inscrite par un autre paiement en ligne, elle ne dit pas que celui-ci a été reçu.
    if (magasin.lire('paiements', texte(apres, 'cle')).exists) continue;
    payeurs.set(texte(apres, 'membreId'), apres);
  }
  for (const [membreId, cotisation] of payeurs) {
    const regles = enAttenteDe(magasin, membreId).filter((paiement) => {
      const { type, groupeId, annee = 0, mois = [] } = paiement;
      if (type !== 'cotisation') return false;
      const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
      const payes = moisEnregistres(magasin, paiement, annee, debut);
      return mois.length > 0 && mois.every((m) => payes.has(m));
    });
    // D'abord le plus sûr : prouvé, ou du moyen qu'a noté le responsable.
    const poids = (p: PaiementGarde) =>
      (p.preuve ? 2 : 0) + Number(libelleMoyen(p.moyen).lib === cotisation['type']);
    for (const paiement of regles.sort((a, b) => poids(b) - poids(a))) {
      const { id } = paiement;
      if (lirePaiement(magasin, id)?.statut !== 'en_attente') continue;
      // La page d'une passerelle peut encore prendre l'argent : elle seule dit si elle l'a pris.
      if (!parLien(paiement)) {
        changerStatut(magasin, id, 'remplace');
        continue;
      }
      changerStatut(magasin, id, 'paye', {
        leMs: maintenant,
        enregistreMs: maintenant,
        auto: true,
        par: texte(cotisation, 'tresorierId'),
        parNom: texte(cotisation, 'tresorier'),
      });
      remplacerLesAutres(magasin, paiement);
    }
  }
}
