// Les moyens de payer d'un groupe, et ce qu'un membre peut payer en ligne.
import type {
  Cotisation,
  DemandeMontant,
  Evenement,
  Groupe,
  Membre,
  Paiement,
  PaiementEnLigne,
} from '../enregistrements.ts';
import { MOIS, exerciceCourant, exerciceDe, moisDeLExercice } from '../mois/mois.ts';
import { formatMontant, lireMontant } from './montants.ts';
import { demandeMontantDe } from '../personnes/membres.ts';
import {
  type LigneHistorique,
  paiementsDeLExercice,
  paiementsDuMembre,
} from '../personnes/statuts.ts';
import { dateJuste } from '../mois/heure-juste.ts';

type AvecMoyens = Pick<Groupe, 'paiementEnLigne'> | null | undefined;
type CompteVirement = NonNullable<PaiementEnLigne['virement']>;

/** Lien Wave ou numéro Orange Money du groupe : le trésorier valide lui-même. */
export const MOYEN_WAVE_LIEN = 'wave-lien';
export const MOYEN_OM_LIEN = 'om-lien';

/** Ce que les responsables activent, dans l'ordre du panneau. */
export const MOYENS_PAIEMENT: readonly string[] = ['wave', 'om', 'carte', 'paypal'];

/** Chaque moyen se nomme ici seulement, et les versements gardent ce nom : ne pas le changer. */
export const LIBELLES_MOYENS = {
  wave: 'Wave',
  om: 'Orange Money',
  free: 'Free Money',
  carte: 'Carte bancaire',
  paypal: 'PayPal',
  cash: 'Espèces',
};
export const MODE_WAVE = LIBELLES_MOYENS.wave;
export const MODE_OM = LIBELLES_MOYENS.om;
export const MODE_ESPECES = LIBELLES_MOYENS.cash;
export const MODE_VIREMENT = 'Virement Bancaire';

/** Sans trace ailleurs, ces versements donnent un reçu que le membre confirme. */
export const MODES_AVEC_RECU: readonly string[] = [MODE_ESPECES, MODE_VIREMENT];

export const MONTANT_EN_LIGNE_MIN = 100;
export const MONTANT_EN_LIGNE_MAX = 5_000_000;

export interface LibelleMoyen {
  lib: string;
  sous: string;
}

const LIBELLES: ReadonlyMap<string, LibelleMoyen> = new Map([
  ['wave', { lib: MODE_WAVE, sous: 'téléphone' }],
  ['om', { lib: MODE_OM, sous: 'téléphone' }],
  ['free', { lib: LIBELLES_MOYENS.free, sous: 'téléphone' }],
  ['carte', { lib: LIBELLES_MOYENS.carte, sous: 'Visa, Mastercard' }],
  ['paypal', { lib: LIBELLES_MOYENS.paypal, sous: 'diaspora' }],
  [MOYEN_WAVE_LIEN, { lib: MODE_WAVE, sous: 'validé par le trésorier' }],
  [MOYEN_OM_LIEN, { lib: MODE_OM, sous: 'validé par le trésorier' }],
]);

export function libelleMoyen(moyen: string): LibelleMoyen {
  return LIBELLES.get(moyen) ?? { lib: moyen, sous: '' };
}

// Ce que le groupe propose

export function moyensEnLigne(groupe: AvecMoyens): string[] {
  const reglages = groupe?.paiementEnLigne;
  if (!reglages?.actif) return [];
  return (reglages.moyens ?? []).filter((moyen) => moyen && moyen !== 'free');
}

/** Pour ses mois : sans montant mensuel, il n'y a rien à payer en ligne. */
export function moyensEnLigneDuMembre(
  groupe: AvecMoyens,
  membre: Pick<Membre, 'montant'> | null | undefined,
): string[] {
  return lireMontant(membre?.montant) > 0 ? moyensEnLigne(groupe) : [];
}

export function compteVirement(groupe: AvecMoyens): CompteVirement | null {
  const compte = groupe?.paiementEnLigne?.virement;
  const rib = String(compte?.rib ?? '').replace(/\s/g, '');
  return compte?.actif === true && rib.length >= 10 ? compte : null;
}

function aUnLienWave(groupe: AvecMoyens): boolean {
  const { waves, wave } = groupe?.paiementEnLigne ?? {};
  if (waves?.length) return waves.some(({ lien, actif }) => !!lien && actif !== false);
  return !!wave?.lien;
}

/** Les modes qu'un responsable peut enregistrer. */
export function modesPaiementGroupe(groupe: AvecMoyens): string[] {
  const modes = [MODE_ESPECES];
  if (groupe?.paiementEnLigne?.moyens?.includes('om')) modes.unshift(MODE_OM);
  if (aUnLienWave(groupe)) modes.unshift(MODE_WAVE);
  if (compteVirement(groupe)) modes.push(MODE_VIREMENT);
  return modes;
}

export function modeAvecRecu(mode: unknown): boolean {
  return MODES_AVEC_RECU.includes(String(mode));
}

// Les mois payés en ligne

/** Seul l'exercice courant se paie en ligne ; un mois payé en partie n'y revient pas. */
export function moisAPayer(
  membre: Pick<Membre, 'id'>,
  cotisations: readonly Cotisation[],
  exercice: number,
  date = dateJuste(),
  enVerification: Iterable<string> = [],
  debut = 0,
): string[] {
  if (exercice !== exerciceCourant(date, debut)) return [];
  const payes = paiementsDeLExercice(cotisations, membre.id, exercice, debut).map((c) => c.mois);
  const pris = new Set<string | undefined>([...payes, ...enVerification]);
  return moisDeLExercice(debut).filter((mois) => !pris.has(mois));
}

