// Le profil d'un petit commerce : ce que sa mise en place demande, vérifie et garde.
import { MONTANT_MAX, nettoyerTexte, nombreOuZero, positif, sansAccents } from './valeurs.ts';

/**
 * The name, the head count and the two list sizes are refused beyond these limits by CONTROLES;
 * the other text lengths are not refused, only cut when profilBusiness builds the record. The
 * messages in CONTROLES spell out 60, 100 and 500 in words of their own, so a changed limit needs
 * its message changed too.
 */
export const LIMITES_BUSINESS = {
  nom: 60,
  activite: 60,
  produits: 100,
  clients: 500,
  nomProduit: 60,
  nomClient: 60,
  tel: 30,
  employes: 10_000,
  montant: MONTANT_MAX,
} as const;

/**
 * Bounds the stock on both sides: stockGarde keeps it between minus and plus this value.
 */
const STOCK_MAX = 1_000_000_000;

export interface ProduitBusiness {
  id: string;
  nom: string;
  prix: number;
  cout: number;
  /** Stock de départ, avant ses achats et ses ventes notés ; `null` quand il n'est pas suivi. */
  stock: number | null;
}

export interface ClientBusiness {
  id: string;
  nom: string;
  tel: string;
}

export type FormeBusiness = 'individuel' | 'employes';

export interface SaisieBusiness {
  nom: string;
  activite: string;
  forme: FormeBusiness;
  employes: number;
  capital: number;
  /** Par mois ; 0 : pas de loyer. */
  loyer: number;
  /**
   * From 1 to 28, so that the day exists in every month, February included.
   */
  jourLoyer: number;
  salaires: number;
  produits: ProduitBusiness[];
  clients: ClientBusiness[];
}

export type TypeCharge = 'loyer' | 'salaire';

/** Ce qu'un loyer ou des salaires étaient, jusqu'au mois AAAA-MM où un autre montant vaut. */
export interface AncienneCharge {
  type: TypeCharge;
  montant: number;
  /**
   * The bound is exclusive: with avant at '2027-03', the old amount holds for 2027-02 but no
   * longer for 2027-03. Months are compared as text, which follows the calendar only because the
   * month has two digits.
   */
  avant: string;
}

export interface ProfilBusiness extends Partial<SaisieBusiness> {
  id: string;
  /** Absentes d'un commerce dont rien n'a changé, ou d'avant qu'elles se gardent. */
  anciennesCharges?: AncienneCharge[];
  groupeId?: string;
  majLe?: number;
  /** Heure de la première mise en place. */
  configureLe?: unknown;
}

export type Profil = ProfilBusiness | null | undefined;

export const activites: readonly string[] = [
  'Commerce',
  'Restauration',
  'Couture',
  'Coiffure et beauté',
  'Agriculture',
  'Élevage',
  'Transport',
  'Services',
  'Artisanat',
  'Autre',
];

/**
 * The order matters: verifierBusiness runs the controls in this order and reports the first
 * failure. EtapeBusiness is derived from these ids, so a step added here does not compile until
 * CONTROLES has an entry for it.
 */
export const ETAPES_BUSINESS = [
  {
    id: 'activite',
    titre: 'Votre activité',
    sous: 'Le nom de votre business et ce que vous faites.',
  },
  {
    id: 'forme',
    titre: 'Forme et employés',
    sous: 'Vous travaillez seul, ou avec des employés.',
  },
  {
    id: 'capital',
    titre: 'Capital et loyer',
    sous: "L'argent de départ et le loyer de votre local, s'il y en a un.",
  },
  {
    id: 'produits',
    titre: 'Vos produits',
    sous: "Ce que vous vendez : prix de vente et ce qu'il vous coûte.",
  },
  {
    id: 'clients',
    titre: 'Vos clients',
    sous: 'Facultatif : vos clients réguliers, pour suivre les ventes à crédit.',
  },
  { id: 'recap', titre: 'Récapitulatif', sous: 'Vérifiez, puis commencez.' },
] as const;

export type EtapeBusiness = (typeof ETAPES_BUSINESS)[number]['id'];

export function businessVide(): SaisieBusiness {
  return {
    nom: '',
    activite: '',
    forme: 'individuel',
    employes: 0,
    capital: 0,
    loyer: 0,
    jourLoyer: 5,
    salaires: 0,
    produits: [],
    clients: [],
  };
}

/**
 * Both conditions are needed: a profile that has its setup time but a name made of spaces still
 * counts as not set up.
 */
