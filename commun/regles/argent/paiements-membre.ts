// La page « Mes paiements » : ce que les trésoriers ont enregistré, et ce que le membre paie en ligne.
import { msHorodatage } from '../documents.ts';
import type { Cotisation, Evenement, Paiement } from '../enregistrements.ts';
import { dateEnChiffres } from '../mois/dates-fr.ts';
import { estCarte } from '../personnes/statuts.ts';
import { estRefuse } from './decisions-paiement.ts';
import { contributionsDuMembre, lireMontant } from './montants.ts';
import {
  LIBELLES_MOYENS,
  MODE_ESPECES,
  MODE_OM,
  MODE_WAVE,
  MOYEN_OM_LIEN,
  MOYEN_WAVE_LIEN,
} from './moyens-paiement.ts';

/**
 * One shape for the three sources, so that their rows can be merged and sorted together.
 */
export interface LignePaiementMembre {
  /**
   * Begins with c, e or p according to the source, so a contribution and an online payment with
   * the same id keep different keys.
   */
  cle: string;
  /** Sa place dans la liste, en millisecondes. */
  t: number;
  date: string;
  quoi: string;
  nature: string;
  mode: string;
  montant: number;
  etat: string;
  ton: string;
}

/**
 * Keys are typed unknown so that a missing or unexpected status can be looked up too; it then
 * falls back to a grey dash.
 */
const ETATS_PAIEMENT: ReadonlyMap<unknown, readonly [etat: string, ton: string]> = new Map([
  ['paye', ['Validé', 'vert']],
  ['en_attente', ['En attente', 'or']],
  ['refuse', ['Refusé', 'rouge']],
  ['annule', ['Annulé', 'rouge']],
  ['echoue', ['Échoué', 'rouge']],
  ['remplace', ['Remplacé', 'gris']],
]);

/**
 * Keys must be in lower case, since the mode is lowered before the lookup.
 */
const MODES: ReadonlyMap<string, string> = new Map([
  ['wave', MODE_WAVE],
  [MOYEN_WAVE_LIEN, MODE_WAVE],
  ['orange-money', MODE_OM],
  ['om', MODE_OM],
  [MOYEN_OM_LIEN, MODE_OM],
  ['cash', MODE_ESPECES],
  ['especes', MODE_ESPECES],
  ['paypal', LIBELLES_MOYENS.paypal],
  ['carte', LIBELLES_MOYENS.carte],
  ['free-money', LIBELLES_MOYENS.free],
]);

export function libelleModePaiement(mode: string | null | undefined): string {
  return MODES.get((mode ?? '').toLowerCase()) ?? (mode || '—');
}

/**
 * A missing or unreadable date gives NaN, turned into 0 here: NaN would upset the sort, while 0
 * sends the row to the end.
 */
const enregistre = (
  versement: Pick<Cotisation, 'date' | 'type' | 'montant'>,
): Omit<LignePaiementMembre, 'cle' | 'quoi' | 'nature'> => ({
  t: Date.parse(versement.date ?? '') || 0,
  date: dateEnChiffres(versement.date ?? ''),
  mode: libelleModePaiement(versement.type),
  montant: lireMontant(versement.montant),
  etat: 'Enregistré',
  ton: 'vert',
});

/** Les plus récents d'abord. Un mois payé en ligne et validé n'y est qu'une fois, comme cotisation. */
export function lignesPaiementsMembre(
  uid: string,
  cotisations: readonly Cotisation[],
  evenements: readonly Evenement[],
  paiements: readonly Paiement[],
): LignePaiementMembre[] {
  const versees = cotisations
    .filter(({ membreId }) => String(membreId) === uid)
    .map((c): LignePaiementMembre => {
      // False for anything but a card, so the || below moves on to the month, then to the general
      // label.
      const carte = estCarte(c) && 'Carte de membre';
      const quoi = carte || c.mois || 'Cotisation';
      const nature = carte || 'Cotisation mensuelle';
      return { ...enregistre(c), cle: `c${c.id}`, quoi, nature };
    });
  // A contribution without an id takes its place in the event as the end of its key.
  const participations = evenements.flatMap((evenement) =>
    contributionsDuMembre(evenement, uid).map(({ versement, place }): LignePaiementMembre => ({
      ...enregistre(versement),
      cle: `e${evenement.id}${versement.id ?? place}`,
      quoi: evenement.nom || 'Événement',
      nature: 'Événement',
    })),
  );
  // Drops a paid monthly contribution, unless a gap remains to be shown. Other paid types stay, so
  // an event can appear both as recorded and as paid online.
  const enLigne = paiements
    .filter(({ type, statut, ecart }) => type !== 'cotisation' || statut !== 'paye' || ecart)
    .map((paiement): LignePaiementMembre => {
      const t = msHorodatage(paiement.creeLe);
      // The gap comes first, then a refusal, and only then the raw status: a cancelled payment
      // that was refused reads "Refusé", not "Annulé".
      const { ecart, statut } = paiement;
      // Le reste de ce paiement est déjà dans la liste, enregistré.
      const [etat, ton] = ecart
        ? ['Pas enregistré', 'or']
        : (ETATS_PAIEMENT.get(estRefuse(paiement) ? 'refuse' : statut) ?? ['—', 'gris']);
      // With a gap, the amount is the part not recorded, such as 2000 out of 4000. A zero time is
      // shown as a dash instead of a day in 1970.
      return {
        cle: `p${paiement.id}`,
        t,
        date: t ? dateEnChiffres(new Date(t)) : '—',
        quoi: paiement.libelle || 'Paiement',
        nature: 'Paiement en ligne',
        mode: libelleModePaiement(paiement.moyen),
        montant: lireMontant(ecart?.montant ?? paiement.montant),
        etat,
        ton,
      };
    });
  // The spread makes a new array, so sorting in place leaves the caller's lists alone.
  return [...versees, ...participations, ...enLigne].sort((a, b) => b.t - a.t);
}
