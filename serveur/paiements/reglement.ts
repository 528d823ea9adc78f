// Un paiement ne se règle qu'une fois : par la passerelle, par un responsable, ou par les mois que l'un
// d'eux a enregistrés à la main.
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import { MOYEN_OM_LIEN, MOYEN_WAVE_LIEN } from '../../commun/regles/argent/moyens-paiement.ts';
import { avecId } from '../../commun/regles/documents.ts';
import type { VerificationPaiement } from '../../commun/regles/enregistrements.ts';
import { debutAnneeDe } from '../../commun/regles/mois/mois.ts';
import { estCarte } from '../../commun/regles/personnes/statuts.ts';
import { lireGroupe, gerantsDuGroupe } from '../annuaire.ts';
import { prevenir } from '../avis.ts';
import type { Outils } from '../fonction.ts';
import { texte } from '../lecture.ts';
import type { Changement, Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';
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
 * ne peuvent plus recevoir, ses responsables l'apprennent.
 */
export function confirmer(
  outils: Pick<Outils, 'magasin' | 'boite' | 'horloge'>,
  paiement: PaiementGarde,
): void {
  const { magasin, horloge } = outils;
  magasin.transaction(() => {
    const par = { uid: '', nom: 'Paiement en ligne' };
    let ecart = '';
    try {
      const deja = inscrire(magasin, paiement, par, new Date(horloge.maintenant()), true);
      if (deja.length) ecart = `${moisDeja(deja)}.`;
    } catch (erreur) {
      if (!(erreur instanceof Refus)) throw erreur;
      ecart = erreur.message;
    }
    changerStatut(magasin, paiement.id, 'paye');
    if (!ecart) return;
    const { groupeId, membreNom, montant } = paiement;
    prevenir(outils, groupeId, {
      a: gerantsDuGroupe(magasin, lireGroupe(magasin, groupeId)),
      titre: 'Paiement en ligne à rapprocher',
      texte: `${membreNom} a payé ${formatMontant(montant)} en ligne, mais tout n’a pas pu s’enregistrer : ${ecart}`,
    });
  });
}

/** Les mois d'un paiement par lien, tous enregistrés à la main, le valident. */
export function reglerParLesMois(
  magasin: Magasin,
  maintenant: number,
  changements: readonly Changement[],
): void {
  const payeurs = new Map<string, Changement['apres']>();
  for (const { collection, avant, apres } of changements) {
    if (collection !== 'cotisations' || avant || !apres || estCarte(apres)) continue;
    payeurs.set(texte(apres, 'membreId'), apres);
  }
  for (const [membreId, cotisation] of payeurs) {
    const attente = magasin
      .chercher({
        collection: 'paiements',
        filtres: [
          ['membreId', '==', membreId],
          ['type', '==', 'cotisation'],
          ['statut', '==', 'en_attente'],
        ],
      })
      .map((d) => avecId<PaiementGarde>(d))
      .filter(parLien);
    for (const paiement of attente) {
      const { id, groupeId, annee = 0, mois = [] } = paiement;
      const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
      const payes = moisEnregistres(magasin, paiement, annee, debut);
      if (!mois.length || !mois.every((m) => payes.has(m))) continue;
      changerStatut(magasin, id, 'paye', {
        leMs: maintenant,
        enregistreMs: maintenant,
        auto: true,
        par: texte(cotisation!, 'tresorierId'),
        parNom: texte(cotisation!, 'tresorier'),
      });
    }
  }
}