export function businessConfigure(profil: Profil): profil is ProfilBusiness {
  return !!profil?.configureLe && !!profil.nom?.trim();
}

const horsBornes = (valeur: unknown) => {
  const montant = nombreOuZero(valeur);
  return montant < 0 || montant > MONTANT_MAX;
};

const CONTROLES: Record<EtapeBusiness, (saisie: SaisieBusiness) => string | null> = {
  activite({ nom, activite }) {
    // Cleaned with a limit of 200 rather than 60, so that a name of 61 characters is measured as
    // too long and refused instead of being silently shortened.
    const longueur = nettoyerTexte(nom, 200).length;
    if (longueur < 2) return 'Donnez un nom à votre business';
    if (longueur > LIMITES_BUSINESS.nom) return 'Nom : 60 caractères au plus';
    return nettoyerTexte(activite, 200) ? null : 'Indiquez votre activité';
  },
  forme({ forme, employes, salaires }) {
    if (forme !== 'individuel' && forme !== 'employes') return 'Choisissez la forme';
    const nombre = nombreOuZero(employes);
    // The head count matters only for the form 'employes', where it must be a whole number from 1
    // to 10,000. The salary total is checked for both forms, even though profilBusiness stores 0
    // for 'individuel'.
    const compte = Number.isInteger(nombre) && nombre >= 1 && nombre <= LIMITES_BUSINESS.employes;
    if (forme === 'employes' && !compte) return "Indiquez le nombre d'employés";
    return horsBornes(salaires) ? 'Masse salariale invalide' : null;
  },
  capital({ capital, loyer, jourLoyer }) {
    if (horsBornes(capital)) return 'Capital invalide';
    if (horsBornes(loyer)) return 'Loyer invalide';
    const jour = nombreOuZero(jourLoyer);
    // The day is checked only when there is rent to pay; without rent any day passes, and
    // profilBusiness brings it back into range.
    const du = nombreOuZero(loyer) > 0;
    return du && (jour < 1 || jour > 28) ? 'Jour du loyer : entre 1 et 28' : null;
  },
  produits({ produits }) {
    if (produits.length > LIMITES_BUSINESS.produits) return '100 produits au plus';
    for (const { nom, prix, cout } of produits) {
      const propre = nettoyerTexte(nom, 200);
      if (!propre) return 'Chaque produit doit avoir un nom';
      if (horsBornes(prix) || horsBornes(cout)) {
        return `Prix invalides pour « ${propre.slice(0, 40)} »`;
      }
    }
    // Names are compared without accents or capitals: « Thé » and « the » give a set of 1 for 2
    // products, hence the message.
    const noms = new Set(produits.map(({ nom }) => sansAccents(nom)));
    return noms.size < produits.length ? 'Deux produits portent le même nom' : null;
  },
  // Unlike products, clients without a name are not refused here: profilBusiness drops them.
  clients: ({ clients }) =>
    clients.length > LIMITES_BUSINESS.clients ? '500 clients au plus' : null,
  recap: () => null,
};

export function verifierEtapeBusiness(saisie: SaisieBusiness, etape: EtapeBusiness): string | null {
  return CONTROLES[etape](saisie);
}

export function verifierBusiness(saisie: SaisieBusiness): string | null {
  for (const { id } of ETAPES_BUSINESS) {
    const message = verifierEtapeBusiness(saisie, id);
    if (message) return message;
  }
  return null;
}

/**
 * Shared by all calls in this module and never reset; only its remainder by 1296 goes into an id.
 */
let rang = 0;

/** Un id de produit ou de client ; le rang départage ceux du même instant. */
export function idBusiness(hasard: () => number = Math.random): string {
  // 1296 is 36 × 36, so this part takes at most two characters in base 36: a draw of 0.5 gives
  // 648, written 'i0'.
  const fin = Math.floor(hasard() * 1296).toString(36);
  return Date.now().toString(36) + (rang++ % 1296).toString(36) + fin;
}

/**
 * Rounds before capping, so the result is a whole number between 0 and the maximum.
 */
const entier = (valeur: unknown, maximum: number = MONTANT_MAX) =>
  Math.min(Math.round(positif(valeur)), maximum);

/**
 * Keeps letters without accents, digits, underscores and hyphens, 30 at most; when nothing is
 * left, a new id is drawn so that each line can still be found by id.
 */
const idGarde = (id: string | null | undefined) =>
  String(id ?? '')
    .replace(/[^\w-]/g, '')
    .slice(0, 30) || idBusiness();

