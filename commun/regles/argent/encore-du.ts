// Un paiement refusé ne se refait que si le membre doit encore ce qu'il réglait : un responsable a pu
// l'enregistrer à la main depuis.
import type { ContributionEvenement, Evenement, Paiement } from '../enregistrements.ts';
import { dateIso } from '../mois/mois.ts';
import type { Tontine } from '../tontine/enregistrements.ts';
import { versementsParTour } from '../tontine/versements.ts';
import { contributionDuMembre, contributionsDuMembre, lireMontant } from './montants.ts';
import { evenementNonPasse } from './moyens-paiement.ts';
import { evenementPaye, tontinePayee } from './objet-paye.ts';

/** Ce que l'on sait de ce qu'il doit ; ce qui manque ne se paie pas. */
export interface Dettes {
  uid: string;
  /** AAAA-MM-JJ. */
  jourIso?: string;
  exercice?: number;
  /** Ceux de cet exercice qu'il peut payer en ligne. */
  mois?: readonly string[];
  evenements?: readonly Evenement[] | undefined;
  tontines?: readonly Tontine[] | undefined;
}

/** L'événement a déjà du membre tout ce qu'il lui demande : payer encore serait donner en plus. */
export function partVersee(paiement: Paiement, { uid, evenements }: Dettes): boolean {
  const evenement = evenementPaye(paiement, evenements);
  const demande = lireMontant(evenement?.montant);
  return demande > 0 && contributionDuMembre(evenement, uid) >= demande;
}

/**
 * Ce don est de ce jour-là ou d'après ; noté à la main depuis que le paiement s'est ouvert, il l'est aussi,
 * quelle que soit la date qu'on lui a donnée.
 */
export const donDepuis = (
  jourIso: string,
  { donsConnus }: Pick<Paiement, 'donsConnus'>,
  { id, paiementId, date = '' }: ContributionEvenement,
): boolean => date >= jourIso || (!!id && !paiementId && donsConnus?.includes(id) === false);

export function encoreDu(paiement: Paiement, dettes: Dettes): boolean {
  const { type, annee, mois = [], verification } = paiement;
  const { uid, jourIso = '' } = dettes;
  if (type === 'evenement') {
    const evenement = evenementPaye(paiement, dettes.evenements);
    if (!evenement || !evenementNonPasse(evenement, jourIso)) return false;
    const refuseLe = dateIso(new Date(verification?.leMs ?? 0));
    if (lireMontant(evenement.montant) > 0) return !partVersee(paiement, dettes);
    // Libre, elle se donne autant de fois qu'on veut : ce qu'il avait déjà donné n'y change rien.
    const siens = contributionsDuMembre(evenement, uid);
    return !siens.some(({ versement }) => donDepuis(refuseLe, paiement, versement));
  }
  if (type === 'tontine') {
    const tontine = tontinePayee(paiement, dettes.tontines);
    const tours = tontine ? versementsParTour(tontine, uid) : [];
    const dus = tours.filter(({ paye, remis }) => !paye && !remis).map((tour) => tour.mois);
    return mois.length > 0 && mois.every((m) => dus.includes(m));
  }
  const dus = annee === dettes.exercice ? dettes.mois : [];
  return mois.length > 0 && mois.every((m) => dus?.includes(m));
}
