// Les opérations d'un petit commerce : contrôles, fiche gardée, clients nommés dans une vente.
import { plusRecent } from '../argent/ecritures.ts';
import type { Horodatage } from '../documents.ts';
import { dateIso } from '../mois/mois.ts';
import { type ClientBusiness, idBusiness, LIMITES_BUSINESS, type Profil } from './business.ts';
import {
  dansPeriode,
  dateAdmise,
  lireDate,
  MONTANT_MAX,
  nettoyerTexte,
  nombreOuZero,
  positif,
  sansAccents,
} from './valeurs.ts';
import { dateJuste, heureJuste } from '../mois/heure-juste.ts';

export const typesOp = {
  vente: 'Vente',
  achat: 'Achat',
  loyer: 'Loyer',
  salaire: 'Salaires',
  charge: 'Charge',
  retrait: 'Versé dans mes finances',
} as const;

export const iconesOp = {
  vente: 'sac',
  achat: 'colis',
  loyer: 'home',
  salaire: 'users',
  charge: 'card',
  retrait: 'wallet',
} as const;

export type TypeOperation = keyof typeof typesOp;

/** Ce qu'une feuille de saisie remplit ; tout peut rester vide. */
export interface SaisieOperation {
  type: TypeOperation;
  /** AAAA-MM-JJ. */
  date: string;
  montant: number;
  libelle?: string | null;
  produitId?: string | null;
  quantite?: number | null;
  prixUnitaire?: number | null;
  clientId?: string | null;
  clientNom?: string | null;
  /** Faux seulement pour une vente à crédit. */
  payee?: boolean | null;
}

export interface OperationBusiness extends Partial<SaisieOperation> {
  id: string;
  groupeId?: string;
  createdAt?: Horodatage | null;
  /** Jour où une vente à crédit a été réglée. */
  payeeLe?: string;
  /** Argent versé dans les finances de la personne : l'id de l'entrée liée. */
  lien?: string;
  majLe?: number;
}

export type Operation = Partial<SaisieOperation>;

export const estACredit = (op: Operation) => op.type === 'vente' && op.payee === false;

export const produitDe = (op: Operation, profil: Profil) =>
  op.produitId ? profil?.produits?.find(({ id }) => id === op.produitId) : undefined;

/** Ce qui manque ou ne va pas dans la saisie ; `null` quand elle peut s'enregistrer. */
export function verifierOperation(
  op: SaisieOperation,
  profil: Profil,
  maintenant = heureJuste(),
): string | null {
  const montant = nombreOuZero(op.montant);
  const date = lireDate(op.date);
  const libelle = nettoyerTexte(op.libelle, 200);
  const quantite = nombreOuZero(op.quantite);

  if (!Object.hasOwn(typesOp, op.type)) return "Type d'opération inconnu";
  if (montant <= 0) return 'Indiquez le montant';
  if (montant > MONTANT_MAX || !Number.isInteger(montant)) return 'Montant invalide';
  if (!date) return 'Indiquez la date';
  if (!dateAdmise(date, maintenant)) return 'Date invalide';
  if (op.produitId) {
    if (!produitDe(op, profil)) return 'Produit inconnu';
    const comptee = Number.isInteger(quantite) && quantite >= 1 && quantite <= 1_000_000;
    if (!comptee) return 'Indiquez la quantité';
  } else if (!libelle) {
    if (op.type === 'vente') return 'Choisissez un produit ou décrivez la vente';
    if (op.type === 'achat' || op.type === 'charge') return "Décrivez l'achat";
  }
  if (estACredit(op) && !op.clientId && !nettoyerTexte(op.clientNom, 200)) {
    return 'Une vente à crédit a besoin du nom du client';
  }
  if (op.clientId && !profil?.clients?.some(({ id }) => id === op.clientId)) {
    return 'Client inconnu';
  }
  return libelle.length > 80 ? 'Libellé : 80 caractères au plus' : null;
}