/** Négatif, quand il en reste moins que ce qui a été acheté. */
const stockGarde = (stock: unknown) =>
  stock === null || stock === undefined || stock === ''
    ? null
    : Math.max(-STOCK_MAX, Math.min(Math.round(nombreOuZero(stock)), STOCK_MAX));

/** Les champs à garder d'une mise en place vérifiée, sans ses heures. */
export function profilBusiness(saisie: SaisieBusiness, groupeId: string) {
  // Any form other than 'employes' is stored as 'individuel', with head count and salaries at 0,
  // even if the form still held figures typed earlier.
  const avecEmployes = saisie.forme === 'employes';
  const nomme = ({ nom }: { nom: string }) => nettoyerTexte(nom, 200) !== '';
  // The rent day falls back to 5 when it is 0 or missing, then is clamped: 31 becomes 28 and -3
  // becomes 1.
  return {
    groupeId,
    nom: nettoyerTexte(saisie.nom, LIMITES_BUSINESS.nom),
    activite: nettoyerTexte(saisie.activite, LIMITES_BUSINESS.activite),
    forme: avecEmployes ? ('employes' as const) : ('individuel' as const),
    employes: avecEmployes ? entier(saisie.employes, LIMITES_BUSINESS.employes) : 0,
    capital: entier(saisie.capital),
    loyer: entier(saisie.loyer),
    jourLoyer: Math.min(28, Math.max(1, Math.round(nombreOuZero(saisie.jourLoyer) || 5))),
    salaires: avecEmployes ? entier(saisie.salaires) : 0,
    produits: saisie.produits
      .slice(0, LIMITES_BUSINESS.produits)
      .filter(nomme)
      .map(({ id, nom, prix, cout, stock }): ProduitBusiness => ({
        id: idGarde(id),
        nom: nettoyerTexte(nom, LIMITES_BUSINESS.nomProduit),
        prix: entier(prix),
        cout: entier(cout),
        stock: stockGarde(stock),
      })),
    clients: saisie.clients
      .slice(0, LIMITES_BUSINESS.clients)
      .filter(nomme)
      .map(({ id, nom, tel }): ClientBusiness => ({
        id: idGarde(id),
        nom: nettoyerTexte(nom, LIMITES_BUSINESS.nomClient),
        tel: nettoyerTexte(tel, LIMITES_BUSINESS.tel),
      })),
  };
}

/**
 * Compares the JSON text, so the order of keys counts: the same fields in another order are seen
 * as a change.
 */
const pareil = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

/**
 * Ce que la personne a changé depuis `vu`, posé sur ce que le serveur garde : un autre appareil a pu
 * changer le reste, et une vente ajouter un client.
 */
export function avecLeReste(saisie: SaisieBusiness, vu: Profil, garde: Profil): SaisieBusiness {
  if (!garde) return saisie;
  // Defaults fill what `vu` lacks, so a field left at its default, such as a rent of 0, is not
  // taken for a change.
  const avant: SaisieBusiness = { ...businessVide(), ...vu };
  const reunir = <T extends { id: string }>(ici: T[], vus: T[] = [], gardes: T[] = []): T[] => {
    const dans = (liste: T[], { id }: T) => liste.find((element) => element.id === id);
    // An element left as it was seen takes the server's version, or disappears if the server no
    // longer has it; a changed or new one wins as it is here. A price seen at 500, untouched here
    // and now 600 on the server, comes out at 600.
    const siens = ici.flatMap((element) =>
      pareil(element, dans(vus, element)) ? (dans(gardes, element) ?? []) : element,
    );
    // Only server elements that were neither seen nor present here are added. One that was seen
    // but is missing here was removed by this person, and must not come back.
    const connus = new Set([...ici, ...vus].map(({ id }) => id));
    return [...siens, ...gardes.filter(({ id }) => !connus.has(id))];
  };
  // Without `vu` there is nothing to compare with, so every field counts as changed.
  const changes = Object.entries(saisie).filter(
    ([nom, valeur]) => !vu || !pareil(valeur, avant[nom as keyof SaisieBusiness]),
  );
  // Later spreads win: defaults, then the server, then the changes. The two lists come last
  // because `changes` may hold them whole, which would erase the merge by id.
  return {
    ...businessVide(),
    ...garde,
    ...Object.fromEntries(changes),
    produits: reunir(saisie.produits, vu?.produits, garde.produits),
    clients: reunir(saisie.clients, vu?.clients, garde.clients),
  };
}