/** Un paiement sans preuve ne retient pas ses mois. */
export function moisEnVerificationDe(
  paiements: readonly Paiement[],
  groupeId: string,
  exercice: number,
): Set<string> {
  return moisDemandes(
    paiements.filter(({ preuve }) => preuve),
    groupeId,
    exercice,
  );
}

/** Ceux d'un paiement par lien déjà commencé : ils peuvent se payer autrement, jamais sans y penser. */
export function moisEnCoursDe(
  paiements: readonly Paiement[],
  groupeId: string,
  exercice: number,
): Set<string> {
  return moisDemandes(paiements.filter(parLien), groupeId, exercice);
}

function moisDemandes(
  paiements: readonly Paiement[],
  groupeId: string,
  exercice: number,
): Set<string> {
  const retenus = paiements.filter(
    (paiement) =>
      paiement.type === 'cotisation' &&
      paiement.statut === 'en_attente' &&
      String(paiement.groupeId) === String(groupeId) &&
      Number(paiement.annee) === exercice,
  );
  const noms = new Set(retenus.flatMap((paiement) => paiement.mois ?? []));
  return new Set(MOIS.filter((mois) => noms.has(mois)));
}

export function moisChoisisDansLOrdre(choisis: Iterable<string>, debut = 0): string[] {
  const noms = new Set(choisis);
  return moisDeLExercice(debut).filter((mois) => noms.has(mois));
}

export function premiereAnneeCotisee(
  membre: Pick<Membre, 'id'>,
  cotisations: readonly Cotisation[],
  exerciceActuel: number,
  debut = 0,
): number {
  return paiementsDuMembre(cotisations, membre.id).reduce(
    (premiere, c) => Math.min(premiere, exerciceDe(c.date, exerciceActuel, debut)),
    exerciceActuel,
  );
}

export function anneesDeLHistorique(
  lignes: readonly Pick<LigneHistorique, 'annee'>[],
  exerciceActuel: number,
): number[] {
  const annees = new Set([exerciceActuel, ...lignes.map((ligne) => ligne.annee)]);
  return [...annees].sort((a, b) => b - a);
}

/** Envoyé à un compte du groupe : le membre le prouve, et un responsable le vérifie. */
export function parLien({ fournisseur }: Pick<Paiement, 'fournisseur'>): boolean {
  return fournisseur === MOYEN_WAVE_LIEN || fournisseur === MOYEN_OM_LIEN;
}

/** Payée par un lien du groupe : le trésorier attend la preuve pour valider. */
export function cotisationEnLigneEnAttente(
  paiement: Pick<Paiement, 'type' | 'statut' | 'fournisseur'>,
): boolean {
  return paiement.type === 'cotisation' && paiement.statut === 'en_attente' && parLien(paiement);
}

// Les événements payés en ligne

/** `aujourdhui` s'écrit AAAA-MM-JJ. */
export function evenementNonPasse(evenement: Pick<Evenement, 'date'>, aujourdhui: string): boolean {
  return String(evenement.date ?? '').slice(0, 10) >= aujourdhui.slice(0, 10);
}

export function evenementPayableEnLigne(
  groupe: AvecMoyens,
  membre: Pick<Membre, 'actif'> | null | undefined,
  evenement: Pick<Evenement, 'date' | 'montant'>,
  dejaVerse: number,
  aujourdhui: string,
): boolean {
  if (!membre || membre.actif === false || !moyensEnLigne(groupe).length) return false;
  if (!evenementNonPasse(evenement, aujourdhui)) return false;
  const demande = lireMontant(evenement.montant);
  const verse = lireMontant(dejaVerse);
  return demande > 0 ? verse < demande : verse <= 0;
}

/** Vide quand le montant convient. */
export function erreurMontantEnLigne(montant: number): string {
  if (!Number.isFinite(montant) || montant <= 0) return 'Indiquez le montant à verser.';
  if (montant < MONTANT_EN_LIGNE_MIN) return `${MONTANT_EN_LIGNE_MIN} FCFA au moins.`;
  if (montant > MONTANT_EN_LIGNE_MAX) return `${formatMontant(MONTANT_EN_LIGNE_MAX)} au plus.`;
  return '';
}

// La demande d'un membre pour changer son montant mensuel

type AvecDemande = Pick<Membre, 'montant' | 'demandeMontant'>;

/** Ce que fera le bouton ; rien quand le montant saisi ne change rien. */
export function actionDemandeMontant(
  membre: AvecDemande,
  saisi: unknown,
): 'envoyer' | 'remplacer' | 'annuler' | null {
  const montant = lireMontant(saisi);
  const nouveau = montant !== 0 && montant !== lireMontant(membre.montant);
  const demande = demandeMontantDe(membre);
  if (!demande) return nouveau ? 'envoyer' : null;
  return nouveau && montant !== demande.montant ? 'remplacer' : 'annuler';
}

/** Vide quand le montant convient. */
export function erreurDemandeMontant(membre: Pick<Membre, 'montant'>, saisi: unknown): string {
  const montant = lireMontant(saisi);
  if (montant <= 0) return 'Saisissez un montant mensuel';
  return montant === lireMontant(membre.montant) ? "C'est déjà votre cotisation mensuelle" : '';
}

export function nouvelleDemandeMontant(
  membre: Pick<Membre, 'montant'>,
  montant: unknown,
  date = dateJuste(),
): DemandeMontant {
  return {
    montant: Math.round(lireMontant(montant)),
    ancien: lireMontant(membre.montant),
    le: date.toISOString(),
  };
}