/** Les champs à garder d'une opération vérifiée. */
export function operationBusiness(op: SaisieOperation, groupeId: string, profil: Profil) {
  const commun = {
    groupeId,
    type: op.type,
    date: op.date.slice(0, 10),
    montant: Math.round(nombreOuZero(op.montant)),
    libelle: nettoyerTexte(op.libelle, 80),
  };
  const duProduit = op.produitId && {
    produitId: op.produitId,
    quantite: Math.round(nombreOuZero(op.quantite)),
    prixUnitaire: Math.round(nombreOuZero(op.prixUnitaire)) || null,
  };
  if (op.type !== 'vente') return { ...commun, ...duProduit };
  const client = op.clientId && profil?.clients?.find(({ id }) => id === op.clientId);
  const nom = nettoyerTexte(op.clientNom, LIMITES_BUSINESS.nomClient);
  return {
    ...commun,
    ...duProduit,
    payee: op.payee !== false,
    ...(client ? { clientId: client.id, clientNom: client.nom } : nom && { clientNom: nom }),
  };
}

const nomCompare = (nom: string | null | undefined) =>
  sansAccents(String(nom ?? '').replace(/\s+/g, ' '));

export function clientParNom(
  nom: string | null | undefined,
  profil: Profil,
): ClientBusiness | null {
  const cherche = nomCompare(nom);
  return (cherche && profil?.clients?.find((client) => nomCompare(client.nom) === cherche)) || null;
}

/** Le client qu'une vente nomme et que le profil ne connaît pas encore. */
export function nouveauClient(
  op: Operation,
  profil: Profil,
  id = idBusiness(),
): ClientBusiness | null {
  const nom = nettoyerTexte(op.clientNom, LIMITES_BUSINESS.nomClient);
  if (!profil || op.type !== 'vente' || op.clientId || !nom) return null;
  const plein = (profil.clients ?? []).length >= LIMITES_BUSINESS.clients;
  return plein || clientParNom(nom, profil) ? null : { id, nom, tel: '' };
}

/** Le montant proposé : le prix de vente, ou le coût pour un achat. */
export function montantProduit(
  profil: Profil,
  produitId: string | null | undefined,
  quantite: unknown,
  type: TypeOperation,
): number {
  const produit = produitDe({ produitId }, profil);
  if (!produit) return 0;
  return positif(type === 'achat' ? produit.cout : produit.prix) * Math.round(positif(quantite));
}

/** « Wax × 3 · pour le mariage » */
export function libelleOperation(op: Operation, profil: Profil): string {
  const quantite = nombreOuZero(op.quantite);
  const nom = produitDe(op, profil)?.nom ?? '';
  const produit = nom && quantite > 1 ? `${nom} × ${quantite}` : nom;
  const parties = [produit, nettoyerTexte(op.libelle, 80)].filter(Boolean);
  return parties.join(' · ') || (op.type ? typesOp[op.type] : '');
}

export interface FiltreOperations {
  an?: number | null;
  mois?: number | null;
  /** « credit » : les ventes qui restent à payer. */
  type?: TypeOperation | 'credit' | null;
}

/** La dernière notée d'abord. */
export function filtrerOperations<O extends Operation>(
  operations: readonly O[],
  { an, mois, type }: FiltreOperations,
): O[] {
  return operations
    .filter((op) => dansPeriode(op.date, an, mois))
    .filter((op) => !type || (type === 'credit' ? estACredit(op) : op.type === type))
    .sort(plusRecent);
}

/** Le jour donné à un loyer ou à un salaire : aujourd'hui, ou la fin du mois qu'il règle. */
export function dateDuMois(an: number, mois: number, maintenant = dateJuste()): string {
  const enCours = an === maintenant.getFullYear() && mois === maintenant.getMonth();
  return dateIso(enCours ? maintenant : new Date(an, mois + 1, 0));
}
