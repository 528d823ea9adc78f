// Ce que les opérations font à un petit commerce : sa caisse, sa valeur, ses mois, ses produits, ses crédits.
import { grouperPar } from '../grouper.ts';
import { LIMITES_BUSINESS, type ProduitBusiness, type Profil } from './business.ts';
import { montantSigne, soldeMouvements } from './mouvements.ts';
import { estACredit, type Operation, produitDe } from './operations.ts';
import {
  dansPeriode,
  nettoyerTexte,
  nombreOuZero,
  parNomFrancais,
  positif,
  sansAccents,
} from './valeurs.ts';

type Operations = readonly Operation[];
type Ouvert = number | null;

const somme = (operations: Operations) =>
  operations.reduce((total, { montant }) => total + positif(montant), 0);

const pourcent = (partie: number, tout: number) =>
  tout ? Math.round((partie / tout) * 100) || 0 : 0;

/** Une opération sur un produit porte au moins une unité. */
const quantiteDe = (op: Operation) => Math.max(0, nombreOuZero(op.quantite) || 1);

/** Une vente à crédit ne met encore rien dans la caisse. */
export function effetCaisse(op: Operation): number {
  const montant = positif(op.montant);
  if (op.type === 'vente') return op.payee === false ? 0 : montant;
  return -montant || 0;
}

export function caisseBusiness(profil: Profil, operations: Operations): number {
  return operations.reduce((total, op) => total + effetCaisse(op), positif(profil?.capital));
}

export function valeurBusiness(profil: Profil, operations: Operations) {
  const capital = positif(profil?.capital);
  const caisse = caisseBusiness(profil, operations);
  const creances = somme(operations.filter(estACredit));
  const valeur = caisse + creances;
  return { capital, caisse, creances, valeur, evolution: pourcent(valeur - capital, capital) };
}

/** Tout ce que la personne possède : son argent, et la caisse de son commerce quand il est en place. */
export function monSolde(
  mouvements: readonly Parameters<typeof montantSigne>[0][],
  profil: Profil,
  operations: Operations,
  enPlace: boolean,
): number {
  const caisse = enPlace && profil ? caisseBusiness(profil, operations) : 0;
  return soldeMouvements(mouvements) + caisse;
}

export function totauxBusiness(
  operations: Operations,
  profil: Profil,
  an: Ouvert = null,
  mois: Ouvert = null,
) {
  const periode = operations.filter(({ date }) => dansPeriode(date, an, mois));
  const de = (type: Operation['type']) => periode.filter((op) => op.type === type);
  const lesVentes = de('vente');
  const ventes = somme(lesVentes);
  const aCredit = somme(lesVentes.filter(estACredit));
  const coutVendu = lesVentes.reduce(
    (total, op) => total + positif(produitDe(op, profil)?.cout) * quantiteDe(op),
    0,
  );
  const [achats, loyer, salaires, charges] = [
    somme(de('achat')),
    somme(de('loyer')),
    somme(de('salaire')),
    somme(de('charge')),
  ];
  const totalCharges = achats + loyer + salaires + charges;
  return {
    ventes,
    encaisse: ventes - aCredit,
    aCredit,
    achats,
    loyer,
    salaires,
    charges,
    retraits: somme(de('retrait')),
    totalCharges,
    resultat: ventes - totalCharges,
    nbVentes: lesVentes.length,
    marge: ventes - coutVendu,
  };
}

const unites = (operations: Operations) =>
  operations.reduce((total, op) => total + quantiteDe(op), 0);

/** Ce que les achats et les ventes notés ont ajouté au stock de départ d'un produit. */
const entreeEnStock = (siennes: Operations) =>
  unites(siennes.filter(({ type }) => type === 'achat')) -
  unites(siennes.filter(({ type }) => type === 'vente'));

/**
 * Passe d'un stock de départ à ce qu'il en reste, et d'un reste compté au départ qui le rend vrai. Les
 * deux partent des mêmes opérations.
 */
export function convertirStocks<P extends Pick<ProduitBusiness, 'id' | 'stock'>>(
  produits: readonly P[],
  operations: Operations,
  vers: 'reste' | 'depart',
): P[] {
  const parId = grouperPar(operations, ({ produitId }) => produitId);
  return produits.map((produit) => {
    if (produit.stock == null) return produit;
    const entree = entreeEnStock(parId.get(produit.id) ?? []);
    return { ...produit, stock: produit.stock + (vers === 'reste' ? entree : -entree) };
  });
}

export interface LigneProduit {
  id: string;
  nom: string;
  quantite: number;
  ventes: number;
  cout: number;
  marge: number;
  taux: number;
  stock: number | null;
}

export function parProduit(
  operations: Operations,
  profil: Profil,
  an: Ouvert = null,
  mois: Ouvert = null,
): LigneProduit[] {
  const parId = grouperPar(operations, ({ produitId }) => produitId);
  const lignes = (profil?.produits ?? []).map(({ id, nom, cout, stock }) => {
    const siennes = parId.get(id) ?? [];
    const periode = siennes.filter(
      ({ type, date }) => type === 'vente' && dansPeriode(date, an, mois),
    );
    const quantite = unites(periode);
    const ventes = somme(periode);
    const coutVendu = positif(cout) * quantite;
    const marge = ventes - coutVendu;
    return {
      id,
      nom,
      quantite,
      ventes,
      cout: coutVendu,
      marge,
      taux: pourcent(marge, ventes),
      stock: stock == null ? null : nombreOuZero(stock) + entreeEnStock(siennes),
    };
  });
  return lignes.sort((a, b) => b.ventes - a.ventes || parNomFrancais(a.nom, b.nom));
}

export interface CreditClient<O extends Operation = Operation> {
  cle: string;
  clientId: string | null;
  clientNom: string;
  montant: number;
  nb: number;
  /** Date de la plus ancienne vente. */
  depuis: string;
  ventes: O[];
}

/** Ce que les clients doivent encore, la plus grosse dette d'abord. */
export function creditsParClient<O extends Operation>(operations: readonly O[]): CreditClient<O>[] {
  const credits = new Map<string, CreditClient<O>>();
  for (const vente of operations.filter(estACredit)) {
    const nom = nettoyerTexte(vente.clientNom, LIMITES_BUSINESS.nomClient) || 'Client sans nom';
    const cle = vente.clientId || `n:${sansAccents(nom)}`;
    const date = vente.date ?? '';
    const credit = credits.get(cle) ?? {
      cle,
      clientId: vente.clientId ?? null,
      clientNom: nom,
      montant: 0,
      nb: 0,
      depuis: date,
      ventes: [],
    };
    credit.montant += positif(vente.montant);
    credit.nb++;
    if (date < credit.depuis) credit.depuis = date;
    credit.ventes.push(vente);
    credits.set(cle, credit);
  }
  return [...credits.values()].sort(
    (a, b) => b.montant - a.montant || parNomFrancais(a.clientNom, b.clientNom),
  );
}
